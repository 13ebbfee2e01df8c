import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY, DECIMAL_SUMTO } from '@/core/constants'
import { wereAmountsReduced } from '@/core/compareRecords'
import type { CustomerBill } from '@/server/contract'
import { roundedSum } from '../tickedTotals'

type OrderLine = CustomerBill['detail'][number]

/** An order line with returnable goods, and what the user has chosen to return. */
export interface ReturnLine extends OrderLine {
  selectBack: boolean
  selectQuantity: number
}

/**
 * The delivered quantity, minus returns and requested returns. If the server does not report what was delivered, the
 * whole line counts as delivered.
 */
export const returnableQuantity = ({
  quantity,
  toquantity = quantity,
  backquantity,
  backingquantity,
}: OrderLine) => F2F(S2F(toquantity) - S2F(backquantity) - S2F(backingquantity), DECIMAL_SUMTO)

/** The lines of an order that have returnable goods. At first, no line is ticked, and `selectQuantity` is at most 1. */
export const createReturnLines = (lines: OrderLine[] = []): ReturnLine[] =>
  lines
    .filter((line) => returnableQuantity(line) > 0)
    .map((line) => ({
      ...line,
      selectBack: false,
      selectQuantity: Math.min(1, returnableQuantity(line)),
    }))

export function limitToReturnable(line: OrderLine, quantity: number) {
  const roundedQuantity = F2F(quantity, DECIMAL_QUANTITY)
  const atLeastOne = Math.max(roundedQuantity, 1)
  return Math.min(atLeastOne, returnableQuantity(line))
}

const lineAmount = (line: ReturnLine) => F2F(line.selectQuantity * S2F(line.price), DECIMAL_SUMTO)

export function calcReturnTotals(lines: ReturnLine[]) {
  const ticked = lines.filter(({ selectBack }) => selectBack)
  return {
    kindCount: ticked.length,
    quantity: roundedSum(ticked.map(({ selectQuantity }) => selectQuantity)),
    sumto: roundedSum(ticked.map(lineAmount)),
  }
}

/** The rows of the return request, made from the ticked lines. */
export const createReturnRequestRows = (lines: ReturnLine[]) =>
  lines
    .filter(({ selectBack, selectQuantity }) => selectBack && selectQuantity > 0)
    .map(({ id, selectQuantity }) => ({ order_detail_id: id, quantity: selectQuantity }))

/**
 * Whether the server has created the return. Example: five pieces were returnable, and two were requested. If three are
 * left, the return was created. If more are left, it was not. If fewer are left, there was another return, so the
 * result is 'unsure'.
 */
export function wasReturnRequested(
  requestedRows: ReturnType<typeof createReturnRequestRows>,
  linesBefore: OrderLine[],
  linesNow: OrderLine[],
) {
  const requestedQuantities = linesBefore.map(({ id }) => {
    const row = requestedRows.find(({ order_detail_id }) => order_detail_id === id)
    return row?.quantity ?? 0
  })
  const returnableBefore = linesBefore.map(returnableQuantity)
  const returnableNow = linesBefore.map((line) => returnableQuantity(findLine(linesNow, line)))
  return wereAmountsReduced(requestedQuantities, returnableBefore, returnableNow)
}

const findLine = (lines: OrderLine[], { id }: OrderLine) => lines.find((line) => line.id === id)!

/** Whether the returnable quantities differ, e.g. after a delivery or another return. */
export const haveReturnableQuantitiesChanged = (linesBefore: OrderLine[], linesNow: OrderLine[]) =>
  linesBefore.some(
    (line) => returnableQuantity(line) !== returnableQuantity(findLine(linesNow, line)),
  )

export function validateReturn(lines: ReturnLine[], memo: string) {
  if (!createReturnRequestRows(lines).length) return '请选择明细！'
  if (memo.trim().length < 4) return '备注不能少于4个字符！'
}
