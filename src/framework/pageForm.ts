import { markRaw, nextTick, type Component as ViewComponent } from 'vue'
import { Form } from './form'
import { addPage, removePage } from './pageStack'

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
