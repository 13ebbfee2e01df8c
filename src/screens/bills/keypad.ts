import { inject, markRaw, nextTick, provide, reactive, watch, type InjectionKey } from 'vue'
import {
  changeAccount,
  changeGridWare,
  priceFieldsOf,
  type AccountRow,
  type BaseBill,
  type Figure,
  type GoodsRow,
} from '@/bill'
import { S2F } from '@/core/comDriver'
import { applyKey } from '@/kit/keypad'

/** More digits than any amount has. */
const MAX_LENGTH = 12

type Row = GoodsRow | AccountRow

/** The one cell of a bill that the keypad types into. What is typed stays as typed while it is open. */
class RowKeypad {
  row?: Row
  field?: Figure
  /** Nothing until the first key, which replaces what was there. */
  text?: string
  /** What the row's figures followed from before the first key; each key counts from there. */
  terms?: Partial<GoodsRow>
  /** The row's price as the last key has left it. */
  price?: number
  /** Typed since a code was scanned whose goods have not come yet. */
  earlyKeys?: string[]

  constructor(public bill: BaseBill) {
    return reactive(this) as this
  }

  get isOpen() {
    return !!(this.row || this.earlyKeys)
  }

  isAt(row: Row, field: Figure) {
    return this.row === row && this.field === field
  }

  open(row: Row, field: Figure, cell?: HTMLElement) {
    if (!this.bill.editable) return
    const initialFigures = 'account' in row ? undefined : priceFieldsOf(row)
    const lastPrice = initialFigures?.price
    Object.assign(this, {
      row,
      field,
      text: undefined,
      terms: initialFigures,
      price: lastPrice,
      ahead: undefined,
    })
    // What follows from the figure stays in sight with it, above the keypad.
    void nextTick(() => {
      for (const element of [cell?.closest('[data-together]'), cell])
        element?.scrollIntoView({ block: 'nearest' })
    })
  }

  close() {
    this.row = this.earlyKeys = undefined
  }

  /**
   * What is typed after a code belongs to its goods. Answers what to call with their row, or without one where the
   * code is given up. One that could not be looked up may be fetched again: the keypad stays under the typing hand.
   */
  typeIntoNextRow() {
    const keys: string[] = markRaw([])
    if (this.isOpen) Object.assign(this, { row: undefined, ahead: keys })
    return async (row?: GoodsRow) => {
      const isAwaited = this.earlyKeys === keys
      if (!row) return void (isAwaited && this.close())
      if (!isAwaited && !keys.length) return
      // Who has gone on to another cell, or to the next code, stays there.
      const keypad = isAwaited ? this : new RowKeypad(this.bill)
      keypad.open(row, 'quantity')
      await Promise.all(keys.map((key) => keypad.press(key)))
    }
  }

  press(key: string) {
    const { row, field } = this
    if (key === 'ok') return this.close()
    if (!row || !field) return void this.earlyKeys?.push(key)
    const oldText = this.text ?? (key === 'delete' ? String((row as GoodsRow)[field]) : '')
    const text = applyKey(oldText, key)
    if (text.length > MAX_LENGTH) return
    this.text = text
    return this.applyText()
  }

  /** Brings the row in line with what was typed. */
  async applyText() {
    const { bill, row, field, text } = this
    if (!row || !field || text === undefined) return
    const amount = S2F(text)
    if ('account' in row) return changeAccount(bill, row, amount)
    // The price of another customer has come meanwhile.
    if (row.price !== this.price) this.terms = priceFieldsOf(row)
    Object.assign(row, this.terms, { [field]: amount })
    const isChanged = changeGridWare(bill, row, field)
    this.price = row.price
    await isChanged
  }
}

const keypadKey: InjectionKey<RowKeypad> = Symbol('typing')

export function provideKeypad(bill: BaseBill) {
  const keypad = new RowKeypad(bill)
  provide(keypadKey, keypad)
  // What is being typed into a row stands, also when more of its goods arrive.
  watch(
    () => bill.latestEntry,
    (latest) => latest?.row === keypad.row && keypad.applyText(),
  )
  // The keypad waits no longer than there is something to come.
  watch(
    () => keypad.earlyKeys && !bill.form.arrivals.list.length,
    (isInVain) => isInVain && keypad.close(),
  )
  return keypad
}

export const useKeypad = () => inject(keypadKey)!
