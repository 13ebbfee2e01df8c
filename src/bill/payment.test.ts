/*
 * Sales run through the real button and field handlers, with only the page for splitting a payment
 * replaced by a stub. Each test gets a fresh bill from `loaded`, changes goods, discount or
 * payment, and then reads either `bill.totals` or the packet to be sent. The amounts rest on cola
 * costing 3 each, so 10 of them make the usual total of 30. Order matters: a payment in full
 * follows later changes of the total, other payments do not.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ACCOUNT_TYPE_SAVE, BILL_ORIENTATION_PAYMENT } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { Payment } from './BillState'
import { packageData } from './packet'
import { btnChangePayClick, btnMultiPayClick } from './payment'
import { onBasicBlur } from './headFields'
import { appendGridWare, delGridRow } from './rows/edit'
import { cola, loaded } from './testBill'
import { SaleBillWorker } from './workers/trade'

beforeEach(() => Object.assign(lxapp, { promote: undefined }))

/**
 * Setting the text alone recalculates nothing; the blur handler does that. One case below sets
 * only the text, to imitate a field that still has the focus.
 */
const type = (bill: SaleBillWorker, key: 'paymentsumto' | 'prefersumto', text: string) => {
  bill.controls[key].text = text
  onBasicBlur(bill, key)
}
/**
 * The stub must be in place before the click, because `btnMultiPayClick` takes the returned `data`
 * as the new payment.
 */
const choose = (data: Payment[]) => async (bill: SaleBillWorker) => {
  lxapp.openPage = vi.fn(async () => ({ success: true, data }))
  await btnMultiPayClick(bill)
}
/**
 * `split(10, 20)` pays 10 from account 11 and 20 from account 12. Neither has an `accounttype`, so
 * they do not count as voucher payments.
 */
const split = (...sums: number[]) =>
  choose(sums.map((sumto, place) => ({ account: { id: 11 + place, name: '' }, sumto })))
const card = { id: 15, name: '储值卡余额', accounttype: ACCOUNT_TYPE_SAVE }

/**
 * `split(30)(bill)` runs up to the opened page and has noted 30 as the full amount by then. The
 * discount lowers the total to 25 before the answer arrives, so the chosen 30 must still be
 * recognised as payment in full and become 25.
 */
const discountMeanwhile = async (bill: SaleBillWorker) => {
  const chosen = split(30)(bill)
  type(bill, 'prefersumto', '5')
  await chosen
}

// After the steps, 5 off lowers the total to 25. One account with 30 matches the remembered full
// amount and drops to 25, while 12 does not match and stays. A card or two accounts leave no
// remembered amount, so 30 stays and the balance is -5.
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
  ['a stored-value card', 30, [choose([{ account: card, sumto: 30 }])]],
  ['two accounts', 30, [btnChangePayClick, split(10, 20)]],
])('paying a sale of 30 with %s: after 5 off the payment is %d', async (_, paid, steps) => {
  const bill = loaded(SaleBillWorker, 15004)
  await appendGridWare(bill, { ware: cola, quantity: 10 })
  for (const step of steps) await step(bill)
  type(bill, 'prefersumto', '5')
  expect(bill.totals).toMatchObject({ billsumto: 25, paysumto: paid, balancesumto: 25 - paid })
})

// Clearing sets the remembered full amount to `undefined`, not to an empty text. Otherwise the
// empty field would equal it, and the 30 for the goods would be filled in as paid.
test('an amount typed before the goods can be cleared, and then no goods count as paid', async () => {
  const bill = loaded(SaleBillWorker, 15004)
  type(bill, 'paymentsumto', '50')
  btnChangePayClick(bill)
  await appendGridWare(bill, { ware: cola, quantity: 10 })
  expect(bill.totals).toMatchObject({ billsumto: 30, paysumto: 0 })
})

test('"全额" on an empty sale has no effect, but includes goods that are still loading or replaced', async () => {
  const bill = loaded(SaleBillWorker, 15004)
  const addCola = async (quantity: number) => {
    await appendGridWare(bill, { ware: cola, quantity })
  }
  btnChangePayClick(bill)
  await addCola(10)
  expect(bill.totals).toMatchObject({ billsumto: 30, paysumto: 0 })
  await delGridRow(bill, bill.wares[0])

  // The running lookup is what keeps the bill from counting as empty, so the click takes effect
  // although the total is still 0. The 2 is then passed to `addCola`, giving 6.
  const loading = bill.form.expect('可乐', async () => 2, addCola)
  btnChangePayClick(bill)
  await loading
  expect(bill.totals).toMatchObject({ billsumto: 6, paysumto: 6 })
  // The payment in full outlasts a total of 0: the next 4 cola are paid with 12.
  await delGridRow(bill, bill.wares[0])
  await addCola(4)
  expect(bill.totals).toMatchObject({ billsumto: 12, paysumto: 12 })
})

test('a card is charged what it pays, and a discount coupon is only used while there is a discount', async () => {
  const save = [{ save: { id: 7 }, sumto: 20 }]
  const prefer_coupon = [{ prefer_coupon: { id: 8 }, sumto: 5 }]
  const detail = [{ id: 1, orientation: BILL_ORIENTATION_PAYMENT, account: card, sumto: 20 }]
  const bill = loaded(SaleBillWorker, 15004, {
    save,
    prefer_coupon,
    prefersumto: 5,
    detail,
  })
  const charged = () => {
    const packet = packageData(bill, 2)
    return [packet.save, packet.prefer_coupon].map((uses) => uses.map(({ sumto }) => sumto))
  }
  await choose([{ account: card, sumto: 20 }])(bill)
  expect(charged()).toEqual([[20], [5]])
  await choose([
    { account: { id: 11 }, sumto: 15 },
    { account: card, sumto: 5 },
  ])(bill)
  expect(charged()).toEqual([[5], [5]])
  // Without a card payment, the card's share becomes 0 and the packet omits it. The card stays
  // picked, so the next step can charge it again.
  await split(20)(bill)
  expect(charged()).toEqual([[], [5]])
  await choose([{ account: card, sumto: 20 }])(bill)
  expect(charged()).toEqual([[20], [5]])
  type(bill, 'prefersumto', '')
  expect(charged()).toEqual([[20], []])
})

test('two cards are charged their original amounts again when the payment is changed back', async () => {
  const save = [20, 10].map((sumto, place) => ({ save: { id: 7 + place }, sumto }))
  const detail = [{ id: 1, orientation: BILL_ORIENTATION_PAYMENT, account: card, sumto: 30 }]
  const bill = loaded(SaleBillWorker, 15004, { save, detail })
  const charged: number[][] = []
  // With 25, the first card pays 20 and the last one the remaining 5; with 15, nothing is left for
  // the second. The 30 must come after the 0: if the limits were taken from the overwritten
  // amounts, the first card would be capped at 0 and the second would pay all 30.
  for (const sumto of [25, 15, 0, 30]) {
    await choose([{ account: card, sumto }])(bill)
    charged.push(packageData(bill, 2).save.map((use) => use.sumto))
  }
  expect(charged).toEqual([[20, 5], [15], [], [20, 10]])
})
