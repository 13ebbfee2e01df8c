import { getCookieKey } from '@/core/appDriver'
import { getCookie, setCookie } from '@/core/comDriver'
import { KVS_BILLTYPE_CHECK } from '@/core/constants'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { atMost } from '@/core/platform/atMost'
import type { BillCache, CartItem } from '@/data'
import { look, type Command, type Form } from '@/framework'
import { getNumber } from '@/server'
import type { BillPacket } from '@/server/contract'
import { getBillName } from '@/trade'
import type { BaseBill } from './BaseBill'
import { findOwnBill } from './findOwnBill'

/** A new bill or stock check that was sent, noted on the device until it is known what has become of it. */
interface SentBill extends Pick<BillPacket, 'billtype' | 'number' | 'createtime'> {
  /** The goods of quick entry in it. */
  lines: CartItem[]
  /** Its operator has heard of it; only its goods are still to be settled. */
  isTold?: boolean
}

const placeOf = (billtype: number) => `${getCookieKey()}bill_cache_${billtype}_sent`

/** The notes of a kind of bills. Devices may still hold a single one in place of a list. */
const notesAt = (place: string) => [getCookie(place) ?? []].flat() as SentBill[]

/** Takes the note of a number away, or puts another one there. */
function note(place: string, number: string, bill?: SentBill) {
  const others = notesAt(place).filter((other) => other.number !== number)
  setCookie(place, others.concat(bill ?? []))
}

function noteTold(place: string, number: string) {
  const bill = notesAt(place).find((other) => other.number === number)
  note(place, number, bill?.lines.length ? { ...bill, isTold: true } : undefined)
}

/** The bills that are being saved, also when their pages were left. */
const onTheirWay = new Set<{ place: string; bill: SentBill; saving: Promise<unknown> }>()

/** How long who begins anew waits for the bill before: within that time it is looked for. */
const PATIENCE = 20_000

/**
 * Saves a bill or stock check. A new one is noted meanwhile: its page may be left, or the phone may end the client,
 * and it would be entered once more. Its goods leave what quick entry has collected.
 */
export function saveNoted<Made>(
  {
    form,
    picked,
    taken = [],
  }: Pick<BaseBill, 'form'> & Partial<Pick<BaseBill, 'picked' | 'taken'>>,
  packet: Pick<BillPacket, 'billid' | 'billtype' | 'number' | 'createtime'>,
  command: Command<Made>,
) {
  const { billid, billtype, number, createtime } = packet
  const place = placeOf(billtype)
  const bill: SentBill = { billtype, number, createtime, lines: taken }
  const wasSent = notesAt(place).some((other) => other.number === number)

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
      note(place, bill.number)
      picked?.takeOut(taken)
      return saved
    } catch (error) {
      const isRefused = !(error instanceof NoAnswer)
      // An earlier try may be there all the same.
      if (isRefused && !wasSent) note(place, bill.number)
      // Who has left the page reads that now.
      if (!isRefused && !form.isOpen) noteTold(place, bill.number)
      throw error
    }
  }
  const saving = save().finally(() => onTheirWay.delete(sent))
  const sent = { place, bill, saving }
  onTheirWay.add(sent)
  return saving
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
  const selling = [...onTheirWay].filter((sent) => sent.place === place && sent.bill.lines.length)
  const ends = Promise.allSettled(selling.map(({ saving }) => saving))
  if (selling.length && !(await form.read(() => atMost(ends, PATIENCE)))) {
    if (form.isOpen) form.showTip('上次提交尚未完成，请稍后再试！')
    return false
  }
  for (const bill of notesAt(place).filter(({ lines }) => lines.length)) {
    const find = async () => (await findOwnBill(bill)) ?? false
    const found = await form.read(() => form.lookFor(find))
    if (found === undefined || !form.isOpen) return false
    note(place, bill.number)
    if (found && found !== 'again') picked.takeOut(bill.lines)
    if (found && typeof found === 'object')
      await new Promise<void>((resolve) => form.showTip('上次提交已成功！', 1, resolve))
  }
  return form.isOpen
}

const SAVED = '已成功，请勿重复录入！'

/** Tells who begins a bill anew what has become of those that were left without an answer. */
export async function tellLostBills({ billtype, form }: Pick<BaseBill, 'billtype' | 'form'>) {
  const place = placeOf(billtype)
  const name = billtype === KVS_BILLTYPE_CHECK ? '盘点单' : getBillName(billtype)
  for (const bill of notesAt(place).filter(({ isTold }) => !isTold)) {
    const { number } = bill
    const sent = [...onTheirWay].find((one) => one.place === place && one.bill.number === number)
    // Without an answer it is looked for again the next time.
    const fate = await (sent ? endOf(sent.saving) : traceOf(bill)).catch(() => undefined)
    if (fate === undefined || !form.isOpen) return
    noteTold(place, number)
    if (fate) await lxapp.showError(`${name}${number}上次提交${fate}`)
  }
}

/** How a save ends, in words; a failure has its own. */
const endOf = async (saving: Promise<unknown>) => {
  const end = saving.then(
    () => SAVED,
    () => '',
  )
  return (await atMost(end, PATIENCE)) ?? '尚未完成，请勿重复录入！'
}

/** What a look for a bill finds, in words. */
async function traceOf(bill: SentBill) {
  const found = await look(() => findOwnBill(bill))
  if (found === 'unsure') return '可能已成功，请先查看！'
  return found ? SAVED : ''
}
