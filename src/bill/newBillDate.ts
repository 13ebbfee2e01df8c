import { S2I } from '@/core/comDriver'
import { formatStampDate } from '@/core/filters'
import { getBillEdit } from '@/server'
import type { BillEdit } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import type { TimedPlug } from './BillState'
import { withServerTime } from './open'
import { calcPromoteData } from './rows/edit'

/** The server's time by now. The phone's date may be wrong, but it goes on while the phone sleeps. */
const serverTimeNow = ({ secondsAhead: ahead }: TimedPlug) => S2I(Date.now() / 1000 + ahead)

/** The first check of a day tells of it. A bill that has rows is of the day on which it got them. */
export async function updateDateOfEmptyBill(bill: BaseBill) {
  if (!bill.hasRows) await updateToToday(bill)
}

/** The first row may come before that check. */
export async function updateDateOnFirstRow(bill: BaseBill) {
  const { plug } = bill.data
  if (plug && formatStampDate(serverTimeNow(plug)) !== formatStampDate(plug.now))
    await updateToToday(bill)
}

/**
 * A new bill takes over date, number and promotions of today; what was typed or chosen on it stays. The date changes at
 * once: no save waits for the server.
 */
async function updateToToday(bill: BaseBill) {
  const { billtype, billid, data } = bill
  if (!data.bill || billid || bill.saved.knownContents.length) return
  const now = serverTimeNow(data.plug!)
  applyToday(bill, { ...data.bill, createtime: now }, { ...data.plug!, now })
  const today = await getBillEdit({ billtype, billid }).catch(() => undefined)
  // By now it may be another one, or on its way to the server.
  if (!today || bill.data !== data || bill.form.finishing || bill.saved.knownContents.length) return
  applyToday(bill, today.bill, withServerTime(today))
  await calcPromoteData(bill)
}

function applyToday({ data, controls }: BaseBill, today: BillEdit['bill'], plug: TimedPlug) {
  const { createtime, number } = controls
  if (createtime.stamp === data.bill!.createtime) createtime.stamp = today.createtime
  if (number.text === data.bill!.number) number.text = today.number
  Object.assign(data.bill!, { createtime: today.createtime, number: today.number })
  data.plug = plug
}
