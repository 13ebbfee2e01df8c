import { nextTick, type Component as ViewComponent } from 'vue'
import { Form } from './form'
import { addPage, removePage } from './pageStack'

/** A form shown as a page. */
export abstract class PageForm extends Form {
  /** What is drawn of it. */
  abstract content: ViewComponent

  constructor(param: object = {}) {
    super(param)
    this.param.id ||= this.param.page ?? ''
  }

  showContent() {
    addPage(this)
  }

  contentReady() {
    return nextTick()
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
