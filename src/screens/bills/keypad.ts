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
  /** The text typed so far. Undefined until the first key is pressed. */
  text?: string
  /**
   * Prices, discount and tax rate of the row before the first key. Every key recalculates the row from these, so that
   * an unfinished number, such as the 1 of 120, leaves no traces.
   */
  initialFigures?: Partial<GoodsRow>
  /** The price of the row after the last key. It shows whether anything else has changed the price since then. */
  lastPrice?: number
  /** Keys typed after a scan, while the scanned goods are still being loaded. Undefined at all other times. */
  earlyKeys?: string[]

  constructor(public bill: BaseBill) {
    return reactive(this) as this
  }

  get isOpen() {
    return !!(this.row || this.earlyKeys)
  }

  isOpenFor(row: Row, field: Figure) {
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
    // The keypad must not hide the cell, nor the amounts next to it that depend on the typed number.
    void nextTick(() => {
      const cellWithResults = cell?.closest('[data-together]')
      cellWithResults?.scrollIntoView({ block: 'nearest' })
      cell?.scrollIntoView({ block: 'nearest' })
    })
  }

  close() {
    this.row = undefined
    this.earlyKeys = undefined
  }

  /**
   * Called for each scan: the user may type the quantity before the scanned goods are loaded. If the keypad is open, it
   * collects these keys. The returned callback enters them into the row of the scanned goods.
   * The callback must be called with that row, or without a row if nothing was added. If the lookup fails, it must not
   * be called: the user can repeat the lookup, so the keypad stays open.
   */
  collectKeysForScan() {
    const keys: string[] = markRaw([])
    if (this.isOpen) {
      this.row = undefined
      this.earlyKeys = keys
    }
    return async (row?: GoodsRow) => {
      const isStillWaiting = this.earlyKeys === keys
      if (isStillWaiting) return row ? this.enterQuantity(row, keys) : this.close()
      // The user is typing into another cell by now. The open keypad stays there, and a second one enters the keys.
      if (row && keys.length) await new RowKeypad(this.bill).enterQuantity(row, keys)
    }
  }

  async enterQuantity(row: GoodsRow, keys: string[]) {
    this.open(row, 'quantity')
    await Promise.all(keys.map((key) => this.press(key)))
  }

  press(key: string) {
    const { row, field } = this
    if (key === 'ok') return this.close()
    if (!row || !field) {
      this.earlyKeys?.push(key)
      return
    }
    // The first digit replaces the old number, whereas "delete" only removes its last digit.
    const initialText = key === 'delete' ? String((row as GoodsRow)[field]) : ''
    const text = applyKey(this.text ?? initialText, key)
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
    // Something else may have changed the price, for example the choice of another customer. The new price is kept.
    const hasNewPrice = row.price !== this.lastPrice
    if (hasNewPrice) this.initialFigures = priceFieldsOf(row)
    Object.assign(row, this.initialFigures)
    Object.assign(row, { [field]: amount })
    const promotionsApplied = changeGridWare(bill, row, field)
    this.lastPrice = row.price
    await promotionsApplied
  }
}

const keypadKey: InjectionKey<RowKeypad> = Symbol('keypad')

/** Creates the keypad of a bill. The components inside the calling one get it with `useKeypad`. */
export function provideKeypad(bill: BaseBill) {
  const keypad = new RowKeypad(bill)
  provide(keypadKey, keypad)
  // A scan changes the quantity of its row. If the user is typing into the same row, the typed number is restored.
  watch(
    () => bill.latestEntry,
    async (latest) => {
      if (latest?.row === keypad.row) await keypad.applyText()
    },
  )
  // If no goods are being looked up any more, a keypad that still waits for scanned goods would wait forever.
  watch(
    () => !!keypad.earlyKeys && !bill.form.arrivals.list.length,
    (waitsInVain) => {
      if (waitsInVain) keypad.close()
    },
  )
  return keypad
}

export const useKeypad = () => inject(keypadKey)!
