import { S2F, getCookie, setCookie } from '@/core/comDriver'
import type { Basic } from '@/server/contract'
import { Cart, type CartChange, type CartItem } from './cart'

/**
 * The goods picked in quick entry for one bill type, with partner and store, until a bill takes them
 * over. Its lines merge as those of a cart do, and stay on the device for the operator who picked them.
 */
export class BillCache {
  client: Partial<Basic> = {}
  stock: Partial<Basic> = {}
  /** Where the goods are kept on the device; nowhere without an owner. */
  readonly storageKey: string
  _cart = new Cart(() => this._store())

  constructor(
    readonly billtype: number,
    owner = '',
  ) {
    this.storageKey = owner && `${owner}bill_cache_${billtype}`
  }

  get data() {
    return { detail: this.detail }
  }

  get detail() {
    return this._cart.data
  }

  /** Adds goods to their lines, or with `isSet` sets the lines' quantities. */
  addDetail(items: CartChange[], isSet = false) {
    this._cart.change(() => {
      for (const { ware, prop } of items) {
        const held = isSet ? 0 : this._cart.getQuantity(ware.id, prop.prop_value_id ?? '')
        const quantity = held + S2F(prop.quantity)
        this._cart.doChange([{ ware, prop: { ...prop, quantity } }], true)
      }
    })
  }

  delDetail(id: number | string) {
    const lines = this.detail.find(({ ware }) => String(ware.id) === String(id))?.props ?? []
    this._cart.set(lines.map((line) => ({ ware: { id }, prop: { ...line, quantity: 0 } })))
  }

  propCount() {
    return this._cart.propCount()
  }

  clear() {
    this._cart.clear()
  }

  /** The lines as they are now, whatever is picked later. */
  lines(): CartItem[] {
    return this._cart.rawItems()
  }

  /** Lines that were sold leave; what was picked since stays. */
  removeGoods(sold: CartItem[]) {
    this._cart.removeGoods(sold)
  }

  /** What of lines that were sent is still here: the operator may have taken some of it out since. */
  remainingOf(sent: CartItem[]): CartItem[] {
    const items = sent.map((item) => ({
      ...item,
      props: item.props.flatMap((line) => {
        const held = this._cart.line(item.ware.id, line.prop_value_id)
        const quantity = held?.unitno === line.unitno ? Math.min(line.quantity, held.quantity) : 0
        return quantity ? { ...line, quantity } : []
      }),
    }))
    return items.filter(({ props }) => props.length)
  }

  /** Brings back what the operator had picked, here or in another tab. */
  load() {
    if (this.storageKey) this._cart.reset(getCookie(this.storageKey))
  }

  _store() {
    if (this.storageKey)
      setCookie(this.storageKey, this.detail.length ? this._cart.rawItems() : null)
  }

  addOnChange(id: string, listener: () => void) {
    this._cart.addOnChange(id, () => listener())
  }

  delOnChange(id: string) {
    this._cart.delOnChange(id)
  }
}
