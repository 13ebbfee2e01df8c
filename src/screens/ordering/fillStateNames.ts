import { getBillPayName, getBillStateName } from '@/trade'
import { getBillList } from '@/server'
import type { BillListParam, BillRow } from '@/server/contract'

/**
 * Returns a function that adds the names of order states and payment states to a list of orders. If an order lacks one
 * of the names, both are set from its state codes. If a code is missing too, missing names come from the server's
 * general bill list, which is loaded at most once.
 */
export function createStateNameFiller(param: BillListParam) {
  let billListRequest: ReturnType<typeof getBillList> | undefined
  const loadBillListOnce = () => (billListRequest ??= getBillList({ ...param }))

  async function findInBillList({ id }: BillRow) {
    try {
      const { detail } = await loadBillListOnce()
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
