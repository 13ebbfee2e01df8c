import { PRICE_TYPE_CARD, PRICE_TYPE_INPUT, PRICE_TYPE_STEP } from '@/core/constants'
import { changeFigures, type Figure } from './figures'
import { findPrice, type PriceContext } from './price'
import { isGift, type GoodsRow } from './row'

/** What has changed on a row: a figure, or the goods, unit or SKU that its price depends on. */
export type Change = Figure | 'ware' | 'wareunit' | 'waresku'

const isFigure = (changed: Change): changed is Figure => !changed.startsWith('ware')

/** What becomes of the fields of a row after a change. Without `prices` it keeps the price it has. */
export function changeGridWareCore(
  row: GoodsRow,
  changed: Change,
  prices?: PriceContext,
): Partial<GoodsRow> {
  const priced = prices ? changePrice(row, changed, prices) : {}
  const figure = isFigure(changed) ? changed : 'quantity'
  return { ...priced, ...changeFigures({ ...row, ...priced }, figure, !prices) }
}

function changePrice(row: GoodsRow, changed: Change, prices: PriceContext): Partial<GoodsRow> {
  if (!isFigure(changed)) {
    if (isGift(row)) return {}
    const { discount = row.discount, ...found } = findPrice(row, prices)
    return { ...found, discount, setprice: undefined }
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
export function changeCustomer(
  row: GoodsRow,
  prices: PriceContext,
  usual: number,
): Partial<GoodsRow> {
  if (!row.pricetype || isGift(row)) return {}
  const { price, pricetype, discount: given = usual } = findPrice(row, prices)
  if (!pricetype) return {}
  const ofCard = findPrice(row, { ...prices, track: String(PRICE_TYPE_CARD) }).discount
  const discount = [usual, ofCard].includes(row.discount) ? given : row.discount
  if (price === row.price && discount === row.discount) return { pricetype }
  const terms = { price, pricetype, discount, setprice: undefined }
  return { ...terms, ...changeFigures({ ...row, ...terms }, 'quantity') }
}
