import { getBillPayName, getBillStateName } from '@/trade'
import { getBillList } from '@/server'
import type { BillListParam, BillRow } from '@/server/contract'

/**
 * Returns a function that gives each order in a list the names of its order state and payment state, if they are
 * missing. The names follow from the state codes of the order. If an order has no codes, its names are taken from the
 * server's general bill list, which is loaded at most once.
 */
export function createStateNameFiller(param: BillListParam) {
  let billListRequest: ReturnType<typeof getBillList> | undefined
  async function findInBillList({ id }: BillRow) {
    try {
      billListRequest ??= getBillList({ ...param })
      const { detail } = await billListRequest
      return detail.find((row) => row.id === id)
    } catch {
      return undefined
    }
  }

  return async function fillStateNames(rows: BillRow[] = []) {
    const unnamedRows = rows.filter((row) => !row.billstatename || !row.paystatename)
    for (const row of unnamedRows) {
      row.billstatename = getBillStateName(row.billtype, row.billstate)
      row.paystatename = getBillPayName(row.billtype, row.paystate)
    }
    const rowsWithoutCode = unnamedRows.filter((row) => !row.billstate || !row.paystate)
    for (const row of rowsWithoutCode) {
      const sameBill = await findInBillList(row)
      row.billstatename ||= sameBill?.billstatename ?? ''
      row.paystatename ||= sameBill?.paystatename ?? ''
    }
  }
}
