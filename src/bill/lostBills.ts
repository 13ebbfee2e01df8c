/**
 * This file finds out what has become of new bills and stock checks whose save got no response. The server may have
 * saved them. Then the user must not enter them again, and must not sell the same goods a second time from quick entry
 * (the page on which goods are collected for a bill).
 *
 * Before a new bill is sent, `rememberAndSave` stores it on the device (sentBills.ts). After a successful save, it is
 * deleted from the device. It is also deleted if the server refuses the first attempt, because the bill does not exist
 * then. So the save of a bill that is still stored is either running or has got no response. Such a bill stays stored
 * until both of these are true:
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
 * Returns the earlier bills about which the user was not told yet. The bill on the page itself, which was sent under
 * the numbers `ownNumbers`, is left out.
 */
const unconfirmedBills = (billtype: number, ownNumbers: string[]) =>
  loadSentBills(sentBillsKey(billtype)).filter(
    ({ isTold, number }) => !isTold && !ownNumbers.includes(number),
  )

/**
 * Keeps the user from creating the same bill twice. Must be called before a new bill is sent.
 *
 * For example, the user saves a sale to a customer, gets no response, and enters the same sale again. Then this
 * function shows whether the first sale was saved, and throws an error, so that the second one is not sent. The user
 * can compare both and save again if they are different sales.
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
  // Opening the page has already started to look up earlier bills and to show the results. This may still be running.
  const hasShownOnOpening = await runningMessages.get(form)
  // If that lookup has failed, it is repeated now.
  const hasShownNow =
    hasUnconfirmedBills() && (await showUnconfirmedBills({ billtype, form }, ownNumbers))
  if (!form.isOpen) throw new Error(PAGE_CLOSED)
  if (hasShownOnOpening || hasShownNow) throw new Error('此单据尚未提交，请核对后重新提交！')
  const hasFailedAgain = hasUnconfirmedBills()
  if (hasFailedAgain) throw new Error('上次提交尚未完成，请稍后再试！')
}

/** What is known about a bill whose save got no response. */
type SaveOutcome =
  /** Its save was still running and has now succeeded. */
  | 'saved'
  /** Its save was still running and has now failed. */
  | 'failed'
  /** Its save is still running after `LOOKUP_TIMEOUT`. */
  | 'pending'
  /** The bill was found on the server. */
  | 'found'
  /** The bill is not on the server. */
  | 'missing'
  /** The bill may have been saved. The user has to check. */
  | 'unsure'

/** Finds out whether an earlier bill was saved: from its save, if that is still running, otherwise from the server. */
function findSaveOutcome(storageKey: string, bill: SentBill): Promise<SaveOutcome> {
  const runningSave = findRunningSave(storageKey, bill.number)
  return runningSave ? outcomeOfRunningSave(bill, runningSave) : outcomeOnServer(bill)
}

async function outcomeOfRunningSave(bill: SentBill, runningSave: Promise<unknown>) {
  // A stock check is posted by a second command after the save. It is not known here whether that has succeeded.
  const hasSecondCommand = bill.billtype === KVS_BILLTYPE_CHECK && !isDraft(bill)
  const outcome = runningSave.then(
    () => (hasSecondCommand ? 'unsure' : 'saved'),
    () => 'failed' as const,
  )
  return (await withTimeout(outcome, LOOKUP_TIMEOUT)) ?? 'pending'
}

async function outcomeOnServer(bill: SentBill) {
  const found = await findBillOnServer(bill)
  if (!found) return 'missing'
  if (found === 'unsure') return 'unsure'
  const wasSentAsPosted = !isDraft(bill)
  const isOnlyDraft = wasSentAsPosted && isDraft({ billstate: found.billstate })
  return isOnlyDraft ? 'unsure' : 'found'
}

/**
 * Removes the goods from quick entry that are already on a saved bill, so that they are not sold twice. Must be called
 * before a new bill is made from the goods in quick entry. Returns false if this must not be done now, because it could
 * not be found out whether an earlier bill was saved.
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
  // If the save was still running and has ended now, it has already removed the sold goods itself.
  const hasSaveEnded = outcome === 'saved' || outcome === 'failed'
  if (!hasSaveEnded) clearQuickEntryIfSaved(quickEntry, bill, outcome)
  if (outcome === 'found')
    await new Promise<void>((resolve) => form.showTip('上次提交已成功！', 1, resolve))
  // Look again: there may be more such bills, and a save that has just failed may have got no response either.
  return removeSoldGoods(form, quickEntry)
}

/** Removes the goods of an earlier bill from quick entry if that bill was saved, or may have been saved. */
function clearQuickEntryIfSaved(quickEntry: BillCache, bill: SentBill, outcome: unknown) {
  const storageKey = sentBillsKey(quickEntry.billtype)
  const soldLines = findSentBill(storageKey, bill.number)?.lines ?? []
  const mayBeSaved = outcome === 'unsure'
  // A bill that may have been saved stays stored without its goods, because the user still has to be told to check it.
  if (mayBeSaved) storeWhileNeeded(storageKey, { ...bill, lines: [] })
  else forgetSentBill(storageKey, bill.number)
  if (mayBeSaved || outcome === 'found') quickEntry.removeGoods(soldLines)
}

const ALREADY_SAVED = '已成功，请勿重复录入！'
/**
 * The messages about earlier bills, by outcome. Each follows the name and number of the bill. Without an entry here,
 * the bill was not saved and no message is needed.
 */
const outcomeMessages: Record<string, string | undefined> = {
  saved: ALREADY_SAVED,
  found: ALREADY_SAVED,
  unsure: '可能已成功，请先查看！',
  pending: '尚未完成，请勿重复录入！',
}

/**
 * Tells the user whether earlier bills were saved whose save got no response. Called when the user starts a new bill.
 * Returns whether any message was shown.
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
    // The page that has just saved the bill is showing its success message. Without this pause, the message below would
    // replace it at once.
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
