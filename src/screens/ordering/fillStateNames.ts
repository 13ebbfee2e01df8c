import { getBillPayName, getBillStateName } from '@/trade'
import { getBillList } from '@/server'
import type { BillListParam, BillRow } from '@/server/contract'

/**
 * Names the state and the payment of listed orders that came without: by their codes, and where one has
 * none, as the server's other list of bills tells, which is asked for once.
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
