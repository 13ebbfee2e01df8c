import { F2S, I2S, S2F, S2I } from '@/core/comDriver'
import { DATA_TYPE_INT, DATA_TYPE_STRING, DECIMAL_FLOAT } from '@/core/constants'
import type { BaseForm } from './baseForm'
import { Component, type ComponentParam } from './component'

type Handler = (...values: unknown[]) => void

interface ControlParam extends ComponentParam {
  shortkey?: number
  dataType?: number
}

/**
 * The state of an input or a button on a page. The Vue component that draws it shows `text`, `value`, `enabled` and
 * `visible`. When the user does something, the component calls a method such as `enter`, which calls the form's handler
 * (`onEnter` in `param`).
 */
export class BoundControl extends Component<ControlParam> {
  value: unknown = this.param.value
  _text = (this.param.text ?? '') as string
  form?: BaseForm

  get text() {
    return this._text
  }
  set text(text: string) {
    this._text = text
  }

  build(form: BaseForm) {
    this.form = form
  }

  /** Called after `build` was called for all controls of the form. */
  buildAfter(_form: BaseForm) {}

  clear() {
    this.text = ''
    this.value = undefined
  }

  /** Calls one of the event handlers in `param`, if it is there. */
  _callHandler(name: string, ...values: unknown[]) {
    ;(this.param[name] as Handler | undefined)?.(...values)
  }

  /** Like `_callHandler`, but does nothing while the control is disabled or hidden. */
  _callIfActive(name: string, ...values: unknown[]) {
    if (this.enabled && this.visible) this._callHandler(name, ...values)
  }

  enter(event?: unknown) {
    this._callHandler('onEnter', event)
  }

  shortKeyClick() {}
}

export class Button extends BoundControl {
  click() {
    this._callIfActive('onClick')
  }
  shortKeyClick() {
    this.click()
  }
}

type Convert = (value: unknown) => unknown

/** A text field. If its `dataType` is a number type, the typed text is converted to a number of that type. */
export class TextEdit extends BoundControl {
  get text() {
    return this._convertByDataType(S2I, S2F)
  }
  set text(text: string) {
    this._text = text
    const decimalToText = (value: unknown) => F2S(value, DECIMAL_FLOAT)
    this._text = this._convertByDataType(I2S, decimalToText)
  }

  /** Converts the text with the function for the field's number type. The text of other fields stays as it is. */
  _convertByDataType(convertInteger: Convert, convertDecimal: Convert): string {
    const { dataType = DATA_TYPE_STRING } = this.param
    if (dataType === DATA_TYPE_STRING) return this._text
    const convert = dataType === DATA_TYPE_INT ? convertInteger : convertDecimal
    return convert(this._text) as string
  }

  buttonClick() {
    this._callIfActive('onButtonClick')
  }
  labelClick() {
    this._callHandler('onLabelClick')
  }
  blur(event?: unknown) {
    this._callHandler('onBlur', event)
  }
  focus(event?: unknown) {
    this._callHandler('onFocus', event)
  }
  change(value: unknown) {
    this._callHandler('onChange', value)
  }
}

export class Tab extends BoundControl {
  tabclick(tab: unknown, event?: unknown) {
    this._callHandler('onTabClick', tab, event)
  }
}

export class Tree extends Tab {
  items = (this.param.items ?? []) as unknown[]
  height = this.param.height
  change(data: unknown, node: unknown) {
    this._callHandler('onChange', data, node)
  }
}

/** A choice in several steps. `value` is the list of the chosen ids. */
export class Cascader extends BoundControl {
  items = (this.param.items ?? []) as unknown[]
  /** The id that the user has chosen in the last step. */
  get realValue() {
    const chosenIDs = this.value as unknown[] | undefined
    return S2I(chosenIDs?.at(-1))
  }
}

export class DatePicker extends BoundControl {
  options = this.param.options
  change() {
    this._callIfActive('onChange')
  }
}

export const DateTimePicker = DatePicker

export class Grid extends BoundControl {
  columns = this.param.columns
  height = this.param.height
  /** The index of the selected row. */
  row = S2I(this.param.row)
  currentChange(selectedRow: unknown) {
    const rows = this.value as unknown[]
    const rowIndex = rows.indexOf(selectedRow)
    this.row = Math.max(rowIndex, 0)
  }
}

export class Pager extends BoundControl {
  _currentPage = this.param.currentPage
  pageSize = this.param.pageSize
  total = this.param.total
  get currentPage() {
    return S2I(this._currentPage)
  }
  set currentPage(page: number) {
    this._currentPage = page
  }
  sizeChange(value: unknown) {
    this._callHandler('onSizeChange', value)
  }
  currentChange(value: unknown) {
    this._callHandler('onCurrentChange', value)
  }
}
