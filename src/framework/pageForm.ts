import { nextTick, type Component as ViewComponent } from 'vue'
import { Form } from './form'
import { addPage, removePage } from './pageStack'

/** A form that is shown as a page. */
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

/** Base of the forms that have a Vue component of their own (see `forms/`). */
export abstract class ParentForm extends PageForm {}
