import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'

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

export const pickPriceSteps = (record: Partial<Record<keyof PriceSteps, unknown>> = {}) =>
  Object.fromEntries(stepFields.map((field) => [field, record[field]])) as Partial<PriceSteps>

/** Joins the `stepFields` to one text, such as "10,12,9,48,8". */
export const joinPriceSteps = (steps: Partial<Record<keyof PriceSteps, unknown>>) =>
  stepFields.map((field) => S2F(steps[field])).join(',')

/** Splits a text such as "10,12,9,48,8". A list also works, because `String` joins it with commas. */
const splitPriceDetail = (detail: unknown) => String(detail ?? '').split(',')

/** Converts a text such as "10,12,9,48,8" to an object with the `stepFields`. */
export function parsePriceSteps(detail: unknown): PriceSteps {
  const parts = splitPriceDetail(detail)
  return Object.fromEntries(
    stepFields.map((field, index) => [field, S2F(parts[index])]),
  ) as PriceSteps
}

/**
 * Returns the prices for larger quantities, each with the quantity from which it applies. Prices or quantities of 0 are
 * left out, because nobody has entered them.
 */
export function quantityPrices(detail: unknown) {
  const [, quantity1, price1, quantity2, price2] = splitPriceDetail(detail)
  const prices = [
    { from: F2F(quantity1, DECIMAL_QUANTITY), price: S2F(price1) },
    { from: F2F(quantity2, DECIMAL_QUANTITY), price: S2F(price2) },
  ]
  return prices.filter(({ from, price }) => from > 0 && price > 0)
}
