import { markRaw } from 'vue'
import { createID } from '@/core/comDriver'
import ComponentPage from './ComponentPage.vue'
import { PageForm } from './pageForm'
import { getExtraPageDescription, getPageDescription, type PageDescription } from './pageTable'

/** A page that is put together from components. `description` lists them. */
export class ComponentPageForm extends PageForm {
  useComponent = true
  content = markRaw(ComponentPage)
  description: PageDescription

  constructor(param: object, description: PageDescription) {
    super(param)
    this.param.id += createID('d')
    this.description = description
  }

  get title(): string {
    const header = this.description.components[0]
    const titlePart = header?.param.title
    const isPlainText = titlePart?.type === 'caption'
    return isPlainText ? titlePart.param.caption : ''
  }
}

/** Finds a page's description in the tables of `pageTable/`. */
function findPageDescription(param: { page?: string }) {
  const name = param.page ?? ''
  return getPageDescription(name, param) ?? getExtraPageDescription(name, param)
}

export const hasPage = (page: string) => !!findPageDescription({ page })

/** Creates the page with the name `param.page`. Returns undefined if `pageTable/` has no description of this page. */
export function createComponentPage(param: { page?: string }) {
  const description = findPageDescription(param)
  return description ? new ComponentPageForm(param, description) : undefined
}
