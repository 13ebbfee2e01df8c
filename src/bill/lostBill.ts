import { getCookieKey } from '@/core/appDriver'
import { getCookie, setCookie } from '@/core/comDriver'
import { KVS_BILLTYPE_CHECK } from '@/core/constants'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import type { BillPacket } from '@/server/contract'
import { getBillName } from '@/trade'
import type { BaseBill } from './BaseBill'
import { findOwnBill } from './findOwnBill'

/** A new bill on its way to the server. */
type NewBill = Pick<BillPacket, 'billtype' | 'number' | 'createtime'>

const placeOf = (billtype: number) => `${getCookieKey()}bill_sent_${billtype}`

/** The new bills whose answer may still come. */
const onTheirWay = new Set<NewBill['number']>()

/** Sends a new bill, noted on the device until the server has answered: its page may be left before. */
export async function sendNew<Saved>(bill: NewBill, send: () => Promise<Saved>) {
  const { billtype, number, createtime } = bill
  const place = placeOf(billtype)
  onTheirWay.add(number)
  setCookie(place, { billtype, number, createtime })
  try {
    const saved = await send()
    forgetNewBill(bill, place)
    return saved
  } catch (error) {
    if (!(error instanceof NoAnswer)) forgetNewBill(bill, place)
    throw error
  } finally {
    onTheirWay.delete(number)
  }
}

/** What has become of a bill is known, and was told. */
export function forgetNewBill({ billtype, number }: NewBill, place = placeOf(billtype)) {
  const noted = getCookie(place) as NewBill | null
  if (noted?.number === number) setCookie(place, null)
}

/** Tells who begins a bill anew that the last one, which was left without an answer, has been saved. */
export async function tellLostBill({ billtype, form }: Pick<BaseBill, 'billtype' | 'form'>) {
  const noted = getCookie(placeOf(billtype)) as NewBill | null
  if (!noted || onTheirWay.has(noted.number)) return
  // Without an answer it is looked for again the next time.
  const found = await findOwnBill(noted).catch(() => undefined)
  if (!found || found === 'unsure' || !form.isOpen) return
  forgetNewBill(noted)
  const name = billtype === KVS_BILLTYPE_CHECK ? '盘点单' : getBillName(billtype)
  await lxapp.showError(`${name}${noted.number}上次提交已成功，请勿重复录入！`)
}
