import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'

/** A price in steps: p0, from the quantity q1 on p1, from q2 on p2. */
const stepFields = [
  'stepprice0',
  'stepquantity1',
  'stepprice1',
  'stepquantity2',
  'stepprice2',
] as const

export type Steps = Record<(typeof stepFields)[number], number | string>

/** The five values of a record that may hold more, as they stand. */
export const pickSteps = (record: Partial<Record<keyof Steps, unknown>> = {}) =>
  Object.fromEntries(stepFields.map((field) => [field, record[field]])) as Partial<Steps>

/** The five numbers as the price list keeps them. */
export const joinSteps = (steps: Partial<Record<keyof Steps, unknown>>) =>
  stepFields.map((field) => S2F(steps[field])).join(',')

/** The numbers as text or as a list. */
const splitDetail = (detail: unknown) => String(detail ?? '').split(',')

export function splitSteps(detail: unknown): Steps {
  const parts = splitDetail(detail)
  return Object.fromEntries(stepFields.map((field, index) => [field, S2F(parts[index])])) as Steps
}

/** From which quantities on another price holds than the first. A step without a price is none. */
export function quantityPrices(detail: unknown) {
  const [, q1, p1, q2, p2] = splitDetail(detail)
  return [
    { from: F2F(q1, DECIMAL_QUANTITY), price: S2F(p1) },
    { from: F2F(q2, DECIMAL_QUANTITY), price: S2F(p2) },
  ].filter(({ from, price }) => from > 0 && price > 0)
}
