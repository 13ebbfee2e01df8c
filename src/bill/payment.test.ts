import { beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { btnChangePayClick, btnMultiPayClick } from './payment'
import { onBasicBlur } from './picks'
import { appendGridWare } from './rows/edit'
import { cola, loaded } from './testBill'
import { SaleBillWorker } from './workers/trade'

beforeEach(() => Object.assign(lxapp, { promote: undefined }))

const type = (bill: SaleBillWorker, key: 'paymentsumto' | 'prefersumto', text: string) => {
  bill.controls[key].text = text
  onBasicBlur(bill, key)
}
const split =
  (...sums: number[]) =>
  async (bill: SaleBillWorker) => {
    const data = sums.map((sumto, place) => ({ account: { id: 11 + place, name: '' }, sumto }))
    lxapp.openPage = vi.fn(async () => ({ success: true, data }))
    await btnMultiPayClick(bill)
  }

const discountMeanwhile = async (bill: SaleBillWorker) => {
  const chosen = split(30)(bill)
  type(bill, 'prefersumto', '5')
  await chosen
}

test.each<[string, number, ((bill: SaleBillWorker) => unknown)[]]>([
  ['nothing', 0, []],
  ['"全额"', 25, [btnChangePayClick]],
  ['"全额" and "清零"', 0, [btnChangePayClick, btnChangePayClick]],
  ['another amount after it', 20, [btnChangePayClick, (bill) => type(bill, 'paymentsumto', '20')]],
  [
    'an amount that still has the focus',
    20,
    [btnChangePayClick, ({ controls }) => (controls.paymentsumto.text = '20')],
  ],
  ['all of it into one account', 25, [btnChangePayClick, split(30)]],
  ['all of it into one account, as it was then', 25, [btnChangePayClick, discountMeanwhile]],
  ['a part of it into one account', 12, [btnChangePayClick, split(12)]],
  ['two accounts', 30, [btnChangePayClick, split(10, 20)]],
])('a sale of 30 is paid with %s: after a discount of 5 that is %d', async (_, paid, steps) => {
  const bill = loaded(SaleBillWorker, 15004)
  await appendGridWare(bill, { ware: cola, quantity: 10 })
  for (const step of steps) await step(bill)
  type(bill, 'prefersumto', '5')
  expect(bill.totals).toMatchObject({ billsumto: 25, paysumto: paid, balancesumto: 25 - paid })
})
