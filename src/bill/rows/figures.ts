import { F2F } from '@/core/comDriver'
import { DECIMAL_SUMTO } from '@/core/constants'
import type { GoodsRow, PriceColumn } from './row'

/** The columns of figures that can be typed. */
export type Figure =
  | 'quantity'
  | 'price'
  | 'sumto'
  | 'discount'
  | 'discountprice'
  | 'discountsumto'
  | 'taxrate'
  | 'taxprice'
  | 'taxsumto'

/** The unit price that a column sets. */
const unitPrices: Partial<Record<Figure, PriceColumn>> = {
  sumto: 'price',
  discountprice: 'discountprice',
  discountsumto: 'discountprice',
  taxprice: 'taxprice',
  taxsumto: 'taxprice',
}

/** 0.3 x 2.05 is 0.6149999999999999 to the machine, and 0.62 in a shop. */
const round = (value: number) => F2F(value.toPrecision(15), DECIMAL_SUMTO)
const percentOf = (value: number, rate: number) => round((value * rate) / 100)
const rateOf = (part: number, whole: number) => (whole ? round((part * 100) / whole) : 100)

/**
 * The figures of a goods row after one of them has changed, which stays as it is. The price before discount
 * follows what was typed, unless it is kept.
 */
export function changeFigures(
  row: GoodsRow,
  changed: Figure,
  keepPrice = false,
): Partial<GoodsRow> {
  // The unit price that was set last stands when the quantity changes.
  const setprice = changed === 'quantity' ? row.lastPriceColumn : unitPrices[changed]
  const typedColumn = changed === 'quantity' ? (setprice ?? changed) : changed
  // Unit prices are known before there is a quantity.
  const count = row.quantity || 1
  const amount = typedColumn.endsWith('sumto')
    ? row[typedColumn]
    : round(row[setprice ?? 'price'] * count)
  // A price that was typed does not depend on how the amount was rounded.
  const unitPrice = typedColumn === setprice ? row[setprice] : amount / count

  let { price, discount } = row
  let sumto = round(price * count)
  let discountsumto: number
  let taxsumto: number | undefined

  switch (setprice) {
    case 'taxprice':
      taxsumto = amount
      discountsumto = round(amount / (1 + row.taxrate / 100))
      if (keepPrice) discount = rateOf(discountsumto, sumto)
      else {
        discount ||= 100
        sumto = round((discountsumto * 100) / discount)
        price = round((unitPrice * 1e4) / (100 + row.taxrate) / discount)
      }
      break
    case 'discountprice':
      discountsumto = amount
      if (keepPrice || (sumto && amount <= sumto)) discount = rateOf(amount, sumto)
      else {
        discount = 100
        sumto = amount
        price = round(unitPrice)
      }
      break
    default:
      sumto = amount
      if (typedColumn === 'sumto') price = round(amount / count)
      discountsumto = percentOf(sumto, discount)
  }
  taxsumto ??= round(discountsumto + percentOf(discountsumto, row.taxrate))

  const taxation = round(taxsumto - discountsumto)
  const amounts = { sumto, discountsumto, taxation, taxsumto }
  return {
    price,
    discount,
    discountprice: round(discountsumto / count),
    taxprice: round(taxsumto / count),
    ...(row.quantity ? amounts : { sumto: 0, discountsumto: 0, taxation: 0, taxsumto: 0 }),
    [typedColumn]: row[typedColumn],
    lastPriceColumn: setprice,
  }
}

/** The figures that all others of a row follow from, beside its quantity. */
export const priceFieldsOf = ({
  price,
  discountprice,
  taxprice,
  discount,
  taxrate,
  pricetype,
  lastPriceColumn: setprice,
}: GoodsRow) => ({ price, discountprice, taxprice, discount, taxrate, pricetype, setprice })

const unitPriceOrder: PriceColumn[] = ['price', 'discountprice', 'taxprice']
const amounts = ['sumto', 'discountsumto', 'taxation', 'taxsumto'] as const

/** The unit price that was set last on a saved row: the first that gives all its amounts. */
export const findLastPriceColumn = (row: GoodsRow) =>
  unitPriceOrder.find((setprice) => {
    const figures = changeFigures({ ...row, lastPriceColumn: setprice }, 'quantity')
    return amounts.every((amount) => figures[amount] === row[amount])
  })
