import { PRICE_TYPE_CARD, PRICE_TYPE_INPUT, PRICE_TYPE_STEP } from '@/core/constants'
import { recalculatedFields, type NumberField } from './figures'
import { findPrice, type PriceContext } from './price'
import { isGift, type GoodsRow } from './row'

const goodsFields = ['ware', 'wareunit', 'waresku'] as const
type GoodsField = (typeof goodsFields)[number]

/** What was changed on a row: a number, or the goods, unit or SKU, which determine the price. */
export type ChangedField = NumberField | GoodsField

const isGoodsField = (changed: ChangedField): changed is GoodsField =>
  goodsFields.some((field) => field === changed)

/**
 * Returns the new prices and amounts of a row after the field `changed` was edited. Without `prices`, the row keeps its
 * price.
 */
export function changeGridWareCore(
  row: GoodsRow,
  changed: ChangedField,
  prices?: PriceContext,
): Partial<GoodsRow> {
  const priceFields = prices ? priceFieldsAfterChange(row, changed, prices) : {}
  // After a change of goods, unit or SKU, the amounts are calculated as if the quantity had changed.
  const changedNumber = isGoodsField(changed) ? 'quantity' : changed
  const rowWithNewPrice = { ...row, ...priceFields }
  return { ...priceFields, ...recalculatedFields(rowWithNewPrice, changedNumber, !prices) }
}

function priceFieldsAfterChange(
  row: GoodsRow,
  changed: ChangedField,
  prices: PriceContext,
): Partial<GoodsRow> {
  if (isGoodsField(changed)) return priceFieldsOfNewGoods(row, prices)
  switch (changed) {
    case 'quantity':
      return priceFieldsForNewQuantity(row, prices)
    case 'discount':
    case 'taxrate':
      return {}
    default:
      // The user has typed this price or amount. `PRICE_TYPE_INPUT` protects the price from a change of customer.
      return { pricetype: PRICE_TYPE_INPUT }
  }
}

/** Looks up the price after the goods, unit or SKU of a row was changed. A gift keeps its price. */
function priceFieldsOfNewGoods(row: GoodsRow, prices: PriceContext): Partial<GoodsRow> {
  if (isGift(row)) return {}
  const { price, pricetype, discount } = findPrice(row, prices)
  return { price, pricetype, discount: discount ?? row.discount, lastPriceColumn: undefined }
}

/** Looks up the price for a new quantity. A price that does not depend on the quantity stays the same. */
function priceFieldsForNewQuantity(row: GoodsRow, prices: PriceContext): Partial<GoodsRow> {
  const dependsOnQuantity = row.pricetype === PRICE_TYPE_STEP
  if (!dependsOnQuantity) return {}
  const { price, pricetype } = findPrice(row, prices)
  const hasPriceForQuantity = pricetype === PRICE_TYPE_STEP
  return hasPriceForQuantity ? { price } : {}
}

/**
 * Returns the fields of a row that change when the bill gets another customer: price, discount and amounts. Typed
 * prices and discounts stay. So does the price 0 of goods for which no price was found.
 */
export function priceFieldsForCustomer(
  row: GoodsRow,
  prices: PriceContext,
  defaultDiscount: number,
): Partial<GoodsRow> {
  const isTypedOrMissingPrice = !row.pricetype
  if (isTypedOrMissingPrice || isGift(row)) return {}
  const { price, pricetype, discount: newDiscount = defaultDiscount } = findPrice(row, prices)
  const hasNewPrice = !!pricetype
  if (!hasNewPrice) return {}

  // If the discount is neither the bill's nor the member card's, the user may have typed it.
  const cardPrice = findPrice(row, { ...prices, track: String(PRICE_TYPE_CARD) })
  const isTypedDiscount = row.discount !== defaultDiscount && row.discount !== cardPrice.discount
  const discount = isTypedDiscount ? row.discount : newDiscount
  if (price === row.price && discount === row.discount) return { pricetype }

  const newTerms: Partial<GoodsRow> = { price, pricetype, discount, lastPriceColumn: undefined }
  return { ...newTerms, ...recalculatedFields({ ...row, ...newTerms }, 'quantity') }
}
