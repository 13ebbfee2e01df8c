import { F2F, S2I } from '@/core/comDriver'
import {
  BILL_STATE_CANCEL,
  BILL_STATE_DRAFT,
  BILL_STATE_OVER,
  DECIMAL_SUMTO,
} from '@/core/constants'
import { hasSameContent } from '@/core/compareRecords'
import type { BillFields, BillPacket, BillRecord, MoneyDetail, WareFields } from '@/server/contract'

/** A bill as loaded from the server, or as sent to it. */
export type BillContent = BillRecord | BillPacket

type Field = keyof BillFields | keyof WareFields | keyof MoneyDetail

/**
 * Tells for each field of a bill and its rows whether the user enters it. The other fields are calculated, or the
 * server can change them. The type requires all fields here, so that a new one cannot be forgotten.
 */
const isUserInput: Record<Field, boolean> = {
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
/** The fields in which a bill on the server must be the same as the sent one. */
const comparedFields = [
  ...Object.keys(isUserInput).filter((field) => isUserInput[field as Field]),
  ...['billstate', 'detail', 'express_no', 'card_id', 'settle', 'settle_bill_id'],
]

/** Fields that are not compared if they were sent empty. The server then fills them in or keeps their old values. */
const serverFilledFields = [
  ...['branch_id', 'defdiscount', 'deftax', 'discount', 'settle'],
  ...['provider_id', 'expiredate'],
]

/** Returns only the fields of a bill that are compared, in the same form for sent and loaded bills. */
function comparableContent(bill: BillContent): unknown {
  // `JSON.stringify` leaves out all fields that are not in the list.
  const onlyComparedFields = JSON.stringify(withSameFieldNames(bill), comparedFields)
  return JSON.parse(onlyComparedFields)
}

/** Converts the fields that the server returns in another form than it receives them. */
function withSameFieldNames(bill: BillContent) {
  const sent = bill as BillPacket
  const loaded = bill as BillRecord
  return {
    ...bill,
    express_no: loaded.express_no ?? sent.expressno,
    card_id: sent.card_id ?? loaded.card?.id,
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
  return [BILL_STATE_DRAFT, BILL_STATE_CANCEL].includes(state) ? state : BILL_STATE_OVER
}

/** Only drafts can still be edited. */
export const isDraft = ({ billstate }: { billstate?: unknown }) =>
  S2I(billstate) === BILL_STATE_DRAFT

/** Whether a bill on the server has the same content as one that was sent or loaded earlier. */
export function matchesSentBill(found: BillContent, sent: BillContent) {
  // Only contents that were sent have a `billid`. Loaded ones have an `id`.
  const isPacket = 'billid' in sent
  const isNewBill = isPacket && !sent.billid
  // A new bill was found by its number, time and total, so it is the same bill. Its other fields may differ, because
  // the server fills some in when it posts the bill.
  if (isNewBill && !isDraft(found)) return comparableState(found) === comparableState(sent)
  const ignoredIfEmpty = isPacket ? serverFilledFields : []
  return hasSameContent(comparableContent(found), comparableContent(sent), ignoredIfEmpty)
}
