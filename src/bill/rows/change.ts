import { PRICE_TYPE_CARD, PRICE_TYPE_INPUT, PRICE_TYPE_STEP } from '@/core/constants'
import { changeFigures, type Figure } from './figures'
import { findPrice, type PriceContext } from './price'
import { isGift, type GoodsRow } from './row'

/** What was changed on a row: a number, or the goods, unit or SKU on which its price depends. */
export type ChangedField = Figure | 'ware' | 'wareunit' | 'waresku'

const isFigure = (changed: ChangedField): changed is Figure => !changed.startsWith('ware')

/** Returns the fields of a row that follow from a change. Without `prices`, the row keeps its price. */
export function changeGridWareCore(
  row: GoodsRow,
  changed: ChangedField,
  prices?: PriceContext,
): Partial<GoodsRow> {
  const priceFields = prices ? priceAfterChange(row, changed, prices) : {}
  const figure = isFigure(changed) ? changed : 'quantity'
  return { ...priceFields, ...changeFigures({ ...row, ...priceFields }, figure, !prices) }
}

function priceAfterChange(
  row: GoodsRow,
  changed: ChangedField,
  prices: PriceContext,
): Partial<GoodsRow> {
  if (!isFigure(changed)) {
    if (isGift(row)) return {}
    const { discount = row.discount, ...found } = findPrice(row, prices)
    return { ...found, discount, lastPriceColumn: undefined }
  }
  if (changed === 'discount' || changed === 'taxrate') return {}
  if (changed !== 'quantity') return { pricetype: PRICE_TYPE_INPUT }

  if (row.pricetype !== PRICE_TYPE_STEP) return {}
  const { price, pricetype } = findPrice(row, prices)
  return pricetype === PRICE_TYPE_STEP ? { price } : {}
}

/**
 * Returns the changed price and discount of a row for another customer. Typed values stay, and so does a price if no
 * new one is found. A card's discount does not apply to every price, so it is replaced by the new one or by
 * `usualDiscount`.
 */
export function priceForCustomer(
  row: GoodsRow,
  prices: PriceContext,
  usualDiscount: number,
): Partial<GoodsRow> {
  if (!row.pricetype || isGift(row)) return {}
  const { price, pricetype, discount: newDiscount = usualDiscount } = findPrice(row, prices)
  if (!pricetype) return {}

  const cardPrice = findPrice(row, { ...prices, track: String(PRICE_TYPE_CARD) })
  const isTypedDiscount = row.discount !== usualDiscount && row.discount !== cardPrice.discount
  const discount = isTypedDiscount ? row.discount : newDiscount
  if (price === row.price && discount === row.discount) return { pricetype }

  const newTerms: Partial<GoodsRow> = { price, pricetype, discount, lastPriceColumn: undefined }
  return { ...newTerms, ...changeFigures({ ...row, ...newTerms }, 'quantity') }
}
