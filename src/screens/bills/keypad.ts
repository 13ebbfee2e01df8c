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

/** The longest number that can be typed, in characters. Further digits are ignored; no real amount has so many. */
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

  /** Whether the keypad is shown, either for a cell or for scanned goods that are still being loaded. */
  get isOpen() {
    const isWaitingForGoods = !!this.earlyKeys
    return !!this.row || isWaitingForGoods
  }

  isOpenFor(row: Row, field: NumberField) {
    return this.row === row && this.field === field
  }

  /** Opens the keypad for a number in a row. `cell` is the element that shows this number. */
  editCell(row: Row, field: NumberField, cell?: HTMLElement) {
    if (!this.bill.editable) return
    const isAccountRow = 'account' in row
    this.row = row
    this.field = field
    this.text = undefined
    this.initialFigures = isAccountRow ? undefined : priceFieldsOf(row)
    this.lastPrice = this.initialFigures?.price
    this.earlyKeys = undefined
    if (cell) void nextTick(() => scrollToCell(cell))
  }

  close() {
    this.row = undefined
    this.earlyKeys = undefined
  }

  /**
   * Lets the user type the quantity of scanned goods while these goods are still being loaded. If the keypad is open,
   * it collects the next keys. The returned function enters them as the quantity.
   *
   * Call this function with the row of the scanned goods, or without a row if nothing was added. Do not call it if the
   * goods could not be loaded: the user can try again, and the keypad stays open until then.
   */
  collectTypedKeys() {
    const keys: string[] = markRaw([])
    if (this.isOpen) {
      this.row = undefined
      this.earlyKeys = keys
    }
    return async (row?: GoodsRow) => {
      const isStillWaiting = this.earlyKeys === keys
      if (row && isStillWaiting) {
        await this.enterQuantity(row, keys)
      } else if (row && keys.length) {
        // The user may be typing into another cell by now. So a separate keypad, which is not shown, enters the keys.
        const hiddenKeypad = new RowKeypad(this.bill)
        await hiddenKeypad.enterQuantity(row, keys)
      } else if (isStillWaiting) {
        this.close()
      }
    }
  }

  /** Enters keys that were typed earlier. They are entered in order and at once; only the promotions take longer. */
  async enterQuantity(row: GoodsRow, keys: string[]) {
    this.editCell(row, 'quantity')
    const promotionsApplied = keys.map((key) => this.press(key))
    await Promise.all(promotionsApplied)
  }

  press(key: string) {
    const { row, field } = this
    if (key === 'ok') return this.close()
    if (!row || !field) {
      this.earlyKeys?.push(key)
      return
    }
    let textBefore = this.text
    if (textBefore === undefined) {
      // This is the first key. A digit replaces the old number, whereas "delete" only removes its last digit.
      const oldNumber = String((row as GoodsRow)[field])
      textBefore = key === 'delete' ? oldNumber : ''
    }
    const text = applyKey(textBefore, key)
    if (text.length > MAX_LENGTH) return
    this.text = text
    return this.applyTypedNumber()
  }

  /** Recalculates the row with the typed number. */
  async applyTypedNumber() {
    const { bill, row, field, text } = this
    if (!row || !field || text === undefined) return
    const typedNumber = S2F(text)
    if ('account' in row) return setAccountAmount(bill, row, typedNumber)
    // The price may have changed since the last key, for example because the user has picked another customer. The new
    // price is kept.
    const hasNewPrice = row.price !== this.lastPrice
    if (hasNewPrice) this.initialFigures = priceFieldsOf(row)
    Object.assign(row, this.initialFigures, { [field]: typedNumber })
    const promotionsApplied = changeGridWare(bill, row, field)
    this.lastPrice = row.price
    await promotionsApplied
  }
}

/** Scrolls until the keypad hides neither the cell nor the amounts next to it that depend on the typed number. */
function scrollToCell(cell: HTMLElement) {
  const cellWithResults = cell.closest('[data-together]')
  cellWithResults?.scrollIntoView({ block: 'nearest' })
  cell.scrollIntoView({ block: 'nearest' })
}

const keypadKey: InjectionKey<RowKeypad> = Symbol('keypad')

/** Creates the keypad of a bill. All components inside the calling component get this keypad with `useKeypad`. */
export function provideKeypad(bill: BaseBill) {
  const keypad = new RowKeypad(bill)
  provide(keypadKey, keypad)
  // If the user types a quantity and scans the same goods, the scan adds 1 to the quantity of this row. But the typed
  // number is meant to be the whole quantity, so it is entered again.
  watch(
    () => bill.latestEntry,
    async (latest) => {
      if (latest?.row === keypad.row) await keypad.applyTypedNumber()
    },
  )
  // If no scanned goods can arrive any more, a keypad that waits for them is closed. This happens, for example, when the
  // goods could not be loaded and the user does not want to try again.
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
