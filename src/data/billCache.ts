import { toRaw } from 'vue'
import { S2F, getCookie, setCookie } from '@/core/comDriver'
import type { Basic } from '@/server/contract'
import { Cart, type CartChange, type CartItem } from './cart'

/** The lines themselves: to write them through what watches them would slow each tap down. */
const plain = (lines: CartItem[]) =>
  toRaw(lines)
    .map(toRaw)
    .map((line) => ({ ...line, props: toRaw(line.props).map(toRaw) }))

/**
 * The goods picked in quick entry for one bill type, with partner and store, until a bill takes them
 * over. Its lines merge as those of a cart do, and stay on the device for the operator who picked them.
 */
export class BillCache {
  client: Partial<Basic> = {}
  stock: Partial<Basic> = {}
  _cart = new Cart(true)
  /** Where the goods are kept on the device; nowhere without an owner. */
  _place: string

  constructor(
    readonly billtype: number,
    owner = '',
  ) {
    this._place = owner && `${owner}bill_cache_${billtype}`
    this._cart.addOnChange('device', () => this._keep())
  }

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

  /** Brings back what the operator had picked when the client was last used. */
  load() {
    if (!this._place) return
    const kept = getCookie(this._place)
    this._cart.data = Array.isArray(kept) ? (kept as CartItem[]) : []
    this._cart.doUpdateData()
    this._cart.doOnChange()
  }

  _keep() {
    if (this._place) setCookie(this._place, this.detail.length ? plain(this.detail) : null)
  }

  addOnChange(id: string, listener: () => void) {
    this._cart.addOnChange(id, () => listener())
  }

  delOnChange(id: string) {
    this._cart.delOnChange(id)
  }
}
