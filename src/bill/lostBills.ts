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
  markReported,
  runningSaves,
  notesKeyOf,
  type SentBill,
} from './sentBills'
import { isClosed } from './billContent'

/** How long who begins anew waits for that: within this time a bill is looked for. */
const LOOKUP_TIMEOUT = 20_000

/** The new pages that still look for what was left, and whether they had anything to tell. */
const runningReports = new WeakMap<BillForm, Promise<boolean>>()

/** The bills without an answer whose end nobody has heard yet, but for those with one of the numbers `own`. */
const unreportedBills = (billtype: number, own: string[]) =>
  loadNotes(notesKeyOf(billtype)).filter(({ isTold, number }) => !isTold && !own.includes(number))

/**
 * A new bill for the same partner as one without an answer may be that very one, entered once more: it waits until that
 * is known, and where there was something to tell the operator decides anew. `own` are the numbers of the bill itself.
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
  let hasReported = await runningReports.get(form)
  // The look when the page was opened may have had no answer.
  if (hasUnreported())
    hasReported = (await reportUnconfirmedBills({ billtype, form }, ownNumbers)) || hasReported
  if (!form.isOpen) throw new Error(PAGE_CLOSED)
  if (hasReported) throw new Error('此单据尚未提交，请核对后重新提交！')
  if (hasUnreported()) throw new Error('上次提交尚未完成，请稍后再试！')
}

/** What has become of a bill. While it is being saved nobody looks beside that. */
async function outcomeOf(storageKey: string, bill: SentBill) {
  const { number } = bill
  const runningSave = [...runningSaves].find(
    (one) => one.place === storageKey && one.numbers.includes(number),
  )
  const saveOutcome = runningSave?.saving.then(
    // A stock check that was to be finished is only saved by then.
    () => (bill.billtype === KVS_BILLTYPE_CHECK && isClosed(bill) ? 'unsure' : 'saved'),
    () => 'failed',
  )
  if (saveOutcome) return (await withTimeout(saveOutcome, LOOKUP_TIMEOUT)) ?? 'pending'
  const found = await findOwnBill(bill)
  if (!found) return 'missing'
  if (found === 'unsure') return found
  // Of one that was to be posted only the draft may be there.
  return isClosed({ billstate: found.billstate }) || !isClosed(bill) ? 'found' : 'unsure'
}

/**
 * Looks whether goods were sold without an answer; then they leave what quick entry has collected. Answers whether
 * what is left can be sold now.
 */
export async function removeSoldGoods(
  form: Pick<Form, 'findEarlierResult' | 'read' | 'isOpen' | 'showTip'>,
  quickEntry: BillCache,
): Promise<boolean> {
  const storageKey = notesKeyOf(quickEntry.billtype)
  const bill = loadNotes(storageKey).find(({ lines }) => lines.length)
  if (!bill || !form.isOpen) return form.isOpen
  const outcome = await form.read(() => form.findEarlierResult(() => outcomeOf(storageKey, bill)))
  if (!outcome || !form.isOpen) return false
  if (outcome === 'pending') {
    form.showTip('上次提交尚未完成，请稍后再试！')
    return false
  }
  // Its own save has settled it, or has left it to be looked for.
  if (outcome !== 'saved' && outcome !== 'failed') {
    const soldLines = findNote(storageKey, bill.number)?.lines ?? []
    // Who leaves it at that is still to look at it.
    updateNote(storageKey, bill.number, outcome === 'unsure' ? { ...bill, lines: [] } : undefined)
    if (outcome === 'found' || outcome === 'unsure') quickEntry.removeGoods(soldLines)
  }
  if (outcome === 'found')
    await new Promise<void>((resolve) => form.showTip('上次提交已成功！', 1, resolve))
  return removeSoldGoods(form, quickEntry)
}

const ALREADY_SAVED = '已成功，请勿重复录入！'
const outcomeMessages: Record<string, string | undefined> = {
  saved: ALREADY_SAVED,
  found: ALREADY_SAVED,
  unsure: '可能已成功，请先查看！',
  pending: '尚未完成，请勿重复录入！',
}

/**
 * Tells who begins a bill anew what has become of those that were left without an answer. One for the same partner is
 * not sent before that.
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

/** Answers whether there was anything to tell. */
async function reportOutcomes(
  { billtype, form }: Pick<BaseBill, 'billtype' | 'form'>,
  ownNumbers: string[],
) {
  const storageKey = notesKeyOf(billtype)
  const name = billtype === KVS_BILLTYPE_CHECK ? '盘点单' : getBillName(billtype)
  let hasReported = false
  for (const bill of unreportedBills(billtype, ownNumbers)) {
    // Without an answer it is looked for again the next time.
    const outcome = await withTimeout(
      lookUpOutcome(() => outcomeOf(storageKey, bill)),
      LOOKUP_TIMEOUT,
    ).catch(() => undefined)
    // Its own page tells that first, in the same place.
    if (outcome === 'saved') await sleep(1500)
    if (!outcome || !form.isOpen) break
    markReported(storageKey, bill.number)
    const message = outcomeMessages[String(outcome)]
    if (!message) continue
    hasReported = true
    // Its words would stand over these.
    form.hideLoading()
    await lxapp.showError(`${name}${bill.number}上次提交${message}`)
  }
  return hasReported
}
