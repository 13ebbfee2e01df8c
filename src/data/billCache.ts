import { S2F } from '@/core/comDriver'
import type { Basic } from '@/server/contract'
import { Cart, type CartChange } from './cart'

/**
 * The goods picked in quick entry for one bill type, with partner and store, until a bill takes them
 * over. Its lines merge as those of a cart do.
 */
export class BillCache {
  client: Partial<Basic> = {}
  stock: Partial<Basic> = {}
  _cart = new Cart(true)

  constructor(readonly billtype: number) {}

  get data() {
    return { detail: this.detail }
  }

  get detail() {
    return this._cart.data
  }

  /** Adds goods to their lines, or with `isSet` sets the lines' quantities. */
  addDetail(items: CartChange[], isSet = false) {
    for (const { ware, prop } of items) {
      const held = isSet ? 0 : this._cart.getQuantity(ware.id, prop.prop_value_id ?? '')
      this._cart.doChange([{ ware, prop: { ...prop, quantity: held + S2F(prop.quantity) } }], true)
    }
    this._cart.doOnChange()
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

  /** What was picked stays in memory; there is nothing to fetch. */
  load() {}

  addOnChange(id: string, listener: () => void) {
    this._cart.addOnChange(id, () => listener())
  }

  delOnChange(id: string) {
    this._cart.delOnChange(id)
  }
}
