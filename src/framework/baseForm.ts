import { createID, error } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import type { PageName, PageParam, PageResult, ResultOf } from '@/core/pages'
import { Component, type ComponentParam } from './component'
import type { BoundControl } from './controls'

export interface FormParam extends ComponentParam, PageParam {
  /** Key under which the form listens on the event bus. */
  formID: string
  auto_load: boolean
  auto_call_back: boolean
}

/**
 * Base of all forms. A form is the logic of a page. It runs fixed steps when the page opens (`init`), listens on the
 * event bus, and reports its result to the code that has opened the page (the "opener").
 */
export class BaseForm<P extends FormParam = FormParam> extends Component<P> {
  controls = new Map<string, BoundControl>()
  isOpen = true
  _isResultReported = false
  /** Whether the page was closed during a command, so that the opener gets the result when the command has ended. */
  _isReportPending = false
  /** What the user has done on the page so far. The opener gets this result even if the user leaves with the back key. */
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

  /** Prepares controls and data before the page is shown. */
  loadControls() {}
  showContent() {}
  /** Waits until the components of the page exist. */
  async waitForComponents() {}
  async loadDefault() {}
  async loadData() {}
  async initAfter() {}
  async handleEvent(_eventID: number, _param: unknown) {}

  /** Called before the form closes. A form can return false to stay open. */
  askClose(_result?: PageResult) {
    return true
  }

  close(result?: PageResult) {
    return this.askClose(result) && this.trueClose(result)
  }

  /**
   * Closes the form without asking, and reports the result to the opener. If a command is still running, the result is
   * reported after its end, except for a success, which is reported at once.
   *
   * If the form is closed already, only a success is reported: it comes from a command that was still running when the
   * user left.
   */
  trueClose(result?: PageResult): true {
    const wasOpen = this.isOpen
    if (wasOpen) this._closeAndUnregister()
    const isSuccess = !!result?.success
    const canReport = !this._isResultReported && (wasOpen || isSuccess)
    if (!canReport) return true

    if (this.busy && !isSuccess) this._isReportPending = true
    else this._reportResult(result)
    return true
  }

  /** Closes the page successfully and returns to the opener what the user has chosen or done. */
  closeWith<Name extends PageName>(result: ResultOf<Name>) {
    this.trueClose({ success: true, ...(result as object) })
  }

  /** Whether a command is running. */
  get busy() {
    return false
  }

  /** Called when a command has ended. If the user has left meanwhile, the opener gets the result now. */
  reportPendingResult() {
    if (this._isReportPending && !this._isResultReported) this._reportResult()
  }

  /**
   * Closes the form after the user has pressed the back key. The opener's callback is called only if the form has a
   * `result`. If a command is running, the callback is called after its end, so that the opener also sees its changes.
   */
  leave() {
    if (!this.isOpen) return
    this._closeAndUnregister()
    if (!this.result) this._resolveClosed()
    else if (this.busy) this._isReportPending = true
    else this._reportResult()
  }

  _closeAndUnregister() {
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
      // An error in the opener's callback must not make this form fail.
      error(thrown)
    }
  }

  /** Removes the form from the screen. */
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

  /** Returns the value of a control. If `value` is given, even as undefined, sets it first. */
  value(id: string, ...value: [unknown?]) {
    const control = this.control(id)
    if (control && value.length) control.value = value[0]
    return control?.value
  }

  /** Returns the text of a control. If `text` is given, even as undefined, sets it first. */
  text(id: string, ...text: [string?]) {
    const control = this.control(id)
    if (control && text.length) control.text = text[0] ?? ''
    return control?.text
  }
}
