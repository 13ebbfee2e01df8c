import { S2I, S2S } from '@/core/comDriver'
import type { Cart, CartChange, CartItem, CartProp } from '@/data'
import { getCartPrice } from '@/trade'
import { getPriceData, type ChosenWare } from '../../goods/skus'

/** A ware in the cart, together with its current record from the server. */
export interface ShownItem {
  item: CartItem
  ware: ChosenWare
}

/** The wares in the cart that still exist on the server. Deleted wares stay in the cart but are not shown. */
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
  // If a ware is no longer sold by SKU, the server may still list its old SKUs. A line without a SKU is valid then.
  const needsSku = ware.sku.length > 0 && (prop_value_id || ware.useprop)
  const isSkuMissing = needsSku && !sku
  const isBaseUnit = !S2I(unitno)
  const renamedLine = {
    ...line,
    unitname: unit?.unitname ?? (isBaseUnit ? S2S(ware.unitname) : line.unitname),
    prop_value_name: sku?.prop_value_name || line.prop_value_name,
  }
  if (!price || isSkuMissing) return { ...renamedLine, selected: 0 }
  const { clientprice, retailprice, pricetype, pricedetail } = price
  const priceTerms = { retailprice, pricetype, pricedetail }
  return {
    ...renamedLine,
    ...priceTerms,
    price: getCartPrice({ ...priceTerms, quantity, price: clientprice }),
  }
}

/**
 * Updates names and prices in the cart. Wares that no longer exist on the server are unticked. They are not shown, so
 * the user could not see why they count towards the total.
 */
export function updateCartLines(cart: Cart, wares: ChosenWare[]) {
  const before = JSON.stringify(cart.rawItems())
  const existingItems = new Set<CartItem>()
  for (const { item, ware } of shownItems(cart, wares)) {
    existingItems.add(item)
    item.props = item.props.map((line) => updatedLine(line, ware))
  }
  for (const item of cart.data) if (!existingItems.has(item)) cart.doSelect(item, false)
  if (JSON.stringify(cart.rawItems()) !== before) cart.updateData()
}

/** The argument for `cart.set` and `cart.add`. `quantity` is the new quantity for `set`, and 1 or -1 for `add`. */
export const toCartChange = (
  { id, minorder, handorder }: ChosenWare,
  line: CartProp,
  quantity: number,
): CartChange => ({
  ware: { id, minorder, handorder },
  prop: { ...line, quantity },
})
