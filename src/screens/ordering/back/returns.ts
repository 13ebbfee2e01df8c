import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY, DECIMAL_SUMTO } from '@/core/constants'
import { isReducedBy } from '@/core/compareRecords'
import type { CustomerBill } from '@/server/contract'

type OrderLine = CustomerBill['detail'][number]

/** A line of an order that goods can be sent back of. */
export interface ReturnLine extends OrderLine {
  selectBack: boolean
  selectQuantity: number
}

/** What has come of a line, as far as the server tells, and has neither been sent back nor asked to be. */
export const returnableQuantity = ({
  quantity,
  toquantity = quantity,
  backquantity,
  backingquantity,
}: OrderLine) => F2F(S2F(toquantity) - S2F(backquantity) - S2F(backingquantity), DECIMAL_SUMTO)

/** The lines with something left to return, one piece each until more are chosen. */
export const returnLines = (lines: OrderLine[] = []): ReturnLine[] =>
  lines
    .filter((line) => returnableQuantity(line) > 0)
    .map((line) => ({
      ...line,
      selectBack: false,
      selectQuantity: Math.min(1, returnableQuantity(line)),
    }))

/** A quantity brought between one piece and all that is left. */
export const limitToReturnable = (line: OrderLine, quantity: number) =>
  Math.min(Math.max(F2F(quantity, DECIMAL_QUANTITY), 1), returnableQuantity(line))

const lineAmount = (line: ReturnLine) => F2F(line.selectQuantity * S2F(line.price), DECIMAL_SUMTO)

/** What is ticked: how many lines, how many pieces, and what they cost. */
export function returnTotals(lines: ReturnLine[]) {
  const ticked = lines.filter(({ selectBack }) => selectBack)
  const sum = (valueOf: (line: ReturnLine) => number) =>
    F2F(
      ticked.reduce((total, line) => total + valueOf(line), 0),
      DECIMAL_SUMTO,
    )
  return {
    kind: ticked.length,
    quantity: sum(({ selectQuantity }) => selectQuantity),
    sumto: sum(lineAmount),
  }
}

/** What is asked for of the ticked lines. */
export const toRequestRows = (lines: ReturnLine[]) =>
  lines
    .filter(({ selectBack, selectQuantity }) => selectBack && selectQuantity > 0)
    .map(({ id, selectQuantity }) => ({ order_detail_id: id, quantity: selectQuantity }))

/** Whether a request was made: what is left of the order's lines has shrunk by just that. */
export function wasReturnRequested(
  requestedRows: ReturnType<typeof toRequestRows>,
  linesBefore: OrderLine[],
  linesNow: OrderLine[],
) {
  const findRequested = (id: number) =>
    requestedRows.find(({ order_detail_id }) => order_detail_id === id)
  const returnableQuantities = (lines: OrderLine[]) =>
    linesBefore.map(({ id }) => returnableQuantity(lines.find((line) => line.id === id)!))
  return isReducedBy(
    linesBefore.map(({ id }) => findRequested(id)?.quantity ?? 0),
    returnableQuantities(linesBefore),
    returnableQuantities(linesNow),
  )
}

/** Whether as much is left of each line as before. */
export const isReturnableUnchanged = (linesBefore: OrderLine[], linesNow: OrderLine[]) =>
  wasReturnRequested([], linesBefore, linesNow) === true

/** The first fault that stops a request, in words. */
export function validateReturn(lines: ReturnLine[], memo: string) {
  if (!toRequestRows(lines).length) return '请选择明细！'
  if (memo.trim().length < 4) return '备注不能少于4个字符！'
}
