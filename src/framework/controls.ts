/*
 * Keeps the state of a page's inputs, buttons, trees, grids and pagers, and passes what the user
 * does on to the handlers in `param`. A control first copies its starting values out of `param`;
 * `build` then links it to its form. User events arrive as method calls such as `click` or
 * `change` and end in `_callHandler`, some of them only while the control is enabled and visible.
 * In a text field, a number format can sit between the stored text and the value that callers
 * read.
 */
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
 * The state of an input or a button on a page. Methods such as `enter` call the form's handlers (`onEnter` in `param`).
 */
export class BoundControl extends Component<ControlParam> {
  /**
   * The base constructor has already merged `param` with the defaults and returned the reactive
   * proxy, so this initialiser can read `param`, and the field is created on the proxy.
   */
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
    // This goes through the accessor, so a numeric `TextEdit` formats the empty text too.
    this.text = ''
    this.value = undefined
  }

  _callHandler(name: string, ...values: unknown[]) {
    ;(this.param[name] as Handler | undefined)?.(...values)
  }

  _callHandlerIfActive(name: string, ...values: unknown[]) {
    if (this.enabled && this.visible) this._callHandler(name, ...values)
  }

  enter(event?: unknown) {
    this._callHandler('onEnter', event)
  }

  shortKeyClick() {}
}

export class Button extends BoundControl {
  click() {
    this._callHandlerIfActive('onClick')
  }
  /**
   * Goes through `click`, so a shortcut key has no effect on a disabled or hidden button either.
   */
  shortKeyClick() {
    this.click()
  }
}

const integerFormat = { parse: S2I, format: I2S }
const decimalFormat = { parse: S2F, format: (value: unknown) => F2S(value, DECIMAL_FLOAT) }

/** A text field. If its `dataType` is a number type, `text` returns a number instead of a text. */
export class TextEdit extends BoundControl {
  get text() {
    const numberFormat = this._numberFormat
    const content: unknown = numberFormat ? numberFormat.parse(this._text) : this._text
    return content as string
  }
  set text(text: string) {
    const numberFormat = this._numberFormat
    this._text = numberFormat ? numberFormat.format(text) : text
  }

  /**
   * A missing `dataType` counts as text. Any type other than text and integer is treated as a
   * decimal number.
   */
  get _numberFormat() {
    const { dataType = DATA_TYPE_STRING } = this.param
    if (dataType === DATA_TYPE_STRING) return undefined
    return dataType === DATA_TYPE_INT ? integerFormat : decimalFormat
  }

  buttonClick() {
    this._callHandlerIfActive('onButtonClick')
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

/** A choice in several steps. `value` lists the chosen ids, one for each step. */
export class Cascader extends BoundControl {
  items = (this.param.items ?? []) as unknown[]
  /**
   * For the ids [3, 17] this converts 17, the choice of the last step. Without a value, `S2I`
   * receives undefined.
   */
  get realValue() {
    const idOfEachStep = this.value as unknown[] | undefined
    return S2I(idOfEachStep?.at(-1))
  }
}

export class DatePicker extends BoundControl {
  options = this.param.options
  change() {
    this._callHandlerIfActive('onChange')
  }
}

export const DateTimePicker = DatePicker

export class Grid extends BoundControl {
  columns = this.param.columns
  height = this.param.height
  /** The index of the selected row. */
  row = S2I(this.param.row)
  /**
   * With the rows [a, b, c], selecting c sets `row` to 2. A row that is not in the list sets it to
   * 0.
   */
  currentChange(selectedRow: unknown) {
    const rows = this.value as unknown[]
    const rowIndex = rows.indexOf(selectedRow)
    const isFound = rowIndex >= 0
    this.row = isFound ? rowIndex : 0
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
  sizeChange(pageSize: unknown) {
    this._callHandler('onSizeChange', pageSize)
  }
  /**
   * Only reports the new page. `currentPage` stays as it is until it is assigned.
   */
  currentChange(page: unknown) {
    this._callHandler('onCurrentChange', page)
  }
}
