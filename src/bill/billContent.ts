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
 * Which fields of a bill and its rows the user enters. All others are calculated, or can be changed by the server.
 * Every field must be listed, so that a new one cannot be forgotten. Related fields share a line.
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
const comparedFields = [
  ...Object.keys(isUserInput).filter((field) => isUserInput[field as Field]),
  ...['billstate', 'detail', 'express_no', 'card_id', 'settle', 'settle_bill_id'],
]

/** Fields that are not compared if they were sent empty. The server may then fill them in or keep their old values. */
const serverFilledFields = [
  ...['branch_id', 'defdiscount', 'deftax', 'discount', 'settle'],
  ...['provider_id', 'expiredate'],
]

/** Returns the fields to compare. Those that the server returns in another form than it receives are converted. */
const comparableContent = (bill: BillContent): unknown => {
  const packet = bill as BillPacket
  const record = bill as BillRecord
  const content = {
    ...bill,
    express_no: record.express_no ?? packet.expressno,
    card_id: packet.card_id ?? record.card?.id,
    billstate: simplifiedStateOf(bill),
    // The total is sent unrounded, but the server may store it with two decimals.
    billsumto: F2F(bill.billsumto, DECIMAL_SUMTO),
    settle: bill.settle?.map(({ settle_bill_id, sumto }) => ({ settle_bill_id, sumto })),
  }
  // `JSON.stringify` leaves out all fields that are not in this list.
  return JSON.parse(JSON.stringify(content, comparedFields))
}

/**
 * Reduces the state to draft, cancelled or posted, because the server may change the state of a posted bill by itself.
 */
function simplifiedStateOf({ billstate }: BillContent) {
  const state = S2I(billstate)
  return [BILL_STATE_DRAFT, BILL_STATE_CANCEL].includes(state) ? state : BILL_STATE_OVER
}

/** Posted and cancelled bills cannot be changed any more. */
export const isClosed = ({ billstate }: { billstate?: unknown }) =>
  S2I(billstate) !== BILL_STATE_DRAFT

/**
 * Whether a bill on the server has the content that was sent, or that was loaded earlier. For a new bill that was
 * posted, only the state is compared: the bill was found by its number, and the server may have filled in fields.
 */
export function matchesSentBill(found: BillContent, sent: BillContent) {
  // Only contents that were sent have a `billid`. Loaded ones have an `id`.
  const isPacket = 'billid' in sent
  const isPostedNewBill = isPacket && !sent.billid && isClosed(found)
  if (isPostedNewBill) return simplifiedStateOf(found) === simplifiedStateOf(sent)
  const ignoredIfEmpty = isPacket ? serverFilledFields : []
  return hasSameContent(comparableContent(found), comparableContent(sent), ignoredIfEmpty)
}
