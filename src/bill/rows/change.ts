import { PRICE_TYPE_CARD, PRICE_TYPE_INPUT, PRICE_TYPE_STEP } from '@/core/constants'
import { changeFigures, type Figure } from './figures'
import { findPrice, type PriceContext } from './price'
import { isGift, type GoodsRow } from './row'

/** What has changed on a row: a figure, or the goods, unit or SKU that its price depends on. */
export type ChangedField = Figure | 'ware' | 'wareunit' | 'waresku'

const isFigure = (changed: ChangedField): changed is Figure => !changed.startsWith('ware')

/** What becomes of the fields of a row after a change. Without `prices` it keeps the price it has. */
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
 * What becomes of a row when somebody else buys: a price that was found is looked up anew, and the discount of a
 * card comes and goes with it; without one it is the `usual` one. What was typed stays, and so does a price in
 * whose place there is none.
 */
export function priceForCustomer(
  row: GoodsRow,
  prices: PriceContext,
  usualDiscount: number,
): Partial<GoodsRow> {
  if (!row.pricetype || isGift(row)) return {}
  const { price, pricetype, discount: foundDiscount = usualDiscount } = findPrice(row, prices)
  if (!pricetype) return {}
  const cardDiscount = findPrice(row, { ...prices, track: String(PRICE_TYPE_CARD) }).discount
  const discount = [usualDiscount, cardDiscount].includes(row.discount)
    ? foundDiscount
    : row.discount
  if (price === row.price && discount === row.discount) return { pricetype }
  const terms = { price, pricetype, discount, setprice: undefined }
  return { ...terms, ...changeFigures({ ...row, ...terms }, 'quantity') }
}
