import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_SUMTO } from '@/core/constants'

interface Line {
  selected: unknown
  quantity: number
  sumto: number
}

/** The lines that the user has ticked, from all goods. */
export const tickedLines = <L extends Line>(goods: { props: L[] }[]) =>
  goods.flatMap(({ props }) => props).filter(({ selected }) => selected)

/** The sum of the numbers, rounded to cents. */
export const roundedSum = (numbers: number[]) =>
  F2F(
    numbers.reduce((total, number) => total + number, 0),
    DECIMAL_SUMTO,
  )

/** Totals of the ticked lines: number of lines, number of pieces and amount. */
export function tickedTotals(goods: { props: Line[] }[]) {
  const lines = tickedLines(goods)
  return {
    kind: lines.length,
    quantity: roundedSum(lines.map(({ quantity }) => S2F(quantity))),
    sumto: roundedSum(lines.map(({ sumto }) => S2F(sumto))),
  }
}
