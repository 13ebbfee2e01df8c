import { getBillPayName, getBillStateName } from '@/trade'
import { getBillList } from '@/server'
import type { BillListParam, BillRow } from '@/server/contract'

/**
 * Fills in missing names of the order state and payment state. They come from the state codes or, if a row has no
 * codes, from the server's general bill list, which is loaded at most once.
 */
export function createStateNameFiller(param: BillListParam) {
  let billListRequest: ReturnType<typeof getBillList> | undefined
  async function findInBillList({ id }: BillRow) {
    try {
      const { detail } = await (billListRequest ??= getBillList({ ...param }))
      return detail.find((row) => row.id === id)
    } catch {
      return undefined
    }
  }

  return async function fillStateNames(rows: BillRow[] = []) {
    const unnamed = rows.filter((row) => !row.billstatename || !row.paystatename)
    for (const row of unnamed) {
      row.billstatename = getBillStateName(row.billtype, row.billstate)
      row.paystatename = getBillPayName(row.billtype, row.paystate)
    }
    for (const row of unnamed.filter(({ billstate, paystate }) => !billstate || !paystate)) {
      const other = await findInBillList(row)
      row.billstatename ||= other?.billstatename ?? ''
      row.paystatename ||= other?.paystatename ?? ''
    }
  }
}
