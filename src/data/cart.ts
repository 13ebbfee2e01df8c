import { reactive, toRaw } from 'vue'
import { getCartPrice, getCartQuantity, type PricedLine } from '@/trade'
import { F2F, S2F, S2I, S2S, log } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'

/**
 * A line of the cart: one SKU of a ware, such as a size or colour. A ware without SKUs has one line with an empty
 * `prop_value_id`.
 */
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

/** A ware, or with `prop` one of its lines, e.g. one size; null stands for the whole cart. */
export type CartTarget = { ware: { id: number | string }; prop?: { prop_value_id?: string } } | null

/** A ware with the quantities that were ordered or sold. */
export interface OrderedWare {
  ware: { id: number | string }
  props: Pick<CartProp, 'prop_value_id' | 'unitno' | 'quantity'>[]
}

interface SelectableWare {
  ware: OrderedWare['ware']
  props: (OrderedWare['props'][0] & { selected: unknown })[]
}

/** Returns each ware with only its selected lines. Wares without selected lines stay, with an empty list. */
export const selectedGoods = (goods: SelectableWare[]): OrderedWare[] =>
  goods.map(({ ware, props }) => ({
    ware: { id: ware.id },
    props: props.filter(({ selected }) => selected).map(toOrderedLine),
  }))

const toOrderedLine = ({ prop_value_id, unitno, quantity }: OrderedWare['props'][0]) => ({
  prop_value_id,
  unitno: S2I(unitno),
  quantity,
})

type Totals = Pick<CartItem, 'quantity' | 'sumto' | 'retailsumto'>

const isSameId = (a: unknown, b: unknown) => String(a) === String(b)
const skuIdOf = (prop?: { prop_value_id?: string }) => S2S(prop?.prop_value_id)

/** Copies a reactive list without Vue's proxies, which would make work with a long cart slow. */
const withoutProxies = <Item>(list: Item[]): Item[] => toRaw(list).map(toRaw)

const totalsOf = (parts: Totals[]): Totals => {
  const sum = (name: keyof Totals) => parts.reduce((total, part) => total + part[name], 0)
  return { quantity: sum('quantity'), sumto: sum('sumto'), retailsumto: sum('retailsumto') }
}

const updateLineTotals = (line: CartProp) =>
  Object.assign(line, {
    sumto: line.quantity * S2F(line.price),
    retailsumto: line.quantity * S2F(line.retailprice),
  })

/** A new line for this SKU, with the quantity 0. */
const emptyLine = (prop: CartChange['prop']): CartProp => ({
  prop_value_id: skuIdOf(prop),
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
})

/**
 * Returns the changed line. With `isSet`, its quantity becomes `prop.quantity`. Otherwise, its quantity changes by one:
 * up if `prop.quantity` is positive, else down.
 */
function createChangedLine({ prop }: CartChange, oldQuantity: number, isSet: boolean): CartProp {
  const line = emptyLine(prop)
  const givenQuantity = S2F(prop.quantity)
  line.quantity = getCartQuantity(oldQuantity, line.unitrate, isSet, givenQuantity)
  line.price = getCartPrice(line)
  return updateLineTotals(line)
}

/**
 * A shopping cart: goods with their lines and totals. The function `store` is called after each change. Without it, the
 * cart exists in memory only.
 */
export class Cart {
  data: CartItem[] = []
  quantity = 0
  sumto = 0
  retailsumto = 0
  _store?: () => void
  _onChange = new Map<string, (items?: unknown) => void>()

  constructor(store?: () => void) {
    // `new Cart()` returns the reactive object. Otherwise, Vue would not notice changes made by the methods below.
    const self = reactive(this) as this
    self._store = store
    return self
  }

  /** Replaces all goods with stored ones. Invalid entries are skipped. If this fails, the cart is emptied. */
  reset(data: unknown) {
    const items = (Array.isArray(data) ? data : []) as Partial<CartItem>[]
    const isCartItem = (item: Partial<CartItem>): item is CartItem =>
      !!item.ware && Array.isArray(item.props)
    try {
      this.data = items.filter(isCartItem)
      this.doUpdateData()
      this.doOnChange()
    } catch {
      log('加载购物车失败！')
      this.clear()
    }
  }

  /**
   * A shallow copy of the goods without Vue's reactive proxies, which would make storing a long cart slow. Do not turn
   * this into a getter: Vue would wrap its result in proxies again.
   */
  rawItems(): CartItem[] {
    const items = withoutProxies(this.data)
    return items.map((item) => ({ ...item, props: withoutProxies(item.props) }))
  }

  /**
   * Makes a change, then stores the cart and notifies the listeners. They receive `items`, the changed goods. Without
   * `items`, anything may have changed.
   */
  change(edit: () => void, items?: unknown) {
    edit()
    this._store?.()
    this.doOnChange(items)
  }

  /** Raises or lowers the quantities of lines by one unit. Only the sign of the given quantities counts. */
  add(changes: CartChange[]) {
    this.change(() => this.doChange(changes, false), changes)
  }

  /** Sets the quantities of lines to those in `changes`. */
  set(changes: CartChange[]) {
    this.change(() => this.doChange(changes, true), changes)
  }

  clear() {
    this.change(() => this.doClear())
  }

  select(target: CartTarget, selected: boolean) {
    this.change(() => this.doSelect(target, selected), target)
  }

  /**
   * Call after changing fields of a line. Updates the totals, removes lines without a quantity, and stores the cart.
   */
  updateData() {
    this.change(() => this.doUpdateData())
  }

  doDelSelected() {
    this.change(() => this._keepLines((line) => !line.selected))
  }

  /** Removes the quantities that were ordered or sold. What the user has added since then stays in the cart. */
  removeGoods(ordered: OrderedWare[]) {
    this.change(() => {
      for (const { ware, props } of ordered)
        for (const orderedLine of props) this._reduceLine(ware.id, orderedLine)
      this.doUpdateData()
    })
  }

  _reduceLine(id: number | string, ordered: OrderedWare['props'][0]) {
    const line = this.findLine(id, ordered.prop_value_id)
    if (!line) return
    // If the user has changed the unit since the order, the quantities cannot be compared, and the line stays.
    const hasSameUnit = S2I(line.unitno) === S2I(ordered.unitno)
    if (!hasSameUnit) return
    line.quantity = F2F(line.quantity - ordered.quantity, DECIMAL_QUANTITY)
    line.price = getCartPrice(line)
  }

  getData() {
    return this.data
  }

  /** The quantity of a SKU in the cart. Without `prop_value_id`: of the whole ware. Without `id`: of all goods. */
  getQuantity(id?: number | string, prop_value_id?: string): number {
    if (id === undefined) return this.quantity
    const items = this.data.filter(({ ware }) => isSameId(ware.id, id))
    if (prop_value_id === undefined) return totalsOf(items).quantity
    const lines = items.flatMap(({ props }) => props)
    const skuLines = lines.filter((line) => skuIdOf(line) === prop_value_id)
    return totalsOf(skuLines).quantity
  }

  findLine(id: number | string, prop_value_id?: string) {
    const item = this.data.find(({ ware }) => isSameId(ware.id, id))
    return item?.props.find((line) => skuIdOf(line) === S2S(prop_value_id))
  }

  /** The number of lines. A ware has one line for each SKU, e.g. for each size. */
  propCount() {
    return this.data.reduce((count, { props }) => count + props.length, 0)
  }

  selected() {
    return this.data.some(({ props }) => props.some(({ selected }) => selected))
  }

  addOnChange(id: string, listener: (items?: unknown) => void) {
    this._onChange.set(id, listener)
  }

  delOnChange(id: string) {
    this._onChange.delete(id)
  }

  /**
   * Adds or changes lines. With `isSet`, they get the quantities of `changes`. Otherwise, their quantities change by
   * one: up if the quantity in `changes` is positive, else down. Unit and price are always taken from `changes`.
   */
  doChange(changes: CartChange[], isSet: boolean) {
    const changedItems = changes.map((change) => this._changeLine(change, isSet))
    this._keepLines((line) => line.quantity > 0, changedItems)
  }

  /** Adds or replaces one line of a ware. Returns the cart item of this ware. */
  _changeLine(change: CartChange, isSet: boolean): CartItem {
    const item = this._findOrAddItem(change.ware)
    const lines = item.props
    const index = lines.findIndex((line) => skuIdOf(line) === skuIdOf(change.prop))
    const oldQuantity = lines[index]?.quantity ?? 0
    const newLine = createChangedLine(change, oldQuantity, isSet)
    const isNewSku = index < 0
    if (isNewSku) lines.push(newLine)
    else lines.splice(index, 1, newLine)
    return item
  }

  _findOrAddItem(ware: CartWare): CartItem {
    const item = this.data.find((entry) => isSameId(entry.ware.id, ware.id))
    if (item) return item
    this.data.push({ ware, props: [], selected: 1, quantity: 0, sumto: 0, retailsumto: 0 })
    // Vue only notices changes to the item in the array, not to the object that was pushed.
    return this.data.at(-1)!
  }

  doSelect(target: CartTarget, selected: boolean) {
    for (const item of this.data) {
      const isTargetWare = !target || isSameId(item.ware.id, target.ware.id)
      for (const line of item.props) {
        const isTargetLine = !target?.prop || skuIdOf(target.prop) === skuIdOf(line)
        if (isTargetWare && isTargetLine) line.selected = selected ? 1 : 0
      }
      item.selected = selectedFlagOf(item)
    }
  }

  doUpdateData() {
    this.data.flatMap(({ props }) => props).forEach(updateLineTotals)
    this._keepLines((line) => line.quantity > 0)
  }

  doClear() {
    this.data = []
    this._updateTotals()
  }

  doOnChange(items?: unknown) {
    for (const listener of [...this._onChange.values()]) {
      try {
        listener(items)
      } catch {
        // A failing listener must not undo the change or keep the others from being notified.
      }
    }
  }

  /** Removes the lines that `isKept` rejects, then wares without lines. Updates the totals. */
  _keepLines(isKept: (line: CartProp) => boolean, wares = this.data) {
    for (const item of wares) {
      if (!item.props.every(isKept)) item.props = item.props.filter(isKept)
      Object.assign(item, totalsOf(item.props), { selected: selectedFlagOf(item) })
    }
    // Keeps the same array if no ware is removed. A new array would make Vue compute lists of the wares again.
    if (wares.some(({ props }) => !props.length))
      this.data = this.data.filter(({ props }) => props.length)
    this._updateTotals()
  }

  _updateTotals() {
    Object.assign(this, totalsOf(withoutProxies(this.data)))
  }
}

const selectedFlagOf = ({ props }: CartItem) => (props.every(({ selected }) => selected) ? 1 : 0)
