import { S2I, S2S } from '@/core/comDriver'
import type { Cart, CartChange, CartItem, CartProp } from '@/data'
import { getCartPrice } from '@/trade'
import { getPriceData, type ChosenWare } from '../../goods/skus'

/** A ware in the cart, together with its current record from the server. */
export interface ShownItem {
  item: CartItem
  ware: ChosenWare
}

/**
 * The wares in the cart that the server has returned. Others, e.g. those no longer for sale, stay in the cart but are
 * not shown.
 */
export function shownItems(cart: Cart, wares: ChosenWare[]): ShownItem[] {
  const waresById = new Map(wares.map((ware) => [String(ware.id), ware]))
  return cart.data.flatMap((item) => {
    const ware = waresById.get(String(item.ware.id))
    return ware ? [{ item, ware }] : []
  })
}

const findSku = (ware: ChosenWare, id: CartProp['prop_value_id']) =>
  ware.sku.find(({ prop_value_id }) => prop_value_id === id)

/** The current name of the line's unit. If the ware no longer has this unit, the name in the cart stays. */
function currentUnitName({ unitno, unitname: nameInCart }: CartProp, ware: ChosenWare) {
  const unit = ware.unit.find((entry) => S2I(entry.unitno) === S2I(unitno))
  const isBaseUnit = !S2I(unitno)
  return unit?.unitname ?? (isBaseUnit ? S2S(ware.unitname) : nameInCart)
}

function isSkuMissing(ware: ChosenWare, { prop_value_id }: CartProp) {
  // A ware that is no longer sold by SKU can still have old SKUs, but its new cart lines need none.
  const needsSku = ware.sku.length > 0 && (!!prop_value_id || !!ware.useprop)
  return needsSku && !findSku(ware, prop_value_id)
}

/** A cart line with the current names and price of its ware. Unticks the line if its SKU or price no longer exists. */
export function withCurrentWareData(line: CartProp, ware: ChosenWare): CartProp {
  const { unitno, prop_value_id, quantity } = line
  const price = getPriceData(ware, prop_value_id, unitno)
  const lineWithCurrentNames = {
    ...line,
    unitname: currentUnitName(line, ware),
    prop_value_name: findSku(ware, prop_value_id)?.prop_value_name || line.prop_value_name,
  }
  const canBeOrdered = price && !isSkuMissing(ware, line)
  if (!canBeOrdered) return { ...lineWithCurrentNames, selected: 0 }
  const { clientprice, retailprice, pricetype, pricedetail } = price
  const priceTerms = { retailprice, pricetype, pricedetail }
  return {
    ...lineWithCurrentNames,
    ...priceTerms,
    price: getCartPrice({ ...priceTerms, quantity, price: clientprice }),
  }
}

/**
 * Updates names and prices in the cart. Unticks wares that the server has not returned: the page does not show them, so
 * they must not count towards the total.
 */
export function updateCartLines(cart: Cart, wares: ChosenWare[]) {
  const before = JSON.stringify(cart.rawItems())
  const shown = shownItems(cart, wares)
  for (const { item, ware } of shown)
    item.props = item.props.map((line) => withCurrentWareData(line, ware))
  const existingItems = new Set(shown.map(({ item }) => item))
  const vanishedItems = cart.data.filter((item) => !existingItems.has(item))
  for (const item of vanishedItems) cart.doSelect(item, false)
  const hasChanged = JSON.stringify(cart.rawItems()) !== before
  if (hasChanged) cart.updateData()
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
