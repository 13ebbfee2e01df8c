import { F2F } from '@/core/comDriver'
import { DECIMAL_SUMTO } from '@/core/constants'
import type { GoodsRow, PriceColumn } from './row'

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
 * For each column, the unit price that the user sets by typing there. For example, a typed amount with tax sets the
 * price with tax. The default is `price`, the price before discount.
 */
const unitPriceSetBy: Partial<Record<NumberField, PriceColumn>> = {
  sumto: 'price',
  discountprice: 'discountprice',
  discountsumto: 'discountprice',
  taxprice: 'taxprice',
  taxsumto: 'taxprice',
}

/** JavaScript calculates 0.3 * 2.05 as 0.6149999999999999. Only the first 15 digits of a result are reliable. */
const RELIABLE_DIGITS = 15
const roundAmount = (value: number) => F2F(value.toPrecision(RELIABLE_DIGITS), DECIMAL_SUMTO)
const applyPercent = (value: number, rate: number) => roundAmount((value * rate) / 100)

/** A discount is stored as the percentage that the customer pays. */
const NO_DISCOUNT = 100
const discountBetween = (fullAmount: number, discountedAmount: number) =>
  fullAmount ? roundAmount((discountedAmount * 100) / fullAmount) : NO_DISCOUNT

/** A row without a quantity is calculated as if the quantity were 1. This avoids a division by 0. */
const quantityOrOne = ({ quantity }: GoodsRow) => quantity || 1

const amountBeforeDiscount = (row: GoodsRow) => roundAmount(row.price * quantityOrOne(row))

/**
 * Calculates all prices and amounts of a goods row after one number was changed. With `keepPrice`, the price before
 * discount stays the same unless `price` or `sumto` was changed.
 */
export function recalculatedFields(
  row: GoodsRow,
  changed: NumberField,
  keepPrice = false,
): Partial<GoodsRow> {
  // After a change of the quantity, the row is calculated from the price that was typed last (`lastPriceColumn`).
  const isNewQuantity = changed === 'quantity'
  const lastPriceColumn = isNewQuantity ? row.lastPriceColumn : unitPriceSetBy[changed]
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

/** A price typed by the user: either `unitPrice`, or `amount` for the whole row. The missing value is calculated. */
interface TypedPrice {
  isUnitPriceTyped: boolean
  amount: number
  unitPrice: number
  /** If true, a typed price after discount or with tax does not change the price before discount. */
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
    return { isUnitPriceTyped: false, amount, unitPrice: amount / quantityOrOne(row) }
  }
  const unitPrice = row[priceColumn]
  const amount = roundAmount(unitPrice * quantityOrOne(row))
  return { isUnitPriceTyped: true, amount, unitPrice }
}

/** `completeFigures` calculates all other prices and amounts of a row from these figures. */
interface BasicFigures {
  price: number
  discount: number
  fullAmount: number
  discountedAmount: number
  /** Set if the user has typed a price or amount that includes tax. */
  amountWithTax?: number
}

const addTax = (amount: number, taxrate: number) =>
  roundAmount(amount + applyPercent(amount, taxrate))

const noAmounts = { sumto: 0, discountsumto: 0, taxation: 0, taxsumto: 0 }

/** Returns all prices and amounts of a row. Without a quantity, the amounts are 0. */
function completeFigures(row: GoodsRow, figures: BasicFigures): Partial<GoodsRow> {
  const { price, discount, fullAmount, discountedAmount } = figures
  const amountWithTax = figures.amountWithTax ?? addTax(discountedAmount, row.taxrate)
  const perPiece = (amount: number) => roundAmount(amount / quantityOrOne(row))
  const discountprice = perPiece(discountedAmount)
  const taxprice = perPiece(amountWithTax)
  const unitPrices = { price, discount, discountprice, taxprice }
  if (!row.quantity) return { ...unitPrices, ...noAmounts }
  return {
    ...unitPrices,
    sumto: fullAmount,
    discountsumto: discountedAmount,
    taxation: roundAmount(amountWithTax - discountedAmount),
    taxsumto: amountWithTax,
  }
}

/** Calculates a row from a typed price or amount before discount. */
function figuresFromUndiscountedPrice(row: GoodsRow, typed: TypedPrice): BasicFigures {
  const { discount } = row
  const { amount, unitPrice, isUnitPriceTyped } = typed
  // Only a calculated price is rounded. A typed price can have more decimals.
  const price = isUnitPriceTyped ? unitPrice : roundAmount(unitPrice)
  const discountedAmount = applyPercent(amount, discount)
  return { price, discount, fullAmount: amount, discountedAmount }
}

/** Calculates a row from a typed price or amount that includes tax. */
function figuresFromPriceWithTax(row: GoodsRow, typed: TypedPrice): BasicFigures {
  const taxFactor = 1 + row.taxrate / 100
  const amountWithoutTax = roundAmount(typed.amount / taxFactor)
  const figures = typed.keepPrice
    ? figuresWithNewDiscount(row, amountWithoutTax)
    : figuresWithNewPrice(row, typed.unitPrice / taxFactor, amountWithoutTax)
  return { ...figures, amountWithTax: typed.amount }
}

/**
 * Calculates a row from a typed price or amount after discount. At a price of 10, typing 8 sets a discount, and typing
 * 12 raises the price. With `keepPrice`, only the discount changes.
 */
function figuresFromDiscountedPrice(row: GoodsRow, typed: TypedPrice): BasicFigures {
  const { amount, unitPrice, keepPrice } = typed
  const fullAmount = amountBeforeDiscount(row)
  const fitsFullAmount = fullAmount !== 0 && amount <= fullAmount
  if (keepPrice || fitsFullAmount) return figuresWithNewDiscount(row, amount)
  const price = roundAmount(unitPrice)
  return { price, discount: NO_DISCOUNT, fullAmount: amount, discountedAmount: amount }
}

/** Keeps the price of a row and calculates the discount that leads to `discountedAmount`. */
function figuresWithNewDiscount(row: GoodsRow, discountedAmount: number): BasicFigures {
  const fullAmount = amountBeforeDiscount(row)
  const discount = discountBetween(fullAmount, discountedAmount)
  return { price: row.price, discount, fullAmount, discountedAmount }
}

/** Calculates the price before discount from the price after discount. The discount of the row stays the same. */
function figuresWithNewPrice(
  row: GoodsRow,
  discountedPrice: number,
  discountedAmount: number,
): BasicFigures {
  const discount = row.discount || NO_DISCOUNT
  const beforeDiscount = (value: number) => roundAmount((value * 100) / discount)
  const price = beforeDiscount(discountedPrice)
  return { price, discount, fullAmount: beforeDiscount(discountedAmount), discountedAmount }
}

/** Returns the fields from which the amounts of a row can be calculated for any quantity. */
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
 * Finds out which unit price of a saved row was typed last, because the server does not store this. Returns the first
 * price that leads to the saved amounts. If the price was typed (no `pricetype`), tries the price with tax first: this
 * is the field "单价" of a row.
 */
export function findTypedPriceColumn(savedRow: GoodsRow) {
  const leadsToSavedAmounts = (column: PriceColumn) => {
    const calculated = recalculatedFields(savedRow, column)
    return amountFields.every((field) => calculated[field] === savedRow[field])
  }
  const wasTyped = !savedRow.pricetype
  const columnsToTry: PriceColumn[] = wasTyped ? ['taxprice', ...priceColumns] : priceColumns
  return columnsToTry.find(leadsToSavedAmounts)
}
