import { markRaw, nextTick, type Component as ViewComponent } from 'vue'
import { createID } from '@/core/comDriver'
import { Form } from './form'
import { getFurtherPage, getPageDescription, type PageDescription } from './pageTable'
import { addPage, removePage } from './pageStack'
import { isRegistered, loadScreens, type ScreenPart } from './registry'

export const PAGE_FAILED = '页面加载失败，请检查网络后重试！'

/** A form shown as a page. Its frame stands on the stack at once, its content follows when its code is there. */
export abstract class PageForm extends Form {
  content: ViewComponent | null = null

  constructor(param: object = {}) {
    super(param)
    this.param.id ||= this.param.page ?? ''
  }

  abstract loadContent(): Promise<ViewComponent>
  /** What may come after the content has been drawn. */
  async loadRest() {}

  showContent() {
    addPage(this)
  }

  async contentReady() {
    try {
      this.content = markRaw(await this.loadContent())
      await this.loadRest()
    } catch (error) {
      this.showError(PAGE_FAILED)
      this.trueClose()
      throw error
    }
    await nextTick()
  }

  closeForm() {
    removePage(this)
  }

  back() {
    this.trueClose()
  }
}

/** Base of the application's own forms, each with a page of its own. */
export abstract class ParentForm extends PageForm {}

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

export function createComponentPage(param: { page?: string }) {
  const description = describePage(param)
  return description && new ComponentPageForm(param, description)
}
