import { markRaw } from 'vue'
import { createID } from '@/core/comDriver'
import ComponentPage from './ComponentPage.vue'
import { PageForm } from './pageForm'
import { getExtraPage, getPageDescription, type PageDescription } from './pageTable'

/** A page made of the components that the page table lists for it. */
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
    const title = this.description.components[0]?.param.title
    return title?.type === 'caption' ? title.param.caption : ''
  }
}

/** What a page is made of; nothing when the table has no such page. */
const describePage = (param: { page?: string }, name = param.page ?? '') =>
  getPageDescription(name, param) ?? getExtraPage(name, param)

export const hasPage = (page: string) => !!describePage({ page })

/** The page that the table has under this name; nothing when there is none. */
export function createComponentPage(param: { page?: string }) {
  const description = describePage(param)
  return description && new ComponentPageForm(param, description)
}
