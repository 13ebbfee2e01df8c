/*
 * Checks where the state names of an order come from: the order itself, its state codes, or the
 * general bill list. Only `getBillList` is mocked; the names for the codes come from the real
 * `@/trade`. The filler changes the rows in place, so the tests read the names from the rows they
 * passed in.
 */
import { expect, test, vi } from 'vitest'
import { getBillList } from '@/server'
import type { BillRow } from '@/server/contract'
import { createStateNameFiller } from './fillStateNames'

vi.mock('@/server', () => ({ getBillList: vi.fn() }))

const order = (row: Partial<BillRow>) => ({ id: 1, billtype: 10001, ...row }) as BillRow
const names = ({ billstatename, paystatename }: BillRow) => [billstatename, paystatename]

// In the second case, 甲 is replaced although it was present. In the third, both codes exist, so
// the bill list is not consulted and the unknown state stays empty.
test.each([
  [
    'existing names are kept',
    { billstatename: '甲', paystatename: '乙', billstate: 4 },
    ['甲', '乙'],
  ],
  [
    'if a name is missing, both come from the state codes',
    { billstatename: '甲', billstate: 4, paystate: 2 },
    ['待出库', '部分付款'],
  ],
  ['a state code without a name', { billstate: 3, paystate: 1 }, ['', '未付款']],
  ['without codes, the names come from the bill list', {}, ['待发货', '已付款']],
  ['without codes, and not in the bill list', { id: 9 }, ['', '']],
] as [string, Partial<BillRow>, string[]][])('%s', async (_, row, expected) => {
  const detail = [{ id: 1, billstatename: '待发货', paystatename: '已付款' }]
  vi.mocked(getBillList).mockResolvedValue({ detail } as never)
  const listed = order(row)
  await createStateNameFiller({})([listed])
  expect(names(listed)).toEqual(expected)
})

test('the bill list is loaded at most once; if that fails, the names stay empty', async () => {
  // The reset also clears the calls counted in the cases above, which would break the next check.
  vi.mocked(getBillList).mockReset().mockRejectedValue(new Error())
  const fillStateNames = createStateNameFiller({ billtype: 10001 })
  await fillStateNames([order({ billstate: 2, paystate: 1 })])
  expect(getBillList).not.toHaveBeenCalled()
  const rows = [order({}), order({ id: 2 })]
  await fillStateNames(rows)
  // Both rows need the list, but the failed request is kept like a successful one, so it is not
  // repeated.
  expect(getBillList).toHaveBeenCalledExactlyOnceWith({ billtype: 10001 })
  expect(rows.map(names)).toEqual([
    ['', ''],
    ['', ''],
  ])
})
