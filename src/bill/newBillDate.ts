import { S2I } from '@/core/comDriver'
import { formatStampDate } from '@/core/filters'
import { getBillEdit } from '@/server'
import type { BillEdit } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import type { TimedPlug } from './BillState'
import { withServerTime } from './open'
import { calcPromoteData } from './rows/edit'

/** Returns the server's current time: the phone's clock plus the difference measured at the last load. */
const serverTimeNow = ({ serverSecondsAhead }: TimedPlug) =>
  S2I(Date.now() / 1000 + serverSecondsAhead)

/** Updates the date of a new bill without rows. Called when another day begins. */
export async function updateDateOfEmptyBill(bill: BaseBill) {
  if (!bill.hasRows) await updateNewBillToToday(bill)
}

/**
 * Updates the date of a new bill if another day has begun since the bill was loaded. Called when the first row is
 * added, because a phone that has slept may not have noticed the new day yet.
 */
export async function updateDateIfDayChanged(bill: BaseBill) {
  const { plug } = bill.data
  if (!plug) return
  const isNewDay = formatStampDate(serverTimeNow(plug)) !== formatStampDate(plug.now)
  if (isNewDay) await updateNewBillToToday(bill)
}

/** Whether the server may already have this new bill: `saved` remembers the versions that were sent. */
const wasSent = ({ saved }: BaseBill) => saved.knownContents.length > 0

/**
 * Updates the date, number and promotions of a new bill that was left open overnight. The new date is set at once, so
 * that the user can save without waiting for the server. The new number follows with the response.
 */
async function updateNewBillToToday(bill: BaseBill) {
  const isUnsentNewBill = bill.loaded && !bill.billid && !wasSent(bill)
  if (!isUnsentNewBill) return
  setTodaysDate(bill)
  await loadDateAndNumber(bill)
}

function setTodaysDate(bill: BaseBill) {
  const { bill: loadedBill, plug } = bill.data
  const now = serverTimeNow(plug!)
  const { number } = loadedBill!
  setDateAndNumber(bill, { createtime: now, number }, { ...plug!, now })
}

async function loadDateAndNumber(bill: BaseBill) {
  const { billtype, billid, data } = bill
  const newBill = await getBillEdit({ billtype, billid }).catch(() => undefined)
  const isSameBill = bill.data === data
  const canStillChange = isSameBill && !bill.form.finishing && !wasSent(bill)
  if (!newBill || !canStillChange) return
  setDateAndNumber(bill, newBill.bill, withServerTime(newBill))
  // Some promotions are only valid on certain days.
  await calcPromoteData(bill)
}

/** Sets the date and number of a new bill, except in fields that the user has changed. */
function setDateAndNumber(
  { data, controls }: BaseBill,
  { createtime, number }: Pick<BillEdit['bill'], 'createtime' | 'number'>,
  plug: TimedPlug,
) {
  const loadedBill = data.bill!
  const isDateUntouched = controls.createtime.stamp === loadedBill.createtime
  const isNumberUntouched = controls.number.text === loadedBill.number
  if (isDateUntouched) controls.createtime.stamp = createtime
  if (isNumberUntouched) controls.number.text = number
  Object.assign(loadedBill, { createtime, number })
  data.plug = plug
}
