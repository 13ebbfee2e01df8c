import { getCookieKey } from '@/core/appDriver'
import { getCookie, setCookie, sleep } from '@/core/comDriver'
import { KVS_BILLTYPE_CHECK } from '@/core/constants'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { atMost } from '@/core/platform/atMost'
import type { BillCache, CartItem } from '@/data'
import { look, PAGE_CLOSED, type Command, type Form } from '@/framework'
import { getNumber } from '@/server'
import type { BillPacket } from '@/server/contract'
import { getBillName } from '@/trade'
import type { BaseBill } from './BaseBill'
import { findOwnBill } from './findOwnBill'

/** A new bill or stock check that was sent, noted on the device until it is known what has become of it. */
interface SentBill extends Pick<BillPacket, 'billtype' | 'number' | 'createtime'> {
  /** The partner that it was made with. */
  client_id?: number
  /** The goods of quick entry in it. */
  lines: CartItem[]
  /** Its operator has heard of it; only its goods are still to be settled. */
  isTold?: boolean
}

const placeOf = (billtype: number) => `${getCookieKey()}bill_cache_${billtype}_sent`

/** The notes of a kind of bills. Devices may still hold a single one in place of a list. */
const notesAt = (place: string) => [getCookie(place) ?? []].flat() as SentBill[]

const noteOf = (place: string, number: string) =>
  notesAt(place).find((bill) => bill.number === number)

/** Takes the note of a number away, or puts another one there. */
function note(place: string, number: string, bill?: SentBill) {
  const others = notesAt(place).filter((other) => other.number !== number)
  setCookie(place, others.concat(bill ?? []))
}

function noteTold(place: string, number: string) {
  const bill = noteOf(place, number)
  note(place, number, bill?.lines.length ? { ...bill, isTold: true } : undefined)
}

/** The bills that are being saved, also after their pages were left, and how that ends. */
const onTheirWay = new Set<{ place: string; bill: SentBill; end: Promise<'saved' | 'failed'> }>()

/** How long who begins anew waits for that: within this time a bill is looked for. */
const PATIENCE = 20_000

type Page = Pick<BaseBill, 'form'> & Partial<Pick<BaseBill, 'picked' | 'taken' | 'sent'>>

/** The new pages that still look for what was left, and whether they had anything to tell. */
const looking = new WeakMap<Page['form'], Promise<boolean>>()

/**
 * A bill for the same partner as one that is still looked for may be that very one, entered once more: it waits, and
 * where there was something to tell the operator decides anew.
 */
async function hearFirst(form: Page['form'], { billtype, client_id }: SentPacket) {
  const looks = looking.get(form)
  const left = notesAt(placeOf(billtype)).filter(({ isTold }) => !isTold)
  if (!looks || !left.some((bill) => bill.client_id === client_id)) return
  const hasTold = await looks
  if (!form.isOpen) throw new Error(PAGE_CLOSED)
  if (hasTold) throw new Error('')
}

type SentPacket = Pick<BillPacket, 'billid' | 'billtype' | 'number' | 'createtime'> & {
  client_id?: number
}

/**
 * Saves a bill or stock check. A new one is noted meanwhile: its page may be left, or the phone may end the client,
 * and it would be entered once more. Its goods leave what quick entry has collected.
 */
export async function saveNoted<Made>(
  { form, picked, taken: lines = [], sent: earlier = [] }: Page,
  packet: SentPacket,
  command: Command<Made>,
) {
  await hearFirst(form, packet)
  const { billid, billtype, number, createtime, client_id } = packet
  const place = placeOf(billtype)
  const bill: SentBill = { billtype, number, createtime, client_id, lines }
  const wasSent = !!noteOf(place, number)

  const send = async (again: boolean) => {
    if (again && !billid) {
      // The number may be taken by now.
      packet.number = await getNumber(billtype, createtime)
      note(place, bill.number)
      bill.number = packet.number
    }
    if (!billid) note(place, bill.number, bill)
    return command.send(again)
  }
  const save = async () => {
    try {
      const saved = await form.sendOnce({ ...command, send })
      const sold = noteOf(place, bill.number)?.lines ?? lines
      // A draft out of the list may hold goods of quick entry: the next "下单" finds it and takes them out.
      const forget = picked ? note : noteTold
      // An earlier try may have gone out under another number.
      for (const { number } of [bill, ...earlier]) forget(place, number)
      picked?.takeOut(sold)
      return saved
    } catch (error) {
      const isRefused = !(error instanceof NoAnswer)
      // An earlier try may be there all the same.
      if (isRefused && !wasSent) note(place, bill.number)
      // Who has left the page reads that now.
      if (!isRefused && !form.isOpen) noteTold(place, bill.number)
      throw error
    } finally {
      onTheirWay.delete(sent)
    }
  }
  const saving = save()
  const end = saving.then(
    () => 'saved' as const,
    () => 'failed' as const,
  )
  const sent = { place, bill, end }
  onTheirWay.add(sent)
  return saving
}

/** What has become of a bill. While it is being saved nobody looks beside that. */
async function fateOf(place: string, bill: SentBill) {
  const sent = [...onTheirWay].find((one) => one.place === place && one.bill.number === bill.number)
  if (sent) return (await atMost(sent.end, PATIENCE)) ?? 'pending'
  const found = await findOwnBill(bill)
  return found === 'unsure' ? found : found ? 'found' : 'missing'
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
    const sold = noteOf(place, bill.number)?.lines ?? bill.lines
    note(place, bill.number)
    if (fate === 'found' || fate === 'unsure') picked.takeOut(sold)
  }
  if (fate === 'found')
    await new Promise<void>((resolve) => form.showTip('上次提交已成功！', 1, resolve))
  return settleLostSales(form, picked)
}

/** Goods that the operator takes out of quick entry by hand do not leave it once more with the bill they are in. */
export function followPicked(picked: BillCache) {
  const place = placeOf(picked.billtype)
  for (const bill of notesAt(place).filter(({ lines }) => lines.length))
    note(place, bill.number, { ...bill, lines: picked.left(bill.lines) })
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
export async function tellLostBills(page: Pick<BaseBill, 'billtype' | 'form'>) {
  const { form } = page
  const looks = tellFates(page)
  looking.set(form, looks)
  await looks.finally(() => looking.delete(form))
}

/** Answers whether there was anything to tell. */
async function tellFates({ billtype, form }: Pick<BaseBill, 'billtype' | 'form'>) {
  const place = placeOf(billtype)
  const name = billtype === KVS_BILLTYPE_CHECK ? '盘点单' : getBillName(billtype)
  let hasTold = false
  for (const bill of notesAt(place).filter(({ isTold }) => !isTold)) {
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
