import { getCookie, setCookie } from '@/core/comDriver'
import type { BillCache, CartItem } from '@/data'
import type { Form } from '@/framework'
import { getBillList } from '@/server'
import type { BillPacket } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { findOwnBill } from './findOwnBill'

/** A bill on its way to the server, with the goods of quick entry in it. */
type LostSale = Pick<BillPacket, 'billtype' | 'number' | 'createtime'> & { lines: CartItem[] }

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
  form: Pick<Form, 'trace' | 'read' | 'isOpen' | 'showTip'>,
  picked: BillCache,
): Promise<boolean> {
  const lost = getCookie(placeOf(picked)) as LostSale | null
  if (!lost) return true
  const look = async () => {
    const found = await findOwnBill(getBillList, lost)
    return found === 'unsure' ? found : !!found
  }
  const trace = await form.read(() => form.trace(look))
  if (trace === undefined || !form.isOpen) return false
  if (trace === true || trace === 'unsure') picked.takeOut(lost.lines)
  setCookie(placeOf(picked), null)
  if (trace === true)
    await new Promise<void>((resolve) => form.showTip('上次提交已成功！', 1, resolve))
  return form.isOpen
}
