/**
 * This file finds out whether new bills and stock checks were saved although no response arrived. Without this, the
 * user might enter a saved bill again, or sell its goods again from quick entry (the page on which goods are collected
 * for a bill).
 *
 * Before a new bill is sent, `storeOnDeviceAndSave` stores it on the device (sentBills.ts). The stored bill is deleted
 * as soon as a response tells whether the bill was saved. If no response arrives, it is kept until both are true:
 *
 * - The user knows whether the bill was saved. `showUnconfirmedBills` shows this when the user starts a new bill. Until
 *   then, `preventDuplicateBill` stops other bills for the same customer or supplier.
 * - If the bill was saved, its goods are removed from quick entry. `removeSoldGoods` does this before they can be sold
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

/** How long the client tries to find out whether an earlier bill was saved (ms). */
const LOOKUP_TIMEOUT = 20_000

/** The running calls of `showUnconfirmedBills`, by page. Each promise tells whether a message was shown. */
const runningMessages = new WeakMap<BillForm, Promise<boolean>>()

/**
 * Returns the stored bills whose outcome the user does not know yet, without the bill on this page. `ownNumbers`
 * contains all numbers under which the bill on this page was or will be sent.
 */
const unconfirmedBills = (billtype: number, ownNumbers: string[]) =>
  loadSentBills(sentBillsKey(billtype)).filter(
    ({ isTold, number }) => !isTold && !ownNumbers.includes(number),
  )

/**
 * Warns users who may be entering the same bill a second time. Must be called before a new bill is sent.
 *
 * For example, the user saves a sale to a customer, gets no response, and enters the same sale again. If this function
 * finds the first sale on the server, a message says so, and an error stops the second sale. After this message, the
 * user can still save the second sale.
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
  // Opening this page has started `showUnconfirmedBills`. If that call is still running, wait for it first.
  const hasShownOnOpening = await runningMessages.get(form)
  const hasShownNow =
    hasUnconfirmedBills() && (await showUnconfirmedBills({ billtype, form }, ownNumbers))
  if (!form.isOpen) throw new Error(PAGE_CLOSED)
  if (hasShownOnOpening || hasShownNow) throw new Error('此单据尚未提交，请核对后重新提交！')
  if (hasUnconfirmedBills()) throw new Error('上次提交尚未完成，请稍后再试！')
}

/** What a lookup can find out about the save of an earlier bill. */
type SaveOutcome =
  /** The save was still running when the lookup began, and has succeeded since then. */
  | 'saved'
  /** The save was still running when the lookup began, and has failed since then. */
  | 'failed'
  /** The save is still running. */
  | 'pending'
  | 'found'
  | 'missing'
  /** The bill may have been saved. The user has to check. */
  | 'unsure'

/** Finds out whether an earlier bill was saved. Waits for its save request if that is still running. */
function findSaveOutcome(storageKey: string, bill: SentBill): Promise<SaveOutcome> {
  const runningSave = findRunningSave(storageKey, bill.number)
  return runningSave ? outcomeOfRunningSave(bill, runningSave) : outcomeOnServer(bill)
}

async function outcomeOfRunningSave(bill: SentBill, runningSave: Promise<unknown>) {
  // A stock check is posted by a second request after the save. The outcome of that request is not known here.
  const isPostedAfterSave = bill.billtype === KVS_BILLTYPE_CHECK && !isDraft(bill)
  const outcomeAfterSave = isPostedAfterSave ? 'unsure' : 'saved'
  const outcome = runningSave.then(
    () => outcomeAfterSave,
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
 * Removes goods from quick entry that are already on a saved bill, so that they are not sold twice. Call this before
 * making a new bill from quick entry. Returns false if no new bill may be made yet, because the outcome of an earlier
 * one is unknown.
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
  // If the save has ended during this lookup, `storeOnDeviceAndSave` has already removed any sold goods.
  const hasSaveEnded = outcome === 'saved' || outcome === 'failed'
  if (!hasSaveEnded) applyLookupOutcome(quickEntry, bill, outcome)
  if (outcome === 'found')
    await new Promise<void>((resolve) => form.showTip('上次提交已成功！', 1, resolve))
  // Continue with the next stored bill, or with the same one if its save has just failed without a response.
  return removeSoldGoods(form, quickEntry)
}

/** Handles the outcome of an earlier bill: if it was or may have been saved, removes its goods from quick entry. */
function applyLookupOutcome(quickEntry: BillCache, bill: SentBill, outcome: unknown) {
  const storageKey = sentBillsKey(quickEntry.billtype)
  const sentLines = findSentBill(storageKey, bill.number)?.lines ?? []
  if (outcome === 'unsure') {
    // The bill stays stored, but without its goods, until the user is told to check it.
    storeWhileNeeded(storageKey, { ...bill, lines: [] })
    quickEntry.removeGoods(sentLines)
  } else {
    forgetSentBill(storageKey, bill.number)
    if (outcome === 'found') quickEntry.removeGoods(sentLines)
  }
}

const ALREADY_SAVED = '已成功，请勿重复录入！'
/**
 * For each outcome, how the message about an earlier bill ends. If the bill was not saved, there is no message: the
 * user can simply enter the bill again.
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
    // If the save has only just succeeded, its success message is still visible. Do not replace it at once.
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
