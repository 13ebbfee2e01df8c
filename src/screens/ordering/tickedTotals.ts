/*
 * Flattens the lines of all goods, keeps the ticked ones and totals them.
 */
import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_SUMTO } from '@/core/constants'

interface Line {
  selected: unknown
  quantity: number
  sumto: number
}

export const tickedLines = <L extends Line>(goods: { props: L[] }[]) =>
  goods.flatMap(({ props }) => props).filter(({ selected }) => selected)

/**
 * Rounding removes floating-point residue, e.g. 0.1 + 0.2 becomes 0.3. An empty list gives 0.
 */
export const roundedSum = (numbers: number[]) =>
  F2F(
    numbers.reduce((total, number) => total + number, 0),
    DECIMAL_SUMTO,
  )

/**
 * `kindCount` counts ticked lines, so a ware ticked in two units counts twice.
 */
export function tickedTotals(goods: { props: Line[] }[]) {
  const lines = tickedLines(goods)
  return {
    kindCount: lines.length,
    quantity: roundedSum(lines.map(({ quantity }) => S2F(quantity))),
    sumto: roundedSum(lines.map(({ sumto }) => S2F(sumto))),
  }
}
