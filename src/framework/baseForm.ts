import { createID, error } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import type { PageName, PageParam, PageResult, ResultOf } from '@/core/pages'
import { Component, type ComponentParam } from './component'
import type { BoundControl } from './controls'

export interface FormParam extends ComponentParam, PageParam {
  /** The form's key on the event bus. */
  formID: string
  auto_load: boolean
  auto_call_back: boolean
}

/** A form from its registration on the event bus, through the fixed order of its start, to its close. */
export class BaseForm<P extends FormParam = FormParam> extends Component<P> {
  controls = new Map<string, BoundControl>()
  isOpen = true
  _isResultReported = false
  _reportsAfterCommand = false
  /** What has been reached by now; the opener hears of it however the form goes. */
  result: PageResult = undefined
  /** Settles when the form has gone, with its result or, when it was left, with nothing. */
  closed: Promise<PageResult>
  _resolveClosed!: (result?: PageResult) => void

  constructor(param: object = {}) {
    super(param)
    this.closed = new Promise((resolve) => (this._resolveClosed = resolve))
    lxapp.event.add(this.formID, (eventID, eventParam) => this.handleEvent(eventID, eventParam))
  }

  getDefaultParam(): Partial<P> {
    return {
      ...super.getDefaultParam(),
      formID: createID('f'),
      auto_load: true,
      auto_call_back: true,
    }
  }

  get formID() {
    return this.param.formID
  }

  async init() {
    this.loadControls()
    this.showContent()
    this.build()
    await this.contentReady()
    if (!this.isOpen) return
    await this.loadDefault()
    if (this.param.auto_load) await this.loadData()
    await this.initAfter()
  }

  /** Prepares controls and data, before anything shows. */
  loadControls() {}
  showContent() {}
  /** Waits until the screen of the form exists. */
  async contentReady() {}
  async loadDefault() {}
  async loadData() {}
  async initAfter() {}
  async handleEvent(_eventID: number, _param: unknown) {}

  askClose(_result?: PageResult) {
    return true
  }

  close(result?: PageResult) {
    return this.askClose(result) && this.trueClose(result)
  }

  /**
   * Closes without asking and hands the result to the opener, who may open the next page at once. While a
   * command runs the opener waits for its end. A closed form ignores a second close, but for the success
   * of a command that was under way when it was left.
   */
  trueClose(result?: PageResult): true {
    const wasOpen = this.isOpen
    if (wasOpen) this._cleanUp()
    if (this._isResultReported) return true
    if (result?.success || (wasOpen && !this.busy)) this._reportResult(result)
    else if (wasOpen) this._reportsAfterCommand = true
    return true
  }

  /** Closes the page with what was chosen or done there. */
  closeWith<Name extends PageName>(result: ResultOf<Name>) {
    this.trueClose({ success: true, ...(result as object) })
  }

  /** Whether a command is running. */
  get busy() {
    return false
  }

  /** A command has ended without a result for the opener. */
  afterCommand() {
    if (this._reportsAfterCommand && !this._isResultReported) this._reportResult()
  }

  /**
   * The form was left by the back key: everything is cleaned up, the opener hears of no choice. Of what has
   * been reached it hears once the running command has ended, and so finds all of it.
   */
  leave() {
    if (!this.isOpen) return
    this._cleanUp()
    if (!this.result) this._resolveClosed()
    else if (this.busy) this._reportsAfterCommand = true
    else this._reportResult()
  }

  _cleanUp() {
    this.isOpen = false
    this.closeForm()
    lxapp.event.delete(this.formID)
  }

  _reportResult(result = this.result) {
    this._isResultReported = true
    this._resolveClosed(result)
    try {
      if (this.param.auto_call_back) this.param.callback?.(result)
    } catch (thrown) {
      // What the opener does with the answer is no failure of this form.
      error(thrown)
    }
  }

  /** Takes the form off the screen. */
  closeForm() {}

  build() {
    for (const control of this.controls.values()) control.build(this)
    for (const control of this.controls.values()) control.buildAfter(this)
  }

  clear() {
    for (const control of this.controls.values()) control.clear()
  }

  changeEnabled() {
    for (const control of this.controls.values()) control.enabled = this.enabled
  }

  addControl(control: BoundControl) {
    this.controls.set(control.param.id, control)
  }

  control(id: string) {
    return this.controls.get(id)
  }

  setCEnabled(id: string, enabled: boolean) {
    const control = this.control(id)
    if (control) control.enabled = enabled
  }

  setCVisible(id: string, visible: boolean) {
    const control = this.control(id)
    if (control) control.visible = visible
  }

  getCEnabled(id: string) {
    return this.control(id)?.enabled
  }

  getCVisible(id: string) {
    return this.control(id)?.visible
  }

  /** Reads a control's value, or writes it when one is given. */
  value(id: string, ...value: [unknown?]) {
    const control = this.control(id)
    if (control && value.length) control.value = value[0]
    return control?.value
  }

  text(id: string, ...text: [string?]) {
    const control = this.control(id)
    if (control && text.length) control.text = text[0] ?? ''
    return control?.text
  }
}
