/*
 * Looks up a member card by its typed number and checks what this does to a sale with one sold row
 * and one gift. `sale` builds the bill, sets the server's answer and runs the lookup; the tests
 * then compare total, card and messages.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { getCardData } from '@/server'
import type { BillCard } from '@/server/contract'
import { btnCardClick } from './card'
import { appendGridWare } from './rows/edit'
import { cola, loaded } from './testBill'
import { SaleBillWorker } from './workers/trade'

vi.mock('@/server', { spy: true })

beforeEach(() => Object.assign(lxapp, { promote: undefined }))

const gold: BillCard = {
  id: 5,
  name: '88010',
  cardtype: { id: 2, right: [{ righttype: 1, basic_id: 0, quantity: 90 }] },
}
/** Creates a sale of 30 with a gift, and applies a member card to it. */
async function sale(found: BillCard[] | Error) {
  const bill = loaded(SaleBillWorker, 15004)
  await appendGridWare(bill, { ware: cola, quantity: 10 })
  // The gift adds nothing to the total of 10 × 3 = 30. `showCardData` skips it when it updates
  // prices.
  await appendGridWare(bill, { ware: cola, quantity: 1, state: 3 }, { trackprice: false })
  // Tips and errors both end up in `told`, so one assertion covers either way of showing a
  // message.
  const told = vi.spyOn(bill.form, 'showTip').mockImplementation(() => {})
  vi.spyOn(bill.form, 'showError').mockImplementation(async (text) => told(text))
  vi.spyOn(bill.form, 'load').mockImplementation((run) => run())
  if (found instanceof Error) vi.mocked(getCardData).mockRejectedValueOnce(found)
  else vi.mocked(getCardData).mockResolvedValueOnce(found)
  // With a number in the field, `btnCardClick` does not ask for one.
  bill.controls.inputcardno.text = '88010'
  await btnCardClick(bill)
  return { bill, told }
}

test('a member card changes the prices of the goods, but gifts stay free', async () => {
  const { bill, told } = await sale([gold])
  expect(getCardData).toHaveBeenLastCalledWith('88010', null, null, 1)
  // The card lowers the sold row from 30 to 27, which is 90%.
  expect(bill.totals.billsumto).toBe(27)
  expect([bill.isVisible('cardname'), bill.controls.cardname.text]).toEqual([true, '88010'])
  expect(bill.controls.inputcardno.text).toBe('')
  expect(told).not.toHaveBeenCalled()
})

test.each([
  ['belongs to no card', [], '没有找到相关会员卡信息！'],
  ['belongs to two cards', [gold, { ...gold, id: 6 }], '刷卡失败，搜索到多个会员卡信息！'],
  ['the server cannot look up', new Error('服务器忙！'), '服务器忙！'],
])('a card number that %s shows a message and changes nothing', async (_, found, message) => {
  // Each case ends before `showCardData`, so prices stay as they were.
  const { bill, told } = await sale(found)
  expect(told).toHaveBeenCalledWith(message)
  expect(bill.card).toBeUndefined()
  expect(bill.totals.billsumto).toBe(30)
})
