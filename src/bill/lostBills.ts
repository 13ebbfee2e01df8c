/**
 * New bills and stock checks whose save got no response. They may exist on the server, so the user must not enter them
 * again, or sell the same goods from quick entry a second time.
 *
 * Before `saveWithNote` sends a new bill, it stores a note about it on the device (sentBills.ts). The note is deleted
 * when the save succeeds, or when its first attempt is refused. A note that is still there belongs to a save that is
 * running or unconfirmed. It is kept until two things are settled:
 *
 * - The user knows the outcome. `reportUnconfirmedBills` looks it up and shows it when a new bill is opened. No other
 *   bill for the same partner is sent before that (`reportEarlierBillsFirst`).
 * - The goods of the bill are removed from quick entry. `removeSoldGoods` does this before the user can sell them
 *   again.
 */

import { sleep } from '@/core/comDriver'
import { KVS_BILLTYPE_CHECK } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { withTimeout } from '@/core/platform/timeout'
import type { BillCache } from '@/data'
import { lookUpOutcome, PAGE_CLOSED, type Form } from '@/framework'
import { getBillName } from '@/trade'
import type { BaseBill, BillForm } from './BaseBill'
import { findOwnBill } from './findOwnBill'
import {
  updateNote,
  findNote,
  loadNotes,
  markBillReported,
  findRunningSave,
  notesKeyOf,
  type SentBill,
} from './sentBills'
import { isClosed } from './billContent'

/** How long a new bill waits for the outcome of an earlier one. */
const LOOKUP_TIMEOUT = 20_000

/** Pages that are still reporting earlier bills. The result is whether there was anything to report. */
const runningReports = new WeakMap<BillForm, Promise<boolean>>()

/** Unconfirmed bills whose outcome the user does not know yet. Bills with one of `ownNumbers` are left out. */
const unreportedBills = (billtype: number, ownNumbers: string[]) =>
  loadNotes(notesKeyOf(billtype)).filter(
    ({ isTold, number }) => !isTold && !ownNumbers.includes(number),
  )

/**
 * Must run before a new bill is sent. If an earlier bill for the same partner is unconfirmed, the user may be entering
 * it a second time. So the outcome of the earlier bill is shown first, and the new bill is not sent. The user can then
 * decide whether to save it again. `ownNumbers` are the numbers of the new bill itself.
 */
export async function reportEarlierBillsFirst(
  form: BillForm,
  billtype: number,
  partnerId: number | undefined,
  ownNumbers: string[],
) {
  const hasUnreported = () =>
    unreportedBills(billtype, ownNumbers).some(({ client_id }) => client_id === partnerId)
  if (!hasUnreported()) return
  const wasReportedOnOpening = await runningReports.get(form)
  // The lookup when the page was opened may have failed.
  const wasReportedNow =
    hasUnreported() && (await reportUnconfirmedBills({ billtype, form }, ownNumbers))
  if (!form.isOpen) throw new Error(PAGE_CLOSED)
  if (wasReportedOnOpening || wasReportedNow) throw new Error('此单据尚未提交，请核对后重新提交！')
  if (hasUnreported()) throw new Error('上次提交尚未完成，请稍后再试！')
}

/**
 * The outcome of an earlier save. 'saved', 'failed' and 'pending' come from a save that is still running. Otherwise the
 * bill is looked up on the server: 'found', 'missing' or 'unsure'.
 */
async function outcomeOf(storageKey: string, bill: SentBill) {
  const runningSave = findRunningSave(storageKey, bill.number)
  if (runningSave) {
    const outcome = runningSave.then(
      () => outcomeAfterSave(bill),
      () => 'failed' as const,
    )
    return (await withTimeout(outcome, LOOKUP_TIMEOUT)) ?? 'pending'
  }
  const found = await findOwnBill(bill)
  if (!found) return 'missing'
  if (found === 'unsure') return 'unsure'
  // If the bill should have been posted but only its draft exists, the outcome is unsure.
  const isOnlyDraft = isClosed(bill) && !isClosed({ billstate: found.billstate })
  return isOnlyDraft ? 'unsure' : 'found'
}

/** A stock check is posted by a second command after the save. Whether that command was carried out is unknown. */
const outcomeAfterSave = (bill: SentBill) =>
  bill.billtype === KVS_BILLTYPE_CHECK && isClosed(bill) ? 'unsure' : 'saved'

/**
 * Removes goods from quick entry that were already sold by an unconfirmed bill. Returns whether the remaining goods can
 * be sold now.
 */
export async function removeSoldGoods(
  form: Pick<Form, 'findEarlierResult' | 'read' | 'isOpen' | 'showTip'>,
  quickEntry: BillCache,
): Promise<boolean> {
  const storageKey = notesKeyOf(quickEntry.billtype)
  if (!form.isOpen) return false
  const bill = loadNotes(storageKey).find(({ lines }) => lines.length)
  if (!bill) return true
  const outcome = await form.read(() => form.findEarlierResult(() => outcomeOf(storageKey, bill)))
  if (!outcome || !form.isOpen) return false
  if (outcome === 'pending') {
    form.showTip('上次提交尚未完成，请稍后再试！')
    return false
  }
  // After 'saved' and 'failed' the save itself has updated its note. If a note with goods is still there, the call
  // below looks it up on the server.
  const isNoteUpdated = outcome === 'saved' || outcome === 'failed'
  if (!isNoteUpdated) removeGoodsOfBill(quickEntry, bill, outcome)
  if (outcome === 'found')
    await new Promise<void>((resolve) => form.showTip('上次提交已成功！', 1, resolve))
  return removeSoldGoods(form, quickEntry)
}

/** Removes the goods of this bill from quick entry, unless the lookup has shown that it was not saved. */
function removeGoodsOfBill(quickEntry: BillCache, bill: SentBill, outcome: unknown) {
  const storageKey = notesKeyOf(quickEntry.billtype)
  const soldLines = findNote(storageKey, bill.number)?.lines ?? []
  const isUnsure = outcome === 'unsure'
  // If the outcome stays unsure, the note is kept without its goods: the user still has to be told to check this bill.
  updateNote(storageKey, bill.number, isUnsure ? { ...bill, lines: [] } : undefined)
  if (outcome === 'found' || isUnsure) quickEntry.removeGoods(soldLines)
}

const ALREADY_SAVED = '已成功，请勿重复录入！'
const outcomeMessages: Record<string, string | undefined> = {
  saved: ALREADY_SAVED,
  found: ALREADY_SAVED,
  unsure: '可能已成功，请先查看！',
  pending: '尚未完成，请勿重复录入！',
}

/**
 * Shows the outcome of unconfirmed bills when the user starts a new one. `reportEarlierBillsFirst` waits for this
 * report.
 */
export function reportUnconfirmedBills(
  page: Pick<BaseBill, 'billtype' | 'form'>,
  ownNumbers: string[] = [],
) {
  const { form } = page
  const report = reportOutcomes(page, ownNumbers).finally(() => runningReports.delete(form))
  runningReports.set(form, report)
  return report
}

/** Shows the outcome of each unconfirmed bill. Returns whether there was anything to show. */
async function reportOutcomes(
  { billtype, form }: Pick<BaseBill, 'billtype' | 'form'>,
  ownNumbers: string[],
) {
  const storageKey = notesKeyOf(billtype)
  const name = billtype === KVS_BILLTYPE_CHECK ? '盘点单' : getBillName(billtype)
  let hasReported = false
  for (const bill of unreportedBills(billtype, ownNumbers)) {
    // If this lookup fails or takes too long, the bill is looked up again next time.
    const outcome = await withTimeout(
      lookUpOutcome(() => outcomeOf(storageKey, bill)),
      LOOKUP_TIMEOUT,
    ).catch(() => undefined)
    // The bill's own page shows its success message first; this message would replace it.
    if (outcome === 'saved') await sleep(1500)
    if (!outcome || !form.isOpen) break
    markBillReported(storageKey, bill.number)
    const message = outcomeMessages[String(outcome)]
    if (!message) continue
    hasReported = true
    // The loading toast would cover the message.
    form.hideLoading()
    await lxapp.showError(`${name}${bill.number}上次提交${message}`)
  }
  return hasReported
}
