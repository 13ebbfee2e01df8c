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
import { textAfterKey } from '@/kit/keypad'

/** The longest number that can be typed, in characters. Further digits are ignored. */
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
  figuresBeforeTyping?: Partial<GoodsRow>
  /** The row's price after the latest keypress. If the price differs later, something else has changed the row. */
  lastPrice?: number
  /** Keys typed after a scan, while the scanned goods are still being loaded. Undefined at all other times. */
  keysWaitingForGoods?: string[]

  constructor(public bill: BaseBill) {
    return reactive(this) as this
  }

  get isOpen() {
    const isWaitingForGoods = !!this.keysWaitingForGoods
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
    this.figuresBeforeTyping = isAccountRow ? undefined : priceFieldsOf(row)
    this.lastPrice = this.figuresBeforeTyping?.price
    this.keysWaitingForGoods = undefined
    if (cell) void nextTick(() => scrollToCell(cell))
  }

  close() {
    this.row = undefined
    this.keysWaitingForGoods = undefined
  }

  /**
   * Lets the user type the quantity of scanned goods that are still being loaded: an open keypad collects the keys.
   *
   * Call the returned function with the row of the loaded goods to enter the collected keys as the quantity. Without a
   * row, the function closes the keypad. Do not call it if loading has failed, because the user can retry.
   */
  startCollectingKeys() {
    const keys: string[] = markRaw([])
    if (this.isOpen) {
      this.row = undefined
      this.keysWaitingForGoods = keys
    }
    const enterCollectedKeys = (row?: GoodsRow) => this._enterCollectedKeys(keys, row)
    return enterCollectedKeys
  }

  async _enterCollectedKeys(keys: string[], row?: GoodsRow) {
    const isStillWaiting = this.keysWaitingForGoods === keys
    if (isStillWaiting && row) await this.enterQuantity(row, keys)
    else if (isStillWaiting) this.close()
    else if (row && keys.length) await this._enterInBackground(row, keys)
  }

  /** Enters a quantity with a separate keypad that is not shown, as the user may be typing into another cell by now. */
  _enterInBackground(row: GoodsRow, keys: string[]) {
    const hiddenKeypad = new RowKeypad(this.bill)
    return hiddenKeypad.enterQuantity(row, keys)
  }

  /** Enters `keys` as the quantity of a row. The promise resolves after the promotions are calculated. */
  async enterQuantity(row: GoodsRow, keys: string[]) {
    this.editCell(row, 'quantity')
    const keypresses = keys.map((key) => this.press(key))
    await Promise.all(keypresses)
  }

  press(key: string) {
    if (key === 'ok') return this.close()
    if (!this.row || !this.field) return this._collectForScannedGoods(key)
    const oldText = this.text ?? this._textBeforeFirstKey(key)
    const text = textAfterKey(oldText, key)
    if (text.length > MAX_LENGTH) return
    this.text = text
    return this.applyTypedNumber()
  }

  _collectForScannedGoods(key: string) {
    this.keysWaitingForGoods?.push(key)
  }

  /** The first digit replaces the old number, whereas "delete" only removes its last digit. */
  _textBeforeFirstKey(key: string) {
    const oldNumber = String((this.row as GoodsRow)[this.field!])
    return key === 'delete' ? oldNumber : ''
  }

  async applyTypedNumber() {
    const { bill, row, field, text } = this
    if (!row || !field || text === undefined) return
    const typedNumber = S2F(text)
    if ('account' in row) return setAccountAmount(bill, row, typedNumber)
    this._restoreFiguresBeforeTyping(row)
    Object.assign(row, { [field]: typedNumber })
    const promotionsApplied = changeGridWare(bill, row, field)
    this.lastPrice = row.price
    await promotionsApplied
  }

  /** If something else has changed the price, e.g. the choice of another customer, keeps the new figures instead. */
  _restoreFiguresBeforeTyping(row: GoodsRow) {
    const wasPriceChangedElsewhere = row.price !== this.lastPrice
    if (wasPriceChangedElsewhere) this.figuresBeforeTyping = priceFieldsOf(row)
    else Object.assign(row, this.figuresBeforeTyping)
  }
}

/** Makes the cell, and the amounts calculated from its number, visible above the keypad. */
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
  keepTypedNumberAfterScan(keypad)
  closeIfNoGoodsArrive(keypad)
  return keypad
}

/**
 * While the user is typing a quantity, goods from an earlier scan may be added to the same row. The scan adds 1, but
 * the typed number is meant as the whole quantity. So this function enters the typed number again.
 */
function keepTypedNumberAfterScan(keypad: RowKeypad) {
  watch(
    () => keypad.bill.latestEntry,
    async (latestEntry) => {
      const isEditedRowScanned = latestEntry?.row === keypad.row
      if (isEditedRowScanned) await keypad.applyTypedNumber()
    },
  )
}

/**
 * Closes a keypad that waits for scanned goods if no more can arrive, e.g. because the user has dismissed the failed
 * scan.
 */
function closeIfNoGoodsArrive(keypad: RowKeypad) {
  watch(
    () => {
      const isWaiting = !!keypad.keysWaitingForGoods
      const hasLookups = keypad.bill.form.lookups.list.length > 0
      return isWaiting && !hasLookups
    },
    (waitsInVain) => {
      if (waitsInVain) keypad.close()
    },
  )
}

export const useKeypad = () => inject(keypadKey)!
