import { F2F, S2I } from '@/core/comDriver'
import {
  BILL_STATE_CANCEL,
  BILL_STATE_DRAFT,
  BILL_STATE_OVER,
  DECIMAL_SUMTO,
} from '@/core/constants'
import { hasSameContent } from '@/core/compareRecords'
import type { BillFields, BillPacket, BillRecord, MoneyDetail, WareFields } from '@/server/contract'

/** A bill loaded from the server (`BillRecord`) or sent to it (`BillPacket`). */
export type BillContent = BillRecord | BillPacket

type Field = keyof BillFields | keyof WareFields | keyof MoneyDetail

/**
 * Whether a field of a bill or its rows is compared to find out whether the bill was saved, or changed by others.
 * Prices and the tax rates of rows are not compared, because they follow from the quantities and amounts.
 */
const isCompared: Record<Field, boolean> = {
  ...{ number: true, createtime: true, paydate: true, todate: true },
  ...{ memo: true, comment: true, summary: true, serial: true },
  ...{ client_id: true, person_id: true, branch_id: true, account_id: true, account: false },
  ...{ stock_in_id: true, stock_out_id: true, position_in_id: true, position_out_id: true },
  ...{ express_id: true, express_account_id: true, expresssumto: true, expressdirpaysumto: true },
  ...{ receivecompany: true, receivelinkman: true, receivetel: true, receiveareacode: true },
  ...{ receiveprovince: true, receivecity: true, receivecounty: true, receiveaddress: true },
  ...{ defdiscount: true, deftax: true, discount: true, discountsumto: true, cutsumto: true },
  ...{ chargesumto: true, prefersumto: true, prefercouponsumto: true, billsumto: true },
  ...{ orientation: true, ware_id: true, prop_value_id: true, unitno: true, quantity: true },
  ...{ sumto: true, taxation: true },
  ...{ blocknumber: true, productdate: true, expiredate: true, provider_id: true },

  ...{ warequantity: false, waresumto: false, paysumto: false, balancesumto: false },
  ...{ id: false, out_id: false, order_detail_id: false, state: false, promote_id: false },
  ...{ unitrate: false, barcode: false, originquantity: false, originunitno: false },
  ...{ batch_id: false, pricetype: false, price: false, discountprice: false },
  ...{ taxrate: false, taxprice: false, taxsumto: false, costprice: false, costsumto: false },
}
/** If these fields are equal, a bill on the server counts as the one that was sent. */
const comparedFields = [
  ...Object.keys(isCompared).filter((field) => isCompared[field as Field]),
  ...['billstate', 'detail', 'express_no', 'card_id', 'settle', 'settle_bill_id'],
]

/** If these fields were sent empty, they are not compared: the server fills them in or keeps their old values. */
const serverFilledFields = [
  ...['branch_id', 'defdiscount', 'deftax', 'discount', 'settle'],
  ...['provider_id', 'expiredate'],
]

function comparableContent(bill: BillContent): unknown {
  const jsonOfComparedFields = JSON.stringify(toCommonFormat(bill), comparedFields)
  return JSON.parse(jsonOfComparedFields)
}

/** Returns a copy of a bill in a common format, because sent and loaded bills have different field names. */
function toCommonFormat(bill: BillContent) {
  const packet = bill as BillPacket
  const record = bill as BillRecord
  return {
    ...bill,
    express_no: record.express_no ?? packet.expressno,
    card_id: packet.card_id ?? record.card?.id,
    billstate: comparableState(bill),
    // The total is sent unrounded, but the server may store it with two decimals.
    billsumto: F2F(bill.billsumto, DECIMAL_SUMTO),
    settle: bill.settle?.map(({ settle_bill_id, sumto }) => ({ settle_bill_id, sumto })),
  }
}

/**
 * Returns the state of a bill for comparing: draft, cancelled or posted. All other states count as posted, because the
 * server may move a posted bill on to another state by itself.
 */
function comparableState({ billstate }: BillContent) {
  const state = S2I(billstate)
  const countsAsPosted = state !== BILL_STATE_DRAFT && state !== BILL_STATE_CANCEL
  return countsAsPosted ? BILL_STATE_OVER : state
}

export const isDraft = ({ billstate }: { billstate?: unknown }) =>
  S2I(billstate) === BILL_STATE_DRAFT

/** Only bills that were sent have the field `billid`. Loaded bills have `id` instead. */
const isPacket = (bill: BillContent): bill is BillPacket => 'billid' in bill

/** Whether the bill on the server (`found`) has the same content as one that was sent or loaded earlier (`known`). */
export function matchesSentBill(found: BillContent, known: BillContent) {
  const wasSentAsNew = isPacket(known) && !known.billid
  // Compare only the state: posting can change the rest, and `findBillOnServer` has checked number, time and total.
  const mayBeChangedByPosting = wasSentAsNew && !isDraft(found)
  if (mayBeChangedByPosting) return comparableState(found) === comparableState(known)
  const filledByServer = isPacket(known) ? serverFilledFields : []
  return hasSameContent(comparableContent(found), comparableContent(known), filledByServer)
}
