import { getCookieKey } from '@/core/appDriver'
import { getCookie, setCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { getBillList } from '@/server'
import type { BillPacket } from '@/server/contract'
import { getBillName } from '@/trade'
import type { BaseBill } from './BaseBill'
import { findOwnBill } from './findOwnBill'

/** A new bill on its way to the server. */
type NewBill = Pick<BillPacket, 'billtype' | 'number' | 'createtime'>

const placeOf = (billtype: number) => `${getCookieKey()}bill_sent_${billtype}`

/** The new bills whose answer may still come. */
const onTheirWay = new Set<NewBill['number']>()

/** Notes on the device which new bill is being saved, until the server has answered: it may be left before. */
export function noteNewBill({ billtype, number, createtime }: NewBill) {
  onTheirWay.add(number)
  setCookie(placeOf(billtype), { billtype, number, createtime })
}

/** No answer to a bill comes any more. */
export const stopWaiting = ({ number }: NewBill) => void onTheirWay.delete(number)

/** What has become of a bill is known, and was told. */
export function forgetNewBill({ billtype, number }: NewBill) {
  const noted = getCookie(placeOf(billtype)) as NewBill | null
  if (noted?.number === number) setCookie(placeOf(billtype), null)
}

/** Tells who begins a bill anew that the last one, which was left without an answer, has been saved. */
export async function tellLostBill({ billtype, form }: BaseBill) {
  const noted = getCookie(placeOf(billtype)) as NewBill | null
  if (!noted || onTheirWay.has(noted.number)) return
  // Without an answer it is looked for again the next time.
  const found = await findOwnBill(getBillList, noted).catch(() => undefined)
  if (!found || found === 'unsure' || !form.isOpen) return
  forgetNewBill(noted)
  await lxapp.showError(`${getBillName(billtype)}${noted.number}上次提交已成功，请勿重复录入！`)
}
