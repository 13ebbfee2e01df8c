import { S2I, S2S } from '@/core/comDriver'
import type { Cart, CartChange, CartItem, CartProp } from '@/data'
import { getCartPrice } from '@/trade'
import { getPriceData, type ChosenWare } from '../../goods/skus'

/** A ware in the cart, together with its current record from the server. */
export interface ShownItem {
  item: CartItem
  ware: ChosenWare
}

/** The wares of the cart that the server still knows. The others stay in the cart but are not shown. */
export function shownItems(cart: Cart, wares: ChosenWare[]): ShownItem[] {
  const waresById = new Map(wares.map((ware) => [String(ware.id), ware]))
  return cart.data.flatMap((item) => {
    const ware = waresById.get(String(item.ware.id))
    return ware ? [{ item, ware }] : []
  })
}

/** A cart line with current names and price. It is unticked if its SKU or price no longer exists. */
export function updatedLine(line: CartProp, ware: ChosenWare): CartProp {
  const { unitno, prop_value_id, quantity } = line
  const unit = ware.unit.find((entry) => S2I(entry.unitno) === S2I(unitno))
  const price = getPriceData(ware, prop_value_id, unitno)
  const sku = ware.sku.find((entry) => entry.prop_value_id === prop_value_id)
  // The server may still list SKUs of a ware that is no longer sold by SKU.
  const needsSku = ware.sku.length > 0 && (prop_value_id || ware.useprop)
  const isBaseUnit = !S2I(unitno)
  const updated = {
    ...line,
    unitname: unit?.unitname ?? (isBaseUnit ? S2S(ware.unitname) : line.unitname),
    prop_value_name: sku?.prop_value_name || line.prop_value_name,
  }
  if (!price || (needsSku && !sku)) return { ...updated, selected: 0 }
  const { clientprice, retailprice, pricetype, pricedetail } = price
  const priceTerms = { retailprice, pricetype, pricedetail }
  return {
    ...updated,
    ...priceTerms,
    price: getCartPrice({ ...priceTerms, quantity, price: clientprice }),
  }
}

/**
 * Updates names and prices in the cart. Wares that the server no longer knows are unticked: they are not shown, so
 * nobody could see why they count towards the total.
 */
export function updateCartLines(cart: Cart, wares: ChosenWare[]) {
  const before = JSON.stringify(cart.rawItems())
  const items = shownItems(cart, wares)
  for (const { item, ware } of items) item.props = item.props.map((line) => updatedLine(line, ware))
  const knownItems = new Set(items.map(({ item }) => item))
  for (const item of cart.data) if (!knownItems.has(item)) cart.doSelect(item, false)
  if (JSON.stringify(cart.rawItems()) !== before) cart.updateData()
}

/** A change of a line for `cart.set` (new quantity) or `cart.add` (one step up or down). */
export const toCartChange = (
  { id, minorder, handorder }: ChosenWare,
  line: CartProp,
  quantity: number,
): CartChange => ({
  ware: { id, minorder, handorder },
  prop: { ...line, quantity },
})
