import { S2F, S2S } from '@/core/comDriver'

/** A price in steps: p0, from the quantity q1 on p1, from q2 on p2. */
const fields = ['stepprice0', 'stepquantity1', 'stepprice1', 'stepquantity2', 'stepprice2'] as const

export type Steps = Record<(typeof fields)[number], number | string>

/** The five values of a record that may hold more, as they stand. */
export const stepsOf = (record: Partial<Record<keyof Steps, unknown>> = {}) =>
  Object.fromEntries(fields.map((field) => [field, record[field]])) as Partial<Steps>

/** The five numbers as the price list keeps them. */
export const joinSteps = (steps: Partial<Record<keyof Steps, unknown>>) =>
  fields.map((field) => S2F(steps[field])).join(',')

export function splitSteps(text: unknown): Steps {
  const parts = S2S(text).split(',')
  return Object.fromEntries(fields.map((field, place) => [field, S2F(parts[place])])) as Steps
}
