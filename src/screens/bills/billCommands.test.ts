/*
 * Checks which footer buttons a bill offers in each state and whether a header event may post it.
 * Each case loads a bill with a given `billstate` and passes it to `getVisibleCommands`, with the
 * names from `billViews`, or to `runHeaderEvent`.
 */
import { expect, test, vi } from 'vitest'
import { PlqOrderBillWorker, PlqOutBillWorker, SaleBillWorker } from '@/bill'
import { loaded } from '@/bill/testBill'
import { getVisibleCommands, runHeaderEvent, type Command } from './billCommands'
import { billViews } from './views'

test.each([
  ['a new sale', SaleBillWorker, 'sale', 1, ['存为草稿', '记账']],
  ['a posted sale', SaleBillWorker, 'sale', 1002, []],
  ['a draft order', PlqOrderBillWorker, 'plq-order', 2, ['存为草稿', '审核']],
  ['an approved order', PlqOrderBillWorker, 'plq-order', 4, []],
  ['a packed delivery', PlqOutBillWorker, 'plq-out', 5, ['发货', '收货']],
  ['a sent delivery', PlqOutBillWorker, 'plq-out', 6, ['收货']],
  ['a received delivery', PlqOutBillWorker, 'plq-out', 1002, []],
])('%s shows the buttons for its next steps', (_, Worker, tag, billstate, captions) => {
  const bill = loaded(Worker, 15004, { id: 1, billstate })
  // The sale view has no `commands`, so `getVisibleCommands` falls back to its default, draft and
  // post.
  const { commands }: { commands?: Command[] } = billViews[`lx-bill-${tag}`]
  expect(getVisibleCommands(bill, commands).map(({ caption }) => caption)).toEqual(captions)
})

test.each([
  [1, 'a new sale', 1],
  [0, 'a posted sale', 1002],
])('the header button posts %i time(s) for %s', (times, _, billstate) => {
  const bill = loaded(SaleBillWorker, 15004, { id: 1, billstate })
  // The stub only counts the calls, so nothing is posted.
  const finish = vi.spyOn(bill.form, 'finish').mockResolvedValue()
  runHeaderEvent(bill, 'overprint')
  expect(finish).toHaveBeenCalledTimes(times)
})
