/**
 * New bills and stock checks whose save got no response. They may exist on the server. Then the user must not enter them
 * again, or sell the same goods a second time from quick entry (the page on which goods are collected for a bill).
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
  forgetSentBill,
  findSentBill,
  findRunningSave,
  loadSentBills,
  markUserInformed,
  sentBillsKey,
  storeSentBill,
  type SentBill,
} from './sentBills'
import { isClosed } from './billContent'

/** How long a new bill waits for the outcome of an earlier one. */
const LOOKUP_TIMEOUT = 20_000

/** The running reports about earlier bills, by the page that shows them. Each returns whether it has shown anything. */
const unfinishedMessages = new WeakMap<BillForm, Promise<boolean>>()

/** The earlier bills whose outcome the user does not know yet. `ownNumbers` are the numbers of the present bill. */
const unreportedBills = (billtype: number, ownNumbers: string[]) =>
  loadSentBills(sentBillsKey(billtype)).filter(
    ({ isTold, number }) => !isTold && !ownNumbers.includes(number),
  )

/**
 * Keeps the user from creating the same bill twice. Must run before a new bill is sent.
 *
 * For example, the user saves a sale to a customer, gets no response, and enters the same sale again. Then this function
 * shows what has become of the first sale and throws an error, so that the second one is not sent. The user can compare
 * both and save again if they are different sales.
 */
export async function preventDuplicateBill(
  form: BillForm,
  billtype: number,
  partnerId: number | undefined,
  ownNumbers: string[],
) {
  const hasUnreportedBills = () =>
    unreportedBills(billtype, ownNumbers).some(({ client_id }) => client_id === partnerId)
  if (!hasUnreportedBills()) return
  // The page looks up earlier bills when it opens. This may still be running.
  let hasShownOutcome = await unfinishedMessages.get(form)
  const hasFailedOnOpening = hasUnreportedBills()
  if (hasFailedOnOpening) {
    const hasShownMore = await showUnconfirmedBills({ billtype, form }, ownNumbers)
    hasShownOutcome ||= hasShownMore
  }
  if (!form.isOpen) throw new Error(PAGE_CLOSED)
  if (hasShownOutcome) throw new Error('此单据尚未提交，请核对后重新提交！')
  const hasLookupFailed = hasUnreportedBills()
  if (hasLookupFailed) throw new Error('上次提交尚未完成，请稍后再试！')
}

/**
 * Finds out whether an earlier bill was saved. If its save is still running, the result is 'saved', 'failed' or, after
 * 20 seconds, 'pending'. Otherwise the bill is looked up on the server, and the result is 'found' or 'missing'. It is
 * 'unsure' if the server has a bill with the same number but another time or total, or only a draft of a posted bill.
 */
async function findSaveOutcome(storageKey: string, bill: SentBill) {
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
  const isOnlyDraft = isClosed(bill) && !isClosed({ billstate: found.billstate })
  return isOnlyDraft ? 'unsure' : 'found'
}

/**
 * After a stock check is saved, a second command posts it. Whether that command was carried out is not known here, hence
 * 'unsure'.
 */
const outcomeAfterSave = (bill: SentBill) =>
  bill.billtype === KVS_BILLTYPE_CHECK && isClosed(bill) ? 'unsure' : 'saved'

/**
 * Removes goods from quick entry that may already be on a saved bill. Call this before the goods in quick entry are
 * sold. Returns whether they can be sold now. They cannot if the outcome of an earlier bill could not be found out.
 */
export async function removeSoldGoods(
  form: Pick<Form, 'findEarlierResult' | 'read' | 'isOpen' | 'showTip'>,
  quickEntry: BillCache,
): Promise<boolean> {
  const storageKey = sentBillsKey(quickEntry.billtype)
  if (!form.isOpen) return false
  const bill = loadSentBills(storageKey).find(({ lines }) => lines.length)
  if (!bill) return true
  const outcome = await form.read(() =>
    form.findEarlierResult(() => findSaveOutcome(storageKey, bill)),
  )
  if (!outcome || !form.isOpen) return false
  if (outcome === 'pending') {
    form.showTip('上次提交尚未完成，请稍后再试！')
    return false
  }
  // 'saved' and 'failed' mean that a save was still running and has ended now. That save has already updated the note,
  // and after a success also removed the goods.
  const hasSaveEnded = outcome === 'saved' || outcome === 'failed'
  if (!hasSaveEnded) removeGoodsIfSaved(quickEntry, bill, outcome)
  if (outcome === 'found')
    await new Promise<void>((resolve) => form.showTip('上次提交已成功！', 1, resolve))
  // Continue with the next bill, or with the same one if its note still contains goods.
  return removeSoldGoods(form, quickEntry)
}

/** Removes the goods of this bill from quick entry, unless the lookup has shown that it was not saved. */
function removeGoodsIfSaved(quickEntry: BillCache, bill: SentBill, outcome: unknown) {
  const storageKey = sentBillsKey(quickEntry.billtype)
  const soldLines = findSentBill(storageKey, bill.number)?.lines ?? []
  const isUnsure = outcome === 'unsure'
  // The user still has to be told to check an unsure bill, so its note is kept, but without the goods.
  if (isUnsure) storeSentBill(storageKey, { ...bill, lines: [] })
  else forgetSentBill(storageKey, bill.number)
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
 * Shows what has become of earlier bills whose save got no response. Called when the user starts a new bill. Returns
 * whether there was anything to show.
 */
export function showUnconfirmedBills(
  page: Pick<BaseBill, 'billtype' | 'form'>,
  ownNumbers: string[] = [],
) {
  const { form } = page
  const report = showBillOutcomes(page, ownNumbers).finally(() => unfinishedMessages.delete(form))
  unfinishedMessages.set(form, report)
  return report
}

async function showBillOutcomes(
  { billtype, form }: Pick<BaseBill, 'billtype' | 'form'>,
  ownNumbers: string[],
) {
  const storageKey = sentBillsKey(billtype)
  const name = billtype === KVS_BILLTYPE_CHECK ? '盘点单' : getBillName(billtype)
  let hasReported = false
  for (const bill of unreportedBills(billtype, ownNumbers)) {
    // If this lookup fails or takes too long, the bill is looked up again next time.
    const outcome = await withTimeout(
      lookUpOutcome(() => findSaveOutcome(storageKey, bill)),
      LOOKUP_TIMEOUT,
    ).catch(() => undefined)
    // The page that has just saved the bill shows a success message. Without this pause, the message below would replace
    // it at once.
    if (outcome === 'saved') await sleep(1500)
    if (!outcome || !form.isOpen) break
    markUserInformed(storageKey, bill.number)
    const message = outcomeMessages[String(outcome)]
    if (!message) continue
    hasReported = true
    // The loading toast would cover the message.
    form.hideLoading()
    await lxapp.showError(`${name}${bill.number}上次提交${message}`)
  }
  return hasReported
}
