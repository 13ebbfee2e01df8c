import { createID, error as logError } from '@/core/comDriver'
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

/**
 * Base of all forms. A form is the logic of a page: `init` shows the page and loads its data. When the page closes, the
 * form reports the result to the code that has opened the page (the "opener").
 */
export class BaseForm<P extends FormParam = FormParam> extends Component<P> {
  controls = new Map<string, BoundControl>()
  isOpen = true
  /** Whether a command is running, e.g. a save. Set by `Form.command`. */
  busy = false
  _isResultReported = false
  /** Whether the result must still be reported, because the page was closed during a command. */
  _isReportPending = false
  /**
   * What the user has done on the page so far. The opener gets this result even if the user leaves with the back key.
   */
  result: PageResult = undefined
  /** Resolves when the form has closed: with its result, or with undefined if the user has left without one. */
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
    await this.waitForComponents()
    if (!this.isOpen) return
    await this.loadDefault()
    if (this.param.auto_load) await this.loadData()
    await this.initAfter()
  }

  // The steps of `init`. They do nothing here; a subclass overrides those that it needs.
  loadControls() {}
  showContent() {}
  async waitForComponents() {}
  async loadDefault() {}
  async loadData() {}
  async initAfter() {}

  /** Called for every event on the event bus while the form is open. Subclasses override it. */
  async handleEvent(_eventID: number, _param: unknown) {}

  /**
   * Called by `close`. A subclass can return false to keep the form open. `trueClose` and the back key close the form
   * without calling this method.
   */
  askClose(_result?: PageResult) {
    return true
  }

  close(result?: PageResult) {
    return this.askClose(result) && this.trueClose(result)
  }

  /**
   * Closes the form without calling `askClose`, and reports the result to the opener. If the form was closed already,
   * reports only a success, e.g. of a command that was still running.
   */
  trueClose(result?: PageResult): true {
    const wasOpen = this.isOpen
    if (wasOpen) this._closeAndUnregister()
    if (result?.success) this._reportResult(result)
    else if (wasOpen) this._reportWhenIdle(result)
    return true
  }

  /** Closes the page and reports to the opener what the user has chosen or done. */
  closeWith<Name extends PageName>(result: ResultOf<Name>) {
    this.trueClose({ success: true, ...(result as object) })
  }

  /** Reports the result to the opener as soon as no command is running. */
  _reportWhenIdle(result?: PageResult) {
    if (this.busy) this._isReportPending = true
    else this._reportResult(result)
  }

  /** Must be called after each command. If the page was closed during the command, its opener gets the result now. */
  reportPendingResult() {
    if (this._isReportPending) this._reportResult()
  }

  /**
   * Closes the form, e.g. when the user presses the back key. The opener gets the form's `result`, if there is one, but
   * only after a running command has ended. So the opener also sees what the command has changed.
   */
  leave() {
    if (!this.isOpen) return
    this._closeAndUnregister()
    if (this.result) this._reportWhenIdle()
    else this._resolveClosed()
  }

  _closeAndUnregister() {
    this.isOpen = false
    this.closeForm()
    lxapp.event.delete(this.formID)
  }

  /** Reports the result to the opener. Only the first call has an effect. */
  _reportResult(result = this.result) {
    if (this._isResultReported) return
    this._isResultReported = true
    this._resolveClosed(result)
    try {
      if (this.param.auto_call_back) this.param.callback?.(result)
    } catch (thrown) {
      // An error in the opener's callback must not make this form fail.
      logError(thrown)
    }
  }

  /** Called to remove the page from the screen. Subclasses override it. */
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

  /** Returns the value of a control. With a second argument, sets the value first. */
  value(id: string, ...newValue: [unknown?]) {
    const control = this.control(id)
    const mustSetValue = newValue.length > 0
    if (control && mustSetValue) control.value = newValue[0]
    return control?.value
  }

  /** Returns the text of a control. With a second argument, sets the text first; undefined clears it. */
  text(id: string, ...newText: [string?]) {
    const control = this.control(id)
    const mustSetText = newText.length > 0
    if (control && mustSetText) control.text = newText[0] ?? ''
    return control?.text
  }
}
