import { inject, nextTick, provide, reactive, watch, type InjectionKey } from 'vue'
import {
  changeAccount,
  changeGridWare,
  termsOf,
  type AccountRow,
  type BaseBill,
  type Figure,
  type GoodsRow,
} from '@/bill'
import { S2F } from '@/core/comDriver'
import { keypadGoes } from '@/framework'
import { typeKey } from '@/kit/keypad'

/** More digits than any amount has. */
const LONGEST = 12

type Row = GoodsRow | AccountRow

/** The one cell of a bill that the keypad types into. What is typed stays as typed while it is open. */
class Typing {
  row?: Row
  field?: Figure
  /** Nothing until the first key, which replaces what was there. */
  text?: string
  /** What the row's figures followed from before the first key; each key counts from there. */
  terms?: Partial<GoodsRow>
  /** The row's price as the last key has left it. */
  price?: number

  constructor(public bill: BaseBill) {
    return reactive(this) as this
  }

  at(row: Row, field: Figure) {
    return this.row === row && this.field === field
  }

  start(row: Row, field: Figure, cell: HTMLElement) {
    if (!this.bill.editable) return
    const terms = 'account' in row ? undefined : termsOf(row)
    Object.assign(this, { row, field, text: undefined, terms, price: terms?.price })
    // What follows from the figure stays in sight with it, above the keypad.
    void nextTick(() => {
      for (const seen of [cell.closest('[data-together]'), cell])
        seen?.scrollIntoView({ block: 'nearest' })
    })
  }

  stop() {
    this.row = undefined
  }

  press(key: string) {
    const { bill, row, field } = this
    if (key === 'ok' || !row || !field) return this.stop()
    const before = this.text ?? (key === 'delete' ? String((row as GoodsRow)[field]) : '')
    const text = typeKey(before, key)
    if (text.length > LONGEST) return
    this.text = text
    const amount = S2F(text)
    if ('account' in row) return changeAccount(bill, row, amount)
    // The price of another customer has come meanwhile.
    if (row.price !== this.price) this.terms = termsOf(row)
    Object.assign(row, this.terms, { [field]: amount })
    void changeGridWare(bill, row, field)
    this.price = row.price
  }
}

const typingKey: InjectionKey<Typing> = Symbol('typing')

export function provideTyping(bill: BaseBill) {
  const typing = new Typing(bill)
  provide(typingKey, typing)
  // The next key would take away what was scanned into the row meanwhile.
  watch(
    () => bill.latest,
    (latest) => {
      if (latest?.row !== typing.row) return
      typing.stop()
      keypadGoes()
    },
  )
  return typing
}

export const useTyping = () => inject(typingKey)!
