import { inject, markRaw, nextTick, provide, reactive, watch, type InjectionKey } from 'vue'
import {
  setAccountAmount,
  changeGridWare,
  priceFieldsOf,
  type AccountRow,
  type BaseBill,
  type NumberField,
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
  field?: NumberField
  /** The text typed so far. Undefined until the first key is pressed. */
  text?: string
  /**
   * Prices, discount and tax rate of the row before the first key. Every key recalculates the row from these figures.
   * Otherwise, the result for 120 would also depend on the unfinished numbers 1 and 12.
   */
  initialFigures?: Partial<GoodsRow>
  /** The price of the row after the last key. If the row has another price now, something else has changed it. */
  lastPrice?: number
  /** Keys typed after a scan, while the scanned goods are still being loaded. Undefined at all other times. */
  earlyKeys?: string[]

  constructor(public bill: BaseBill) {
    return reactive(this) as this
  }

  get isOpen() {
    return !!(this.row || this.earlyKeys)
  }

  isOpenFor(row: Row, field: NumberField) {
    return this.row === row && this.field === field
  }

  open(row: Row, field: NumberField, cell?: HTMLElement) {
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
   * Lets the user type the quantity of scanned goods while these goods are still being loaded. If the keypad is open,
   * it collects the next keys. The returned callback enters them as the quantity.
   *
   * Call the callback with the row of the scanned goods, or without a row if nothing was added. Do not call it after a
   * failed lookup: the user can repeat the lookup, and the keypad stays open until then.
   */
  collectKeysForScan() {
    const keys: string[] = markRaw([])
    if (this.isOpen) {
      this.row = undefined
      this.earlyKeys = keys
    }
    return async (row?: GoodsRow) => {
      const isStillWaiting = this.earlyKeys === keys
      if (!row) {
        if (isStillWaiting) this.close()
        return
      }
      if (isStillWaiting) {
        await this.enterQuantity(row, keys)
      } else if (keys.length) {
        // The user may be typing into another cell by now. So a second keypad enters the keys.
        await new RowKeypad(this.bill).enterQuantity(row, keys)
      }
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
    const oldNumber = String((row as GoodsRow)[field])
    // The first digit replaces the old number, whereas "delete" only removes its last digit.
    const initialText = key === 'delete' ? oldNumber : ''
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
    if ('account' in row) return setAccountAmount(bill, row, amount)
    // The price may have changed since the last key, for example with the customer. The new price is kept.
    const hasNewPrice = row.price !== this.lastPrice
    if (hasNewPrice) this.initialFigures = priceFieldsOf(row)
    Object.assign(row, this.initialFigures, { [field]: amount })
    const promotionsApplied = changeGridWare(bill, row, field)
    this.lastPrice = row.price
    await promotionsApplied
  }
}

const keypadKey: InjectionKey<RowKeypad> = Symbol('keypad')

/** Creates the keypad of a bill. All components inside the calling component get this keypad with `useKeypad`. */
export function provideKeypad(bill: BaseBill) {
  const keypad = new RowKeypad(bill)
  provide(keypadKey, keypad)
  // A scan adds to the quantity of the row with these goods. If the user is typing into that row, the typed number is
  // entered again, because it counts instead.
  watch(
    () => bill.latestEntry,
    async (latest) => {
      if (latest?.row === keypad.row) await keypad.applyText()
    },
  )
  // Closes a keypad that waits for scanned goods when no goods can arrive any more, for example because the user has
  // dismissed a failed lookup.
  watch(
    () => {
      const isWaiting = !!keypad.earlyKeys
      const hasLookups = bill.form.lookups.list.length > 0
      return isWaiting && !hasLookups
    },
    (waitsInVain) => {
      if (waitsInVain) keypad.close()
    },
  )
  return keypad
}

export const useKeypad = () => inject(keypadKey)!
