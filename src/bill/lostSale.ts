import { getCookie, setCookie } from '@/core/comDriver'
import { atMost } from '@/core/platform/atMost'
import type { BillCache, CartItem } from '@/data'
import type { Form } from '@/framework'
import type { BillPacket } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { findOwnBill } from './findOwnBill'
import { forgetNewBill } from './lostBill'

/** A bill on its way to the server, with the goods of quick entry in it. */
type LostSale = Pick<BillPacket, 'billtype' | 'number' | 'createtime'> & { lines: CartItem[] }

/** How long a further bill waits for the one before. */
const PATIENCE = 15_000

/** The bills with goods of quick entry that are being saved, by where the goods are kept. */
const selling = new Map<string, Promise<unknown>>()

/** Saves a bill; nobody is offered its goods until that has ended, also when the bill was left. */
export function sell({ picked }: BaseBill, save: () => Promise<unknown>) {
  const saving = save()
  if (picked?.place) selling.set(picked.place, saving)
  return saving
}

const placeOf = ({ place }: BillCache) => `${place}_sent`

/**
 * Notes on the device what is being sold out of quick entry, until the server has answered: the bill may be
 * left, or the phone may end the client, and the goods would be sold once more.
 */
export function noteSale({ picked, taken }: BaseBill, packet?: BillPacket) {
  if (!picked?.place) return
  const { billtype, number, createtime } = packet ?? {}
  setCookie(placeOf(picked), packet ? { billtype, number, createtime, lines: taken } : null)
}

/**
 * Looks whether goods were sold without an answer; then they leave the collection. Answers whether what is left
 * can be sold now.
 */
export async function settleLostSale(
  form: Pick<Form, 'lookFor' | 'read' | 'isOpen' | 'showTip'>,
  picked: BillCache,
): Promise<boolean> {
  const saving = selling.get(picked.place)
  if (saving && !(await form.read(() => atMost(Promise.allSettled([saving]), PATIENCE)))) {
    if (form.isOpen) form.showTip('上次提交尚未完成，请稍后再试！')
    return false
  }
  const lost = getCookie(placeOf(picked)) as LostSale | null
  if (!lost) return form.isOpen
  const look = async () => {
    const found = await findOwnBill(lost)
    return found === 'unsure' ? found : !!found
  }
  const trace = await form.read(() => form.lookFor(look))
  if (trace === undefined || !form.isOpen) return false
  if (trace === true || trace === 'unsure') picked.takeOut(lost.lines)
  setCookie(placeOf(picked), null)
  forgetNewBill(lost)
  if (trace === true)
    await new Promise<void>((resolve) => form.showTip('上次提交已成功！', 1, resolve))
  return form.isOpen
}
