import { reactive } from 'vue'
import { showError } from '@/core/appDriver'
import { getCartPrice, getCartQuantity, type PricedLine } from '@/trade'
import { S2F, S2I, S2S, getCookie, randString, setCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { setCart } from '@/server'
import type { StoredCart } from '@/server/contract'

/** One line of a ware: a SKU, or the ware itself under the empty key. */
export interface CartProp extends PricedLine {
  prop_value_id: string
  prop_value_name: string
  unitno: number
  unitrate: number
  unitname: string
  retailprice: number
  selected: number | boolean
  sumto: number
  retailsumto: number
}

export interface CartWare {
  id: number | string
  name?: string
  minorder?: number
  handorder?: number
}

export interface CartItem {
  ware: CartWare
  props: CartProp[]
  selected: number
  quantity: number
  sumto: number
  retailsumto: number
}

export interface CartChange {
  ware: CartWare
  prop: Partial<CartProp> & { quantity: number }
}

/** A ware, one of its lines, or with null everything. */
export type CartTarget = { ware: { id: number | string }; prop?: { prop_value_id?: string } } | null

type Totals = Pick<CartItem, 'quantity' | 'sumto' | 'retailsumto'>

const UPLOAD_DELAY = 2000
const sameId = (a: unknown, b: unknown) => String(a) === String(b)
const keyOf = (prop?: { prop_value_id?: string }) => S2S(prop?.prop_value_id)

const totalsOf = (parts: Totals[]): Totals => {
  const sum = (name: keyof Totals) => parts.reduce((total, part) => total + part[name], 0)
  return { quantity: sum('quantity'), sumto: sum('sumto'), retailsumto: sum('retailsumto') }
}

const price = (line: CartProp) =>
  Object.assign(line, {
    sumto: line.quantity * S2F(line.price),
    retailsumto: line.quantity * S2F(line.retailprice),
  })

/**
 * The shopping cart. The application's own follows the operator through the server: it uploads itself
 * two seconds after its last change. One in simple mode stays on the screen that made it.
 */
export class Cart {
  data: CartItem[] = []
  quantity = 0
  sumto = 0
  retailsumto = 0
  key: string | null = null
  /** Set from the moment an upload is planned until it has ended. */
  timerHander = 0
  version = '1.01'
  simpleMode = false
  _onChange = new Map<string, (items?: unknown) => void>()
  _sending: Promise<boolean> = Promise.resolve(true)

  constructor(simpleMode = false) {
    const self = reactive(this) as this
    self.simpleMode = simpleMode
    return self
  }

  /** Starts empty, under the key that this device has for the present company. */
  resume() {
    this.doClear()
    if (this.simpleMode) return
    // What was to be sent of the cart before would go out under the new key.
    this.unUpload()
    const name = `${lxapp.tenant_app_id}cart_key`
    this.key = S2S(getCookie(name)) || Date.now() + randString(4)
    setCookie(name, this.key)
  }

  /** Takes over the copy that the server keeps. */
  reset(cart?: Partial<StoredCart> | null, upload = false) {
    this.data = (cart?.data ?? []) as CartItem[]
    this.quantity = S2F(cart?.quantity)
    this.sumto = S2F(cart?.sumto)
    this.retailsumto = S2F(cart?.retailsumto)
    if (upload) this.upload()
    this.doOnChange()
  }

  /** Steps lines one unit up or down, by the sign of the quantity. */
  add(items: CartChange[]) {
    this._change(items, true, () => this.doChange(items, false))
  }

  set(items?: CartChange[], upload = false) {
    if (items) this._change(items, upload, () => this.doChange(items, true))
    return this.data
  }

  clear() {
    this._change(undefined, true, () => this.doClear())
  }

  select(target: CartTarget, selected: boolean) {
    this._change(target, true, () => this.doSelect(target, selected))
  }

  updateData() {
    this._change(undefined, true, () => this.doUpdateData())
  }

  doDelSelected() {
    this._keep((line) => !line.selected)
    this.doOnChange()
  }

  getData() {
    return this.data
  }

  getQuantity(id?: number | string, prop_value_id?: string): number {
    if (id === undefined) return this.quantity
    const items = this.data.filter(({ ware }) => sameId(ware.id, id))
    if (prop_value_id === undefined) return totalsOf(items).quantity
    const lines = items.flatMap(({ props }) => props)
    return totalsOf(lines.filter((line) => keyOf(line) === prop_value_id)).quantity
  }

  propCount() {
    return this.data.reduce((count, { props }) => count + props.length, 0)
  }

  selected() {
    return this.data.some(({ props }) => props.some(({ selected }) => selected))
  }

  isUpLoading() {
    return this.timerHander
  }

  addOnChange(id: string, listener: (items?: unknown) => void) {
    this._onChange.set(id, listener)
  }

  delOnChange(id: string) {
    this._onChange.delete(id)
  }

  upload() {
    if (this.simpleMode) return
    this.timerHander = Number(setTimeout(() => void this.doUpload(), UPLOAD_DELAY))
  }

  unUpload() {
    clearTimeout(this.timerHander)
    this.timerHander = 0
  }

  /** Uploads now, after what is still under way; answers whether the server has the cart. */
  async doUpload(): Promise<boolean> {
    if (this.simpleMode) return true
    const planned = this.timerHander
    clearTimeout(planned)
    this._sending = this._sending.then(() => this._send())
    const sent = await this._sending
    if (this.timerHander === planned) this.timerHander = 0
    return sent
  }

  async _send(): Promise<boolean> {
    const { data, quantity, sumto, retailsumto, version } = this
    const cart = { data: [...data], quantity, sumto, retailsumto, time: Date.now(), version }
    try {
      await setCart(S2S(this.key), cart)
      return true
    } catch (error) {
      void showError((error as Error).message)
      return false
    }
  }

  _change(items: unknown, upload: boolean, change: () => void) {
    this.unUpload()
    change()
    if (upload) this.upload()
    this.doOnChange(items)
  }

  /** Merges changes: one line a ware and SKU, which takes over the unit and price of its last change. */
  doChange(items: CartChange[], isSet: boolean) {
    for (const { ware, prop } of items) {
      let item = this.data.find((entry) => sameId(entry.ware.id, ware.id))
      if (!item) {
        this.data.push({ ware, props: [], selected: 1, quantity: 0, sumto: 0, retailsumto: 0 })
        item = this.data.at(-1)!
      }
      const place = item.props.findIndex((line) => keyOf(line) === keyOf(prop))
      const old = item.props[place]?.quantity ?? 0
      const line: CartProp = {
        prop_value_id: keyOf(prop),
        prop_value_name: S2S(prop.prop_value_name),
        unitno: S2I(prop.unitno),
        unitrate: S2F(prop.unitrate) || 1,
        unitname: S2S(prop.unitname),
        price: prop.price ?? 0,
        retailprice: prop.retailprice ?? 0,
        selected: 1,
        pricetype: prop.pricetype,
        pricedetail: prop.pricedetail,
        quantity: 0,
        sumto: 0,
        retailsumto: 0,
      }
      const { minorder, handorder } = ware
      const change = S2F(prop.quantity)
      line.quantity = getCartQuantity(old, line.unitrate, isSet, change, minorder, handorder)
      line.price = getCartPrice(line)
      item.props.splice(place < 0 ? item.props.length : place, place < 0 ? 0 : 1, price(line))
    }
    this._keep((line) => line.quantity > 0)
  }

  doSelect(target: CartTarget, selected: boolean) {
    const chosen = (item: CartItem, line: CartProp) =>
      !target ||
      (sameId(item.ware.id, target.ware.id) && (!target.prop || keyOf(target.prop) === keyOf(line)))
    for (const item of this.data) {
      for (const line of item.props) if (chosen(item, line)) line.selected = selected ? 1 : 0
      item.selected = allSelected(item)
    }
  }

  doUpdateData() {
    this.data.flatMap(({ props }) => props).forEach(price)
    this._keep((line) => line.quantity > 0)
  }

  doClear() {
    this.data = []
    this._total()
  }

  doOnChange(items?: unknown) {
    for (const listener of [...this._onChange.values()]) {
      try {
        listener(items)
      } catch {
        // The change stands, and the other listeners hear of it.
      }
    }
  }

  /** Drops the other lines, and wares that have none left; then sums up. */
  _keep(stays: (line: CartProp) => boolean) {
    for (const item of this.data) {
      item.props = item.props.filter(stays)
      Object.assign(item, totalsOf(item.props), { selected: allSelected(item) })
    }
    this.data = this.data.filter(({ props }) => props.length)
    this._total()
  }

  _total() {
    Object.assign(this, totalsOf(this.data))
  }
}

const allSelected = ({ props }: CartItem) => (props.every(({ selected }) => selected) ? 1 : 0)
