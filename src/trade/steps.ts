import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'

/** A price in steps: p0, from the quantity q1 on p1, from q2 on p2. */
const fields = ['stepprice0', 'stepquantity1', 'stepprice1', 'stepquantity2', 'stepprice2'] as const

export type Steps = Record<(typeof fields)[number], number | string>

/** The five values of a record that may hold more, as they stand. */
export const stepsOf = (record: Partial<Record<keyof Steps, unknown>> = {}) =>
  Object.fromEntries(fields.map((field) => [field, record[field]])) as Partial<Steps>

/** The five numbers as the price list keeps them. */
export const joinSteps = (steps: Partial<Record<keyof Steps, unknown>>) =>
  fields.map((field) => S2F(steps[field])).join(',')

/** The numbers as text or as a list. */
const partsOf = (detail: unknown) => String(detail ?? '').split(',')

export function splitSteps(detail: unknown): Steps {
  const parts = partsOf(detail)
  return Object.fromEntries(fields.map((field, place) => [field, S2F(parts[place])])) as Steps
}

/** From which quantities on another price holds than the first. A step without a price is none. */
export function furtherPrices(detail: unknown) {
  const [, q1, p1, q2, p2] = partsOf(detail)
  return [
    { from: F2F(q1, DECIMAL_QUANTITY), price: S2F(p1) },
    { from: F2F(q2, DECIMAL_QUANTITY), price: S2F(p2) },
  ].filter(({ from, price }) => from > 0 && price > 0)
}
