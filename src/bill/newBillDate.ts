import { S2I } from '@/core/comDriver'
import { formatStampDate } from '@/core/filters'
import { getBillEdit } from '@/server'
import type { BillEdit } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import type { TimedPlug } from './BillState'
import { withServerTime } from './open'
import { calcPromoteData } from './rows/edit'

/** The server's current time, calculated from the phone's clock and how wrong that was when the bill was loaded. */
const serverTimeNow = ({ secondsAhead }: TimedPlug) => S2I(Date.now() / 1000 + secondsAhead)

/** Updates the date of a new bill when another day begins. A bill with rows keeps the date on which they were added. */
export async function updateDateOfEmptyBill(bill: BaseBill) {
  if (!bill.hasRows) await updateNewBillToToday(bill)
}

/**
 * Updates the date of a bill to which the first row is added. After the phone has slept, the user may add a row before
 * the client has noticed that it is another day.
 */
export async function updateDateIfDayChanged(bill: BaseBill) {
  const { plug } = bill.data
  if (!plug) return
  const isNewDay = formatStampDate(serverTimeNow(plug)) !== formatStampDate(plug.now)
  if (isNewDay) await updateNewBillToToday(bill)
}

/**
 * Updates the date, number and promotions of a new bill to today. The date is set immediately, so that a save does not
 * have to wait for the server. The number follows when the server responds.
 */
async function updateNewBillToToday(bill: BaseBill) {
  const { billtype, billid, data } = bill
  const isSent = () => bill.saved.knownContents.length > 0
  if (!data.bill || billid || isSent()) return
  const now = serverTimeNow(data.plug!)
  const sameBillToday = { ...data.bill, createtime: now }
  takeOverDateAndNumber(bill, sameBillToday, { ...data.plug!, now })
  const newBill = await getBillEdit({ billtype, billid }).catch(() => undefined)
  // In the meantime another bill may have been opened here, or this one may have been sent.
  const isOtherBill = bill.data !== data
  if (!newBill || isOtherBill || bill.form.finishing || isSent()) return
  takeOverDateAndNumber(bill, newBill.bill, withServerTime(newBill))
  await calcPromoteData(bill)
}

/** Takes over the date and number of `today`. Values that the user has changed stay. */
function takeOverDateAndNumber(
  { data, controls }: BaseBill,
  today: BillEdit['bill'],
  plug: TimedPlug,
) {
  const { createtime, number } = controls
  if (createtime.stamp === data.bill!.createtime) createtime.stamp = today.createtime
  if (number.text === data.bill!.number) number.text = today.number
  Object.assign(data.bill!, { createtime: today.createtime, number: today.number })
  data.plug = plug
}
