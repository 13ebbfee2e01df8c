import type { Component as ViewComponent } from 'vue'
import { createID } from '@/core/comDriver'
import { PageForm } from './pageForm'
import { getFurtherPage, getPageDescription, type PageDescription } from './pageTable'
import { isRegistered, loadScreens, type ScreenPart } from './registry'

/** A page made of the components that the page table lists for it. */
export class ComponentPageForm extends PageForm {
  useComponent = true
  description: PageDescription
  container: ViewComponent | null = null
  components: ScreenPart[] = []

  constructor(param: object, description: PageDescription) {
    super(param)
    this.param.id += createID('d')
    this.description = description
  }

  get title(): string {
    const title = this.description.components[0]?.param.title
    return title?.type === 'caption' ? title.param.caption : ''
  }

  get complete() {
    return this.components.length === this.description.components.length
  }

  /** The bar with the way back stands before the rest has come. */
  async loadContent() {
    const [page, [container], bar] = await Promise.all([
      import('./ComponentPage.vue'),
      loadScreens([{ param: { type: 'lx-container' } }]),
      loadScreens(this.description.components.slice(0, 1)),
    ])
    this.container = container.component
    this.components = bar
    return page.default
  }

  async loadRest() {
    this.components = await loadScreens(this.description.components)
  }
}

/** What a page is made of; nothing when the table has no such page, or its screen is not built. */
function describePage(param: { page?: string }) {
  const name = param.page ?? ''
  const description = getPageDescription(name, param) ?? getFurtherPage(name, param)
  return description?.components.every(isRegistered) ? description : undefined
}

export const hasPage = (page: string) => !!describePage({ page })

/** The page that the table has under this name; nothing when there is none. */
export function createComponentPage(param: { page?: string }) {
  const description = describePage(param)
  return description && new ComponentPageForm(param, description)
}
