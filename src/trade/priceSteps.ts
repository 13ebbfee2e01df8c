import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'

/**
 * The five fields of a price in quantity steps: the first price, then two quantities from which another price
 * applies.
 */
const stepFields = [
  'stepprice0',
  'stepquantity1',
  'stepprice1',
  'stepquantity2',
  'stepprice2',
] as const

export type Steps = Record<(typeof stepFields)[number], number | string>

/** Copies these five fields from a record, without converting them. */
export const pickSteps = (record: Partial<Record<keyof Steps, unknown>> = {}) =>
  Object.fromEntries(stepFields.map((field) => [field, record[field]])) as Partial<Steps>

/** The five numbers as text, as they are stored in the price list. */
export const joinSteps = (steps: Partial<Record<keyof Steps, unknown>>) =>
  stepFields.map((field) => S2F(steps[field])).join(',')

/** Accepts the five numbers as text or as a list. */
const splitDetail = (detail: unknown) => String(detail ?? '').split(',')

export function splitSteps(detail: unknown): Steps {
  const parts = splitDetail(detail)
  return Object.fromEntries(stepFields.map((field, index) => [field, S2F(parts[index])])) as Steps
}

/**
 * The prices that apply from a higher quantity on. The first price is not among them. Steps without a price are left
 * out.
 */
export function quantityPrices(detail: unknown) {
  const [, quantity1, price1, quantity2, price2] = splitDetail(detail)
  const prices = [
    { from: F2F(quantity1, DECIMAL_QUANTITY), price: S2F(price1) },
    { from: F2F(quantity2, DECIMAL_QUANTITY), price: S2F(price2) },
  ]
  return prices.filter(({ from, price }) => from > 0 && price > 0)
}
