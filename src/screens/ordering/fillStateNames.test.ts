import { expect, test, vi } from 'vitest'
import { getBillList } from '@/server'
import type { BillRow } from '@/server/contract'
import { createStateNameFiller } from './fillStateNames'

vi.mock('@/server', () => ({ getBillList: vi.fn() }))

const order = (row: Partial<BillRow>) => ({ id: 1, billtype: 10001, ...row }) as BillRow
const names = ({ billstatename, paystatename }: BillRow) => [billstatename, paystatename]

test.each([
  ['both names stay', { billstatename: '甲', paystatename: '乙', billstate: 4 }, ['甲', '乙']],
  ['codes name both', { billstatename: '甲', billstate: 4, paystate: 2 }, ['待出库', '部分付款']],
  ['a state without a name', { billstate: 3, paystate: 1 }, ['', '未付款']],
  ['no codes: as the other list tells', {}, ['待发货', '已付款']],
  ['no codes, and not in the other list', { id: 9 }, ['', '']],
] as [string, Partial<BillRow>, string[]][])('%s', async (_, row, told) => {
  const detail = [{ id: 1, billstatename: '待发货', paystatename: '已付款' }]
  vi.mocked(getBillList).mockResolvedValue({ detail } as never)
  const listed = order(row)
  await createStateNameFiller({})([listed])
  expect(names(listed)).toEqual(told)
})

test('the other list is asked for once, and only when a row needs it; its failure names nothing', async () => {
  vi.mocked(getBillList).mockReset().mockRejectedValue(new Error())
  const fillStateNames = createStateNameFiller({ billtype: 10001 })
  await fillStateNames([order({ billstate: 2, paystate: 1 })])
  expect(getBillList).not.toHaveBeenCalled()
  const rows = [order({}), order({ id: 2 })]
  await fillStateNames(rows)
  expect(getBillList).toHaveBeenCalledExactlyOnceWith({ billtype: 10001 })
  expect(rows.map(names)).toEqual([
    ['', ''],
    ['', ''],
  ])
})
