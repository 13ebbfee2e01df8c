import { S2F, getCookie, setCookie } from '@/core/comDriver'
import type { Basic } from '@/server/contract'
import { Cart, type CartChange, type CartItem } from './cart'

/**
 * The goods that a user has collected in quick entry for the next bill of one type, with partner and store. They are
 * stored on the device until a bill takes them over. Equal goods are merged into one line, as in a cart.
 */
export class BillCache {
  client: Partial<Basic> = {}
  stock: Partial<Basic> = {}
  /** Key under which the goods are stored on the device; empty if nobody is signed in. */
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

  /** Adds quantities to the lines of these goods, or with `isSet` replaces them. */
  addDetail(items: CartChange[], isSet = false) {
    this._cart.change(() => {
      for (const { ware, prop } of items) {
        const oldQuantity = isSet ? 0 : this._cart.getQuantity(ware.id, prop.prop_value_id ?? '')
        const quantity = oldQuantity + S2F(prop.quantity)
        // A cart can only set a quantity or change it by one, so the sum is set.
        const setsQuantity = true
        this._cart.doChange([{ ware, prop: { ...prop, quantity } }], setsQuantity)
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

  /** A copy of the current lines, which later changes do not affect. */
  lines(): CartItem[] {
    return this._cart.rawItems()
  }

  /** Removes sold quantities. Goods that the user has collected since the sale began stay. */
  removeGoods(sold: CartItem[]) {
    this._cart.removeGoods(sold)
  }

  /** The part of the goods in a sent bill that is still in this cache. The user may have removed some goods since. */
  remainingOf(sent: CartItem[]): CartItem[] {
    const items = sent.map((item) => ({
      ...item,
      props: item.props.flatMap((line) => {
        const current = this._cart.line(item.ware.id, line.prop_value_id)
        const hasSameUnit = current?.unitno === line.unitno
        if (!hasSameUnit) return []
        const quantity = Math.min(line.quantity, current.quantity)
        return quantity ? { ...line, quantity } : []
      }),
    }))
    return items.filter(({ props }) => props.length)
  }

  /** Loads the stored goods, which another tab may have changed. */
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
