/**
 * This file finds out what has become of new bills and stock checks whose save got no response. The server may have
 * saved them. Then the user must not enter them again, and must not sell the same goods a second time from quick entry
 * (the page on which goods are collected for a bill).
 *
 * Before a new bill is sent, `rememberAndSave` stores it on the device (sentBills.ts). It is deleted there as soon as
 * the server's response tells whether it was saved. So the save of a bill that is still stored is either running or has
 * got no response. Such a bill stays stored until both of these are true:
 *
 * - The user knows whether it was saved. `showUnconfirmedBills` tells this when the user starts a new bill. Another
 *   bill for the same customer or supplier is not sent before that (`preventDuplicateBill`).
 * - If it was saved, its goods are removed from quick entry. `removeSoldGoods` does this before they can be sold again.
 */

import { sleep } from '@/core/comDriver'
import { KVS_BILLTYPE_CHECK } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { withTimeout } from '@/core/platform/timeout'
import type { BillCache } from '@/data'
import { lookUpOutcome, PAGE_CLOSED, type Form } from '@/framework'
import { getBillName } from '@/trade'
import type { BaseBill, BillForm } from './BaseBill'
import { findBillOnServer } from './findBillOnServer'
import {
  forgetSentBill,
  findSentBill,
  findRunningSave,
  loadSentBills,
  markUserInformed,
  sentBillsKey,
  storeWhileNeeded,
  type SentBill,
} from './sentBills'
import { isDraft } from './billContent'

/** How long to wait until it is known whether an earlier bill was saved (ms). */
const LOOKUP_TIMEOUT = 20_000

/** The pages on which `showUnconfirmedBills` is still running. Each promise resolves to whether a message was shown. */
const runningMessages = new WeakMap<BillForm, Promise<boolean>>()

/**
 * Returns the earlier bills of which the user does not know yet whether they were saved. The bill on the page itself,
 * which was sent under the numbers `ownNumbers`, is left out.
 */
const unconfirmedBills = (billtype: number, ownNumbers: string[]) =>
  loadSentBills(sentBillsKey(billtype)).filter(
    ({ isTold, number }) => !isTold && !ownNumbers.includes(number),
  )

/**
 * Keeps the user from creating the same bill twice. Must be called before a new bill is sent.
 *
 * For example, the user saves a sale to a customer, gets no response, and enters the same sale again. Then this
 * function shows whether the first sale was saved, and throws an error, so that the second one is not sent. If the user
 * saves it again after this message, it is sent.
 */
export async function preventDuplicateBill(
  form: BillForm,
  billtype: number,
  partnerId: number | undefined,
  ownNumbers: string[],
) {
  const hasUnconfirmedBills = () =>
    unconfirmedBills(billtype, ownNumbers).some(({ client_id }) => client_id === partnerId)
  if (!hasUnconfirmedBills()) return
  // The lookup that began when the page was opened may still be running. If it fails, the bills are looked up again.
  const hasShownOnOpening = await runningMessages.get(form)
  const hasShownNow =
    hasUnconfirmedBills() && (await showUnconfirmedBills({ billtype, form }, ownNumbers))
  if (!form.isOpen) throw new Error(PAGE_CLOSED)
  if (hasShownOnOpening || hasShownNow) throw new Error('此单据尚未提交，请核对后重新提交！')
  if (hasUnconfirmedBills()) throw new Error('上次提交尚未完成，请稍后再试！')
}

/** What is known about a bill whose save got no response. */
type SaveOutcome =
  /** The save request was still running, and has succeeded during the lookup. */
  | 'saved'
  /** The save request was still running, and has failed during the lookup. */
  | 'failed'
  /** The save request was still running when the lookup ended. */
  | 'pending'
  /** The bill was found on the server. */
  | 'found'
  /** The bill is not on the server. */
  | 'missing'
  /** The bill may have been saved. The user has to check. */
  | 'unsure'

/** Finds out whether an earlier bill was saved. Waits for its save request if that is still running. */
function findSaveOutcome(storageKey: string, bill: SentBill): Promise<SaveOutcome> {
  const runningSave = findRunningSave(storageKey, bill.number)
  return runningSave ? outcomeOfRunningSave(bill, runningSave) : outcomeOnServer(bill)
}

async function outcomeOfRunningSave(bill: SentBill, runningSave: Promise<unknown>) {
  // A stock check is posted by a second request after the save. It is not known here whether that has succeeded.
  const isPostedAfterSave = bill.billtype === KVS_BILLTYPE_CHECK && !isDraft(bill)
  const outcome = runningSave.then(
    () => (isPostedAfterSave ? 'unsure' : 'saved'),
    () => 'failed' as const,
  )
  const outcomeInTime = await withTimeout(outcome, LOOKUP_TIMEOUT)
  return outcomeInTime ?? 'pending'
}

async function outcomeOnServer(bill: SentBill) {
  const found = await findBillOnServer(bill)
  if (!found) return 'missing'
  if (found === 'unsure') return 'unsure'
  const isFoundAsDraft = isDraft({ billstate: found.billstate })
  const isPostingMissing = isFoundAsDraft && !isDraft(bill)
  return isPostingMissing ? 'unsure' : 'found'
}

/**
 * Removes the goods from quick entry that are already on a saved bill, so that they are not sold twice. Must be called
 * before a new bill is made from the goods in quick entry. Returns false if no new bill may be made now, because it is
 * not known whether an earlier one was saved.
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
  // A save that has ended during the lookup has already updated quick entry itself.
  const hasSaveEnded = outcome === 'saved' || outcome === 'failed'
  if (!hasSaveEnded) clearQuickEntryIfSaved(quickEntry, bill, outcome)
  if (outcome === 'found')
    await new Promise<void>((resolve) => form.showTip('上次提交已成功！', 1, resolve))
  // There may be more such bills. And if a save has just failed without a response, its bill must be looked up, too.
  return removeSoldGoods(form, quickEntry)
}

/** Removes the goods of an earlier bill from quick entry if that bill was saved, or may have been saved. */
function clearQuickEntryIfSaved(quickEntry: BillCache, bill: SentBill, outcome: unknown) {
  const storageKey = sentBillsKey(quickEntry.billtype)
  const soldLines = findSentBill(storageKey, bill.number)?.lines ?? []
  if (outcome === 'unsure') {
    // The bill stays stored, because the user still has to be told to check it.
    storeWhileNeeded(storageKey, { ...bill, lines: [] })
    quickEntry.removeGoods(soldLines)
    return
  }
  forgetSentBill(storageKey, bill.number)
  if (outcome === 'found') quickEntry.removeGoods(soldLines)
}

const ALREADY_SAVED = '已成功，请勿重复录入！'
/**
 * The end of the message about an earlier bill, by outcome. If the bill was not saved, there is no message: the user
 * can simply enter it again.
 */
const outcomeMessages: Record<string, string | undefined> = {
  saved: ALREADY_SAVED,
  found: ALREADY_SAVED,
  unsure: '可能已成功，请先查看！',
  pending: '尚未完成，请勿重复录入！',
}

/**
 * Looks up earlier bills whose save got no response, and shows a message about each that was or may have been saved.
 * Called when the user starts a new bill. Returns whether any message was shown.
 */
export function showUnconfirmedBills(
  page: Pick<BaseBill, 'billtype' | 'form'>,
  ownNumbers: string[] = [],
) {
  const { form } = page
  const messages = showSentBillOutcomes(page, ownNumbers).finally(() =>
    runningMessages.delete(form),
  )
  runningMessages.set(form, messages)
  return messages
}

async function showSentBillOutcomes(
  { billtype, form }: Pick<BaseBill, 'billtype' | 'form'>,
  ownNumbers: string[],
) {
  const storageKey = sentBillsKey(billtype)
  const name = billtype === KVS_BILLTYPE_CHECK ? '盘点单' : getBillName(billtype)
  let hasShownMessage = false
  for (const bill of unconfirmedBills(billtype, ownNumbers)) {
    // If this fails or takes too long, the bill is looked up again when the user starts or saves the next new bill.
    const outcome = await withTimeout(
      lookUpOutcome(() => findSaveOutcome(storageKey, bill)),
      LOOKUP_TIMEOUT,
    ).catch(() => undefined)
    // The save has just succeeded, and its success message is still on the screen. Without this pause, the message
    // below would replace it at once.
    if (outcome === 'saved') await sleep(1500)
    if (!outcome || !form.isOpen) break
    markUserInformed(storageKey, bill.number)
    const message = outcomeMessages[String(outcome)]
    if (!message) continue
    hasShownMessage = true
    // The loading toast would cover the message.
    form.hideLoading()
    await lxapp.showError(`${name}${bill.number}上次提交${message}`)
  }
  return hasShownMessage
}
