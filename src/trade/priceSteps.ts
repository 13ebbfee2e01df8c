import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_PRICE, DECIMAL_QUANTITY } from '@/core/constants'

/**
 * The fields of a price that depends on the ordered quantity. `stepprice0` applies to small quantities, `stepprice1`
 * from `stepquantity1` on, and `stepprice2` from `stepquantity2` on. The price list stores their values as one text:
 * "10,12,9,48,8" means 10 each, from 12 pieces on 9 each, and from 48 pieces on 8 each.
 */
const stepFields = [
  'stepprice0',
  'stepquantity1',
  'stepprice1',
  'stepquantity2',
  'stepprice2',
] as const

export type PriceSteps = Record<(typeof stepFields)[number], number | string>

type UncheckedSteps = Partial<Record<keyof PriceSteps, unknown>>

export const pickPriceSteps = (record: UncheckedSteps = {}) =>
  Object.fromEntries(stepFields.map((field) => [field, record[field]])) as Partial<PriceSteps>

/** Joins the values of the `stepFields` to one text, such as "10,12,9,48,8". */
export const joinPriceSteps = (steps: UncheckedSteps) =>
  stepFields.map((field) => S2F(steps[field])).join(',')

/**
 * Converts a text such as "10,12,9,48,8" to an object with the `stepFields`. A list also works, because `String` joins
 * it with commas.
 */
export function parsePriceSteps(detail: unknown) {
  const parts = String(detail ?? '').split(',')
  return Object.fromEntries(stepFields.map((field, index) => [field, S2F(parts[index])])) as Record<
    keyof PriceSteps,
    number
  >
}

/**
 * Returns the prices for larger quantities, each with the quantity from which it applies. Prices or quantities of 0 are
 * left out, because nobody has entered them.
 */
export function quantityPrices(detail: unknown) {
  const { stepquantity1, stepprice1, stepquantity2, stepprice2 } = parsePriceSteps(detail)
  const prices = [
    { from: F2F(stepquantity1, DECIMAL_QUANTITY), price: stepprice1 },
    { from: F2F(stepquantity2, DECIMAL_QUANTITY), price: stepprice2 },
  ]
  return prices.filter(({ from, price }) => from > 0 && price > 0)
}

/** Returns the price of one unit if this quantity is ordered. */
export function priceAtQuantity(detail: unknown, quantity: number) {
  const basePrice = F2F(parsePriceSteps(detail).stepprice0, DECIMAL_PRICE)
  const reachedPrices = quantityPrices(detail).filter(({ from }) => quantity >= from)
  return reachedPrices.at(-1)?.price ?? basePrice
}
