import { S2F, getCookie, setCookie } from '@/core/comDriver'
import type { Basic } from '@/server/contract'
import { Cart, type CartChange, type CartItem, type CartProp } from './cart'

/**
 * The goods that a user has collected for the next bill of one type, e.g. the next sale. (The page for collecting them
 * is called quick entry.) They are stored on the device until a bill with them is saved.
 */
export class BillCache {
  client: Partial<Basic> = {}
  stock: Partial<Basic> = {}
  /** Key under which the goods are stored on the device; empty if nobody is signed in. */
  readonly storageKey: string
  _cart = new Cart(() => this._storeOnDevice())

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

  /** Adds the given quantities to the collected ones. With `replacesQuantity`, they replace the collected ones. */
  addDetail(changes: CartChange[], replacesQuantity = false) {
    this._cart.change(() => {
      for (const { ware, prop } of changes) {
        const skuId = prop.prop_value_id ?? ''
        const collected = replacesQuantity ? 0 : this._cart.getQuantity(ware.id, skuId)
        const quantity = collected + S2F(prop.quantity)
        // The quantities are already added up, so `doChange` only has to set the result.
        this._cart.doChange([{ ware, prop: { ...prop, quantity } }], true)
      }
    })
  }

  /** Removes a ware with all its lines. */
  delDetail(id: number | string) {
    const item = this.detail.find(({ ware }) => String(ware.id) === String(id))
    const lines = item?.props ?? []
    // The cart removes lines with the quantity 0.
    const removals = lines.map((line) => ({ ware: { id }, prop: { ...line, quantity: 0 } }))
    this._cart.set(removals)
  }

  propCount() {
    return this._cart.propCount()
  }

  clear() {
    this._cart.clear()
  }

  /** A shallow copy: `removeGoods` can also change the quantities in it. */
  lines(): CartItem[] {
    return this._cart.rawItems()
  }

  /** Removes the sold quantities. Goods that the user has collected since the sale stay. */
  removeGoods(sold: CartItem[]) {
    this._cart.removeGoods(sold)
  }

  /**
   * Returns those goods of a sent bill that are still in this cart, with their remaining quantities. The user may have
   * removed some since sending the bill.
   */
  remainingGoodsOf(sent: CartItem[]): CartItem[] {
    const remainingLines = ({ ware, props }: CartItem) =>
      props
        .map((line) => ({ ...line, quantity: this._quantityStillInCart(ware.id, line) }))
        .filter(({ quantity }) => quantity)
    return sent
      .map((item) => ({ ...item, props: remainingLines(item) }))
      .filter(({ props }) => props.length)
  }

  _quantityStillInCart(id: number | string, sentLine: CartProp) {
    const currentLine = this._cart.findLine(id, sentLine.prop_value_id)
    const hasSameUnit = currentLine?.unitno === sentLine.unitno
    if (!hasSameUnit) return 0
    return Math.min(sentLine.quantity, currentLine.quantity)
  }

  /** Loads the collected goods from the device. Another tab may have changed them there. */
  load() {
    if (this.storageKey) this._cart.reset(getCookie(this.storageKey))
  }

  _storeOnDevice() {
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
