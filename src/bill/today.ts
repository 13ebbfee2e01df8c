import { S2I } from '@/core/comDriver'
import { getBillEdit } from '@/server'
import type { BaseBill } from './BaseBill'
import { withTime } from './open'
import { calcPromoteData } from './rows/edit'

/**
 * On a new day a new bill without rows takes over date, number and promotions of that day; what was typed or chosen on it
 * stays. One that has rows is of the day on which it got them.
 */
export async function followDay(bill: BaseBill) {
  const { billtype, billid, data, controls } = bill
  if (!data.bill || billid || bill.wares.length || bill.accounts.length) return
  const now = S2I(Date.now() / 1000)
  // Without an answer it has at least the right date.
  const dated = { bill: { ...data.bill, createtime: now }, plug: { ...data.plug!, now } }
  const { bill: today, plug } = await getBillEdit({ billtype, billid }).catch(() => dated)
  // By now it may be another one, or on its way to the server.
  if (bill.data !== data || bill.form.finishing || bill.saved.said.length) return
  const { createtime, number } = controls
  if (createtime.stamp === data.bill.createtime) createtime.stamp = today.createtime
  if (number.text === data.bill.number) number.text = today.number
  Object.assign(data.bill, { createtime: today.createtime, number: today.number })
  data.plug = withTime(plug)
  await calcPromoteData(bill)
}
