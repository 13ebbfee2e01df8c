import { nextTick, type Component as ViewComponent } from 'vue'
import { Form } from './form'
import { addPage, removePage } from './pageStack'

/** A form that shows its page on top of the open pages, and removes the page when the form closes. */
export abstract class PageForm extends Form {
  /** The Vue component that draws the page. */
  abstract content: ViewComponent

  constructor(param: object = {}) {
    super(param)
    this.param.id ||= this.param.page ?? ''
  }

  showContent() {
    addPage(this)
  }

  waitForComponents() {
    return nextTick()
  }

  closeForm() {
    removePage(this)
  }

  back() {
    this.trueClose()
  }
}

/**
 * Base of the pages in `forms/`, e.g. the sign-in page, which have a Vue component of their own. Most other pages are
 * described in `pageTable/`.
 */
export abstract class ParentForm extends PageForm {}
