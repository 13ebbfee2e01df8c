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

/** Longer input is ignored; no real amount has so many digits. */
const MAX_LENGTH = 12

type Row = GoodsRow | AccountRow

/**
 * The number keypad of a bill. It types into one cell at a time. The cell shows the text as typed, and its row is
 * recalculated after every key.
 */
class RowKeypad {
  row?: Row
  field?: Figure
  /** The text typed so far. Undefined until the first key, which replaces the old number. */
  text?: string
  /** Prices, discount and tax rate of the row before the first key. Every key calculates from these. */
  initialFigures?: Partial<GoodsRow>
  /** The price of the row after the last key. If the row has another price later, it was changed from elsewhere. */
  lastPrice?: number
  /** Keys typed after a scan while its goods are still being loaded. */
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
    this.row = row
    this.field = field
    this.text = undefined
    this.initialFigures = 'account' in row ? undefined : priceFieldsOf(row)
    this.lastPrice = this.initialFigures?.price
    this.earlyKeys = undefined
    // Keeps the cell, and the amounts that depend on it, visible above the keypad.
    void nextTick(() => {
      for (const element of [cell?.closest('[data-together]'), cell])
        element?.scrollIntoView({ block: 'nearest' })
    })
  }

  close() {
    this.row = this.earlyKeys = undefined
  }

  /**
   * After a scan, the user may type the quantity before the scanned goods are loaded. If the keypad is open, these
   * keys are collected, and the returned callback enters them into the new row.
   * The callback must be called with that row, or without one if the code is given up. It is not called if the lookup
   * fails: the user can repeat the lookup, so the keypad stays open.
   */
  typeIntoNextRow() {
    const keys: string[] = markRaw([])
    if (this.isOpen) {
      this.row = undefined
      this.earlyKeys = keys
    }
    return async (row?: GoodsRow) => {
      const isWaiting = this.earlyKeys === keys
      if (!row) {
        if (isWaiting) this.close()
        return
      }
      if (!isWaiting && !keys.length) return
      // If the user is typing into another cell by now, the open keypad stays there.
      const keypad = isWaiting ? this : new RowKeypad(this.bill)
      keypad.open(row, 'quantity')
      await Promise.all(keys.map((key) => keypad.press(key)))
    }
  }

  press(key: string) {
    const { row, field } = this
    if (key === 'ok') return this.close()
    if (!row || !field) return void this.earlyKeys?.push(key)
    // The first digit replaces the old number, but "delete" shortens it.
    const oldText = this.text ?? (key === 'delete' ? String((row as GoodsRow)[field]) : '')
    const text = applyKey(oldText, key)
    if (text.length > MAX_LENGTH) return
    this.text = text
    return this.applyText()
  }

  /** Recalculates the row with the typed number. */
  async applyText() {
    const { bill, row, field, text } = this
    if (!row || !field || text === undefined) return
    const amount = S2F(text)
    if ('account' in row) return changeAccount(bill, row, amount)
    // The price was changed from elsewhere, for example because another customer was chosen.
    if (row.price !== this.lastPrice) this.initialFigures = priceFieldsOf(row)
    Object.assign(row, this.initialFigures, { [field]: amount })
    const promotionsApplied = changeGridWare(bill, row, field)
    this.lastPrice = row.price
    await promotionsApplied
  }
}

const keypadKey: InjectionKey<RowKeypad> = Symbol('keypad')

export function provideKeypad(bill: BaseBill) {
  const keypad = new RowKeypad(bill)
  provide(keypadKey, keypad)
  // If the same goods are scanned again while their quantity is being typed, the typed number stays.
  watch(
    () => bill.latestEntry,
    (latest) => latest?.row === keypad.row && keypad.applyText(),
  )
  // Closes the keypad if it waits for scanned goods but none are being loaded any more.
  watch(
    () => keypad.earlyKeys && !bill.form.arrivals.list.length,
    (isInVain) => isInVain && keypad.close(),
  )
  return keypad
}

export const useKeypad = () => inject(keypadKey)!
