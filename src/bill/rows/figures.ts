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

/** The unit price that an amount was typed for. */
const unitPrices: Partial<Record<Figure, PriceColumn>> = {
  sumto: 'price',
  discountsumto: 'discountprice',
  taxsumto: 'taxprice',
  discountprice: 'discountprice',
  taxprice: 'taxprice',
}

const round = (value: number) => F2F(value, DECIMAL_SUMTO)

/**
 * The figures of a goods row after one of them has changed, which stays as it is. The price before discount
 * follows what was typed, unless it is kept.
 */
export function changeFigures(
  row: GoodsRow,
  changed: Figure,
  keepPrice = false,
): Partial<GoodsRow> {
  const setprice = changed === 'quantity' ? row.setprice : unitPrices[changed]
  const driver = changed === 'quantity' ? (setprice ?? 'quantity') : changed
  // Unit prices are known before there is a quantity.
  const count = row.quantity || 1
  const tax = 1 + row.taxrate / 100

  let { price, discount } = row
  let sumto: number
  let discountsumto: number

  switch (driver) {
    case 'taxprice':
    case 'taxsumto':
      discount ||= 100
      discountsumto = round(
        (driver === 'taxprice' ? round(row.taxprice * count) : row.taxsumto) / tax,
      )
      sumto = round((discountsumto * 100) / discount)
      price = round(sumto / count)
      break
    case 'discountprice':
    case 'discountsumto':
      discountsumto =
        driver === 'discountprice' ? round(row.discountprice * count) : row.discountsumto
      sumto = round(price * count)
      if (keepPrice) discount = sumto ? round((discountsumto * 100) / sumto) : 100
      else if (sumto && discountsumto <= sumto) discount = round((discountsumto * 100) / sumto)
      else {
        sumto = discountsumto
        price = round(sumto / count)
        discount = 100
      }
      break
    default:
      if (driver === 'sumto') price = round(row.sumto / count)
      sumto = driver === 'sumto' ? row.sumto : round(price * count)
      discountsumto = round((sumto * discount) / 100)
  }

  const taxsumto =
    driver === 'taxsumto'
      ? row.taxsumto
      : driver === 'taxprice'
        ? round(row.taxprice * count)
        : round(discountsumto * tax)
  const amounts = { sumto, discountsumto, taxation: round(taxsumto - discountsumto), taxsumto }
  const figures = {
    price,
    discount,
    discountprice: round(discountsumto / count),
    taxprice: round(taxsumto / count),
    ...(row.quantity ? amounts : { sumto: 0, discountsumto: 0, taxation: 0, taxsumto: 0 }),
    setprice,
  }
  const typed = changed === 'quantity' ? setprice : changed
  return { ...figures, ...(typed && { [typed]: row[typed] }) }
}
