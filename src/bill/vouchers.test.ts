/*
 * Pays a sale of 30 (10 pieces at 3) with cards, coupons and cash, and checks payments and totals.
 * Most tests fill `bill.vouchers` directly and call the calculation that would follow the picker.
 * The last one goes through the button and a simulated page.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ACTION_SELECT_SAVE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { showPayment } from './payment'
import { cola, loaded } from './testBill'
import { appendGridWare } from './rows/edit'
import { btnSaveClick, calcCashCouponPay, calcPreferCoupon, calcSavePay } from './vouchers'
import { SaleBillWorker } from './workers/trade'

beforeEach(() => Object.assign(lxapp, { promote: undefined }))

/** Creates a sale of 30 that is partly paid in `cash`. */
async function sale(cash: number) {
  const bill = loaded(SaleBillWorker, 15004)
  await appendGridWare(bill, { ware: cola, quantity: 10 })
  // This payment has no `accounttype`, so the recalculation of a card does not take it for a card
  // payment and keeps it.
  if (cash) bill.payment = [{ account: { id: 11, name: '现金' }, sumto: cash }]
  showPayment(bill)
  bill.calcSumTo()
  return bill
}
const use = (bill: SaleBillWorker, ...sums: number[]) =>
  (bill.vouchers.save = sums.map((sumto, place) => ({ save: { id: place + 1, name: '' }, sumto })))

// The columns are the cash, the sums of the cards, the expected paid amount and the expected
// account text. Cash of 5 beside a card of 20 gives 25 and the text for several accounts.
test.each<[string, number, number[], number, string]>([
  ['one card', 0, [20], 20, '储值卡余额'],
  ['two cards', 0, [20, 5.5], 25.5, '储值卡余额'],
  ['a card beside cash', 5, [20], 25, '现金银行多账户'],
  ['no card after one was removed', 0, [], 0, ''],
  ['only cash after a card was removed', 5, [], 5, '现金'],
])('a sale is paid with %s', async (_, cash, sums, paid, account) => {
  const bill = await sale(cash)
  // A first card of 3 is calculated and then replaced. If the old payment were not removed, the
  // first case would give 23 instead of 20.
  use(bill, 3)
  calcSavePay(bill)
  use(bill, ...sums)
  calcSavePay(bill)
  expect(bill.controls.payment.text).toBe(account)
  expect(bill.totals).toMatchObject({ billsumto: 30, paysumto: paid })
})

test('cards and cash coupons are payments, while discount coupons reduce the total', async () => {
  const bill = await sale(0)
  // The coupon of 4 overwrites this discount of 1, so the total is 30 − 4 = 26 and not 25.
  bill.controls.prefersumto.text = '1'
  use(bill, 10)
  bill.vouchers.cash_coupon = [{ cash_coupon: { id: 1, name: '' }, sumto: 6 }]
  bill.vouchers.prefer_coupon = [{ prefer_coupon: { id: 1, name: '' }, sumto: 4 }]
  // Each payment is appended behind the others, so the order of these calls decides the order of
  // the payments expected below.
  for (const count of [calcSavePay, calcCashCouponPay, calcPreferCoupon]) count(bill)
  expect(bill.payment.map(({ account, sumto }) => [account.accounttype, sumto])).toEqual([
    [126, 10],
    [127, 6],
  ])
  // Paid is 10 + 6 = 16, which leaves 26 − 16 = 10 open.
  expect(bill.totals).toMatchObject({ billsumto: 26, paysumto: 16, balancesumto: 10 })
})

test('closing the card picker changes nothing, and a posted bill does not open it', async () => {
  lxapp.action = { [ACTION_SELECT_SAVE]: { param: { m_page: 'selectSave' } } } as never
  const bill = await sale(0)
  const answer = { success: true, save: [{ save: { id: 1, name: '' }, sumto: 20 }] }
  // The first opening returns a card of 20. Later ones return undefined, as if the page had been
  // closed, and the earlier choice must stay.
  lxapp.openPage = vi.fn().mockResolvedValueOnce(answer).mockResolvedValue(undefined)
  await btnSaveClick(bill)
  await btnSaveClick(bill)
  expect(bill.totals.paysumto).toBe(20)
  bill.billstate = 8
  await btnSaveClick(bill)
  // Two openings come from the editable bill. The third click ends at the check of `editable`.
  expect(lxapp.openPage).toHaveBeenCalledTimes(2)
})
