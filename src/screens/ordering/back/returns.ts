import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY, DECIMAL_SUMTO } from '@/core/constants'
import { shrunkBy } from '@/core/says'
import type { CustomerBill } from '@/server/contract'

type OrderLine = CustomerBill['detail'][number]

/** A line of an order that goods can be sent back of. */
export interface ReturnLine extends OrderLine {
  selectBack: boolean
  selectQuantity: number
}

/** What has come of a line, as far as the server tells, and has neither been sent back nor asked to be. */
export const leftToReturn = ({
  quantity,
  toquantity = quantity,
  backquantity,
  backingquantity,
}: OrderLine) => F2F(S2F(toquantity) - S2F(backquantity) - S2F(backingquantity), DECIMAL_SUMTO)

/** The lines with something left to return, one piece each until more are chosen. */
export const returnLines = (lines: OrderLine[] = []): ReturnLine[] =>
  lines
    .filter((line) => leftToReturn(line) > 0)
    .map((line) => ({
      ...line,
      selectBack: false,
      selectQuantity: Math.min(1, leftToReturn(line)),
    }))

/** A quantity brought between one piece and all that is left. */
export const withinLeft = (line: OrderLine, quantity: number) =>
  Math.min(Math.max(F2F(quantity, DECIMAL_QUANTITY), 1), leftToReturn(line))

const sumOf = (line: ReturnLine) => F2F(line.selectQuantity * S2F(line.price), DECIMAL_SUMTO)

/** What is ticked: how many lines, how many pieces, and what they cost. */
export function returnTotals(lines: ReturnLine[]) {
  const ticked = lines.filter(({ selectBack }) => selectBack)
  const sum = (of: (line: ReturnLine) => number) =>
    F2F(
      ticked.reduce((total, line) => total + of(line), 0),
      DECIMAL_SUMTO,
    )
  return {
    kind: ticked.length,
    quantity: sum(({ selectQuantity }) => selectQuantity),
    sumto: sum(sumOf),
  }
}

/** What is asked for of the ticked lines. */
export const backRows = (lines: ReturnLine[]) =>
  lines
    .filter(({ selectBack, selectQuantity }) => selectBack && selectQuantity > 0)
    .map(({ id, selectQuantity }) => ({ order_detail_id: id, quantity: selectQuantity }))

/** Whether a request was made: what is left of the order's lines has shrunk by just that. */
export function wasRequested(
  asked: ReturnType<typeof backRows>,
  before: OrderLine[],
  now: OrderLine[],
) {
  const of = (id: number) => asked.find(({ order_detail_id }) => order_detail_id === id)
  const left = (lines: OrderLine[]) =>
    before.map(({ id }) => leftToReturn(lines.find((line) => line.id === id)!))
  return shrunkBy(
    before.map(({ id }) => of(id)?.quantity ?? 0),
    left(before),
    left(now),
  )
}

/** Whether as much is left of each line as before. */
export const isLeftAsBefore = (before: OrderLine[], now: OrderLine[]) =>
  wasRequested([], before, now) === true

/** The first fault that stops a request, in words. */
export function faultOf(lines: ReturnLine[], memo: string) {
  if (!backRows(lines).length) return '请选择明细！'
  if (memo.trim().length < 4) return '备注不能少于4个字符！'
}
