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

/**
 * The unit price that the user sets by typing into a column. For example, typing an amount with tax sets the price with
 * tax. After a change of any other column, the row is calculated from `price`, the price before discount.
 */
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

/** Returns how many percent of the price before discount are left after the discount: 100 means no discount. */
function remainingPercent(fullAmount: number, discountedAmount: number) {
  const noDiscount = 100
  return fullAmount ? roundAmount((discountedAmount * 100) / fullAmount) : noDiscount
}

/** Returns the number of pieces in a row. Without a quantity, the unit prices are calculated for one piece. */
const quantityOrOne = ({ quantity }: GoodsRow) => quantity || 1

/**
 * Calculates all prices and amounts of a goods row again after one number was changed. For example, a typed amount
 * gives new unit prices. With `keepPrice`, the price before discount stays the same, and the discount changes instead.
 */
export function recalculatedFields(
  row: GoodsRow,
  changed: NumberField,
  keepPrice = false,
): Partial<GoodsRow> {
  // A new quantity changes the amounts, but not the price that was typed last. So the row is calculated as if the user
  // had just typed that price again.
  const isNewQuantity = changed === 'quantity'
  const lastPriceColumn = isNewQuantity ? row.lastPriceColumn : unitPrices[changed]
  const typedColumn = isNewQuantity ? (lastPriceColumn ?? 'quantity') : changed
  const typed = { ...readTypedPrice(row, typedColumn, lastPriceColumn), keepPrice }

  let figures: BasicFigures
  if (lastPriceColumn === 'taxprice') figures = figuresFromPriceWithTax(row, typed)
  else if (lastPriceColumn === 'discountprice') figures = figuresFromDiscountedPrice(row, typed)
  else figures = figuresFromUndiscountedPrice(row, typed)

  return {
    ...completeFigures(row, figures),
    // The typed value replaces the calculated one, which can differ by rounding.
    [typedColumn]: row[typedColumn],
    lastPriceColumn,
  }
}

/** What the user has typed: the price of one piece, or the amount of the whole row. The other one is calculated. */
interface TypedPrice {
  isAmountTyped: boolean
  amount: number
  unitPrice: number
  /** Whether to keep the price before discount and to change the discount instead. */
  keepPrice: boolean
}

function readTypedPrice(
  row: GoodsRow,
  typedColumn: NumberField,
  priceColumn: PriceColumn = 'price',
): Omit<TypedPrice, 'keepPrice'> {
  const isAmountTyped = typedColumn.endsWith('sumto')
  if (isAmountTyped) {
    const amount = row[typedColumn]
    return { isAmountTyped, amount, unitPrice: amount / quantityOrOne(row) }
  }
  const unitPrice = row[priceColumn]
  return { isAmountTyped, amount: roundAmount(unitPrice * quantityOrOne(row)), unitPrice }
}

/**
 * The numbers from which the tax and the other unit prices are calculated. `taxsumto` is only given if the user has
 * typed a price or amount with tax.
 */
interface BasicFigures {
  price: number
  discount: number
  sumto: number
  discountsumto: number
  taxsumto?: number
}

/** Adds the tax and the unit prices after discount and with tax. Without a quantity, all amounts are 0. */
function completeFigures(row: GoodsRow, figures: BasicFigures): Partial<GoodsRow> {
  const { price, discount, sumto, discountsumto } = figures
  const tax = applyPercent(discountsumto, row.taxrate)
  const taxsumto = figures.taxsumto ?? roundAmount(discountsumto + tax)
  const taxation = roundAmount(taxsumto - discountsumto)
  const amounts = { sumto, discountsumto, taxation, taxsumto }
  const noAmounts = { sumto: 0, discountsumto: 0, taxation: 0, taxsumto: 0 }
  return {
    price,
    discount,
    discountprice: roundAmount(discountsumto / quantityOrOne(row)),
    taxprice: roundAmount(taxsumto / quantityOrOne(row)),
    ...(row.quantity ? amounts : noAmounts),
  }
}

/** Calculates a row after its price or amount before discount and tax was typed. */
function figuresFromUndiscountedPrice(row: GoodsRow, typed: TypedPrice): BasicFigures {
  const { discount } = row
  const sumto = typed.amount
  // A typed price is not rounded. It can have more decimals than an amount.
  const price = typed.isAmountTyped ? roundAmount(typed.unitPrice) : row.price
  return { price, discount, sumto, discountsumto: applyPercent(sumto, discount) }
}

/** Calculates a row after its price or amount with tax was typed. */
function figuresFromPriceWithTax(row: GoodsRow, typed: TypedPrice): BasicFigures {
  const taxFactor = 1 + row.taxrate / 100
  const taxsumto = typed.amount
  const discountsumto = roundAmount(taxsumto / taxFactor)
  if (typed.keepPrice) {
    const sumto = roundAmount(row.price * quantityOrOne(row))
    const discount = remainingPercent(sumto, discountsumto)
    return { price: row.price, discount, sumto, discountsumto, taxsumto }
  }
  const discount = row.discount || 100
  const beforeDiscount = (value: number) => roundAmount((value * 100) / discount)
  const price = beforeDiscount(typed.unitPrice / taxFactor)
  return { price, discount, sumto: beforeDiscount(discountsumto), discountsumto, taxsumto }
}

/**
 * Calculates a row after its price or amount after discount was typed. If the price before discount is 10, typing 8
 * gives a discount, and typing 12 makes 12 the price before discount. With `keepPrice`, that price always stays 10.
 */
function figuresFromDiscountedPrice(row: GoodsRow, typed: TypedPrice): BasicFigures {
  const discountsumto = typed.amount
  const sumto = roundAmount(row.price * quantityOrOne(row))
  const isReduced = sumto !== 0 && discountsumto <= sumto
  if (typed.keepPrice || isReduced) {
    const discount = remainingPercent(sumto, discountsumto)
    return { price: row.price, discount, sumto, discountsumto }
  }
  const price = roundAmount(typed.unitPrice)
  return { price, discount: 100, sumto: discountsumto, discountsumto }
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

const priceColumns: PriceColumn[] = ['price', 'discountprice', 'taxprice']
const amountFields = ['sumto', 'discountsumto', 'taxation', 'taxsumto'] as const

/**
 * Finds out which unit price was typed last on a saved row, because the server does not store that. It is the first
 * price from which exactly the saved amounts can be calculated.
 */
export function findTypedPriceColumn(row: GoodsRow) {
  const givesSavedAmounts = (lastPriceColumn: PriceColumn) => {
    const calculated = recalculatedFields({ ...row, lastPriceColumn }, 'quantity')
    return amountFields.every((field) => calculated[field] === row[field])
  }
  return priceColumns.find(givesSavedAmounts)
}
