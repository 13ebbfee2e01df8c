import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_SUMTO } from '@/core/constants'

interface Line {
  selected: unknown
  quantity: number
  sumto: number
}

export const tickedLines = <L extends Line>(goods: { props: L[] }[]) =>
  goods.flatMap(({ props }) => props).filter(({ selected }) => selected)

/** Totals of the ticked lines: number of lines, number of pieces and amount. */
export function tickedTotals(goods: { props: Line[] }[]) {
  const lines = tickedLines(goods)
  const sum = (field: 'quantity' | 'sumto') =>
    F2F(
      lines.reduce((total, line) => total + S2F(line[field]), 0),
      DECIMAL_SUMTO,
    )
  return { kind: lines.length, quantity: sum('quantity'), sumto: sum('sumto') }
}
