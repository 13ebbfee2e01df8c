import { F2F } from '@/core/comDriver'
import { DECIMAL_SUMTO } from '@/core/constants'
import type { GoodsRow, PriceColumn } from './row'

/** The number columns that can be edited. */
export type NumberField =
  | 'quantity'
  | 'price'
  | 'sumto'
  | 'discount'
  | 'discountprice'
  | 'discountsumto'
  | 'taxrate'
  | 'taxprice'
  | 'taxsumto'

/** The unit price that follows from each column. For example, an amount with tax determines the price with tax. */
const unitPrices: Partial<Record<NumberField, PriceColumn>> = {
  sumto: 'price',
  discountprice: 'discountprice',
  discountsumto: 'discountprice',
  taxprice: 'taxprice',
  taxsumto: 'taxprice',
}

/** 0.3 * 2.05 is 0.6149999999999999 in floating point, but has to be rounded to 0.62. */
const roundAmount = (value: number) => F2F(value.toPrecision(15), DECIMAL_SUMTO)
const applyPercent = (value: number, rate: number) => roundAmount((value * rate) / 100)
const percentageOf = (part: number, whole: number) =>
  whole ? roundAmount((part * 100) / whole) : 100

/**
 * Returns all numbers of a goods row after one of them was changed. If the new numbers do not fit the price before
 * discount, that price is adjusted. With `keepPrice` it stays, and the discount is adjusted instead.
 */
export function recalculatedFields(
  row: GoodsRow,
  changed: NumberField,
  keepPrice = false,
): Partial<GoodsRow> {
  // A new quantity changes the amounts, but not the price that was typed last. So the row is calculated as if the user
  // had just typed that price again.
  const lastPriceColumn = changed === 'quantity' ? row.lastPriceColumn : unitPrices[changed]
  const typedColumn = changed === 'quantity' ? (lastPriceColumn ?? changed) : changed
  const typed = { ...typedPriceOf(row, typedColumn, lastPriceColumn), keepPrice }

  let figures: BasicFigures
  if (lastPriceColumn === 'taxprice') figures = figuresFromPriceWithTax(row, typed)
  else if (lastPriceColumn === 'discountprice') figures = figuresFromDiscountedPrice(row, typed)
  else figures = figuresFromFullPrice(row, typed, typedColumn === 'sumto')

  return {
    ...completeFigures(row, figures, typed.count),
    // The typed value replaces the calculated one, which can differ by rounding.
    [typedColumn]: row[typedColumn],
    lastPriceColumn,
  }
}

/** Returns the price that was typed last, both for the whole row and for one piece. */
function typedPriceOf(row: GoodsRow, typedColumn: NumberField, lastPriceColumn?: PriceColumn) {
  // Without a quantity, the unit prices are calculated for one piece.
  const count = row.quantity || 1
  const amount = typedColumn.endsWith('sumto')
    ? row[typedColumn]
    : roundAmount(row[lastPriceColumn ?? 'price'] * count)
  // A typed unit price is used as it is. Calculating it from the rounded amount could change it.
  const unitPrice = typedColumn === lastPriceColumn ? row[lastPriceColumn] : amount / count
  return { amount, unitPrice, count }
}

/** Adds the tax, and the unit prices after discount and with tax. */
function completeFigures(row: GoodsRow, figures: BasicFigures, count: number): Partial<GoodsRow> {
  const { price, discount, sumto, discountsumto } = figures
  const tax = applyPercent(discountsumto, row.taxrate)
  const taxsumto = figures.taxsumto ?? roundAmount(discountsumto + tax)
  const taxation = roundAmount(taxsumto - discountsumto)
  const amounts = { sumto, discountsumto, taxation, taxsumto }
  const noAmounts = { sumto: 0, discountsumto: 0, taxation: 0, taxsumto: 0 }
  return {
    price,
    discount,
    discountprice: roundAmount(discountsumto / count),
    taxprice: roundAmount(taxsumto / count),
    ...(row.quantity ? amounts : noAmounts),
  }
}

/** The figures from which the others follow. `taxsumto` is only given if it was typed. */
interface BasicFigures {
  price: number
  discount: number
  sumto: number
  discountsumto: number
  taxsumto?: number
}

/** The price that was typed last: `amount` for the whole row, `unitPrice` for one of its `count` pieces. */
interface TypedPrice {
  amount: number
  unitPrice: number
  count: number
  keepPrice: boolean
}

/** Calculates the figures from the price or amount before discount and tax. */
function figuresFromFullPrice(
  row: GoodsRow,
  typed: TypedPrice,
  isAmountTyped: boolean,
): BasicFigures {
  const { discount } = row
  const price = isAmountTyped ? roundAmount(typed.unitPrice) : row.price
  const discountsumto = applyPercent(typed.amount, discount)
  return { price, discount, sumto: typed.amount, discountsumto }
}

/** Calculates the figures from the price or amount with tax. */
function figuresFromPriceWithTax(row: GoodsRow, typed: TypedPrice): BasicFigures {
  const { price, taxrate } = row
  const taxsumto = typed.amount
  const discountsumto = roundAmount(taxsumto / (1 + taxrate / 100))
  if (typed.keepPrice) {
    const sumto = roundAmount(price * typed.count)
    return { price, discount: percentageOf(discountsumto, sumto), sumto, discountsumto, taxsumto }
  }
  const discount = row.discount || 100
  return {
    // The tax rate and the discount are percentages, hence 100 * 100.
    price: roundAmount((typed.unitPrice * 1e4) / (100 + taxrate) / discount),
    discount,
    sumto: roundAmount((discountsumto * 100) / discount),
    discountsumto,
    taxsumto,
  }
}

/**
 * Calculates the figures from the price or amount after discount. If it is higher than the price before discount, that
 * price is raised and the discount removed. With `keepPrice`, the discount changes instead.
 */
function figuresFromDiscountedPrice({ price }: GoodsRow, typed: TypedPrice): BasicFigures {
  const discountsumto = typed.amount
  const sumto = roundAmount(price * typed.count)
  const isReduced = sumto !== 0 && discountsumto <= sumto
  if (typed.keepPrice || isReduced)
    return { price, discount: percentageOf(discountsumto, sumto), sumto, discountsumto }
  return { price: roundAmount(typed.unitPrice), discount: 100, sumto: discountsumto, discountsumto }
}

/** The fields that, together with the quantity, determine all amounts of a row. */
export const priceFieldsOf = ({
  price,
  discountprice,
  taxprice,
  discount,
  taxrate,
  pricetype,
  lastPriceColumn,
}: GoodsRow): Partial<GoodsRow> => ({
  price,
  discountprice,
  taxprice,
  discount,
  taxrate,
  pricetype,
  lastPriceColumn,
})

const unitPriceOrder: PriceColumn[] = ['price', 'discountprice', 'taxprice']
const amounts = ['sumto', 'discountsumto', 'taxation', 'taxsumto'] as const

/** Finds the unit price that was set last on a saved row. It is the first one from which all saved amounts follow. */
export const findLastTypedPrice = (row: GoodsRow) =>
  unitPriceOrder.find((lastPriceColumn) => {
    const figures = recalculatedFields({ ...row, lastPriceColumn }, 'quantity')
    return amounts.every((amount) => figures[amount] === row[amount])
  })
