import { sleep } from '@/core/comDriver'
import { KVS_BILLTYPE_CHECK } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { atMost } from '@/core/platform/atMost'
import type { BillCache } from '@/data'
import { look, PAGE_CLOSED, type Form } from '@/framework'
import { getBillName } from '@/trade'
import type { BaseBill, BillForm } from './BaseBill'
import { findOwnBill } from './findOwnBill'
import { note, noteOf, notesAt, noteTold, onTheirWay, placeOf, type SentBill } from './sentBills'
import { isClosed } from './written'

/** How long who begins anew waits for that: within this time a bill is looked for. */
const PATIENCE = 20_000

/** The new pages that still look for what was left, and whether they had anything to tell. */
const looking = new WeakMap<BillForm, Promise<boolean>>()

/** The bills without an answer whose end nobody has heard yet, but for those with one of the numbers `own`. */
const untold = (billtype: number, own: string[]) =>
  notesAt(placeOf(billtype)).filter(({ isTold, number }) => !isTold && !own.includes(number))

/**
 * A new bill for the same partner as one without an answer may be that very one, entered once more: it waits until that
 * is known, and where there was something to tell the operator decides anew. `own` are the numbers of the bill itself.
 */
export async function hearFirst(
  form: BillForm,
  billtype: number,
  partner: number | undefined,
  own: string[],
) {
  const isLeft = () => untold(billtype, own).some(({ client_id }) => client_id === partner)
  if (!isLeft()) return
  let hasTold = await looking.get(form)
  // The look when the page was opened may have had no answer.
  if (isLeft()) hasTold = (await tellLostBills({ billtype, form }, own)) || hasTold
  if (!form.isOpen) throw new Error(PAGE_CLOSED)
  if (hasTold) throw new Error('此单据尚未提交，请核对后重新提交！')
  if (isLeft()) throw new Error('上次提交尚未完成，请稍后再试！')
}

/** What has become of a bill. While it is being saved nobody looks beside that. */
async function fateOf(place: string, bill: SentBill) {
  const { number } = bill
  const own = [...onTheirWay].find((one) => one.place === place && one.numbers.includes(number))
  const end = own?.saving.then(
    // A stock check that was to be finished is only saved by then.
    () => (bill.billtype === KVS_BILLTYPE_CHECK && isClosed(bill) ? 'unsure' : 'saved'),
    () => 'failed',
  )
  if (end) return (await atMost(end, PATIENCE)) ?? 'pending'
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
export async function settleLostSales(
  form: Pick<Form, 'lookFor' | 'read' | 'isOpen' | 'showTip'>,
  picked: BillCache,
): Promise<boolean> {
  const place = placeOf(picked.billtype)
  const bill = notesAt(place).find(({ lines }) => lines.length)
  if (!bill || !form.isOpen) return form.isOpen
  const fate = await form.read(() => form.lookFor(() => fateOf(place, bill)))
  if (!fate || !form.isOpen) return false
  if (fate === 'pending') {
    form.showTip('上次提交尚未完成，请稍后再试！')
    return false
  }
  // Its own save has settled it, or has left it to be looked for.
  if (fate !== 'saved' && fate !== 'failed') {
    const sold = noteOf(place, bill.number)?.lines ?? []
    // Who leaves it at that is still to look at it.
    note(place, bill.number, fate === 'unsure' ? { ...bill, lines: [] } : undefined)
    if (fate === 'found' || fate === 'unsure') picked.takeOut(sold)
  }
  if (fate === 'found')
    await new Promise<void>((resolve) => form.showTip('上次提交已成功！', 1, resolve))
  return settleLostSales(form, picked)
}

const SAVED = '已成功，请勿重复录入！'
const words: Record<string, string | undefined> = {
  saved: SAVED,
  found: SAVED,
  unsure: '可能已成功，请先查看！',
  pending: '尚未完成，请勿重复录入！',
}

/**
 * Tells who begins a bill anew what has become of those that were left without an answer. One for the same partner is
 * not sent before that.
 */
export function tellLostBills(page: Pick<BaseBill, 'billtype' | 'form'>, own: string[] = []) {
  const { form } = page
  const looks = tellFates(page, own).finally(() => looking.delete(form))
  looking.set(form, looks)
  return looks
}

/** Answers whether there was anything to tell. */
async function tellFates({ billtype, form }: Pick<BaseBill, 'billtype' | 'form'>, own: string[]) {
  const place = placeOf(billtype)
  const name = billtype === KVS_BILLTYPE_CHECK ? '盘点单' : getBillName(billtype)
  let hasTold = false
  for (const bill of untold(billtype, own)) {
    // Without an answer it is looked for again the next time.
    const fate = await atMost(
      look(() => fateOf(place, bill)),
      PATIENCE,
    ).catch(() => undefined)
    // Its own page tells that first, in the same place.
    if (fate === 'saved') await sleep(1500)
    if (!fate || !form.isOpen) break
    noteTold(place, bill.number)
    const told = words[String(fate)]
    if (!told) continue
    hasTold = true
    // Its words would stand over these.
    form.hideLoading()
    await lxapp.showError(`${name}${bill.number}上次提交${told}`)
  }
  return hasTold
}
