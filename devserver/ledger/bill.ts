import * as c from '@/core/constants'
import type {
  BillDetail,
  BillLogEntry,
  BillRecord,
  MoneyDetail,
  SettleRow,
  WareDetail,
} from '@/server/contract'

/** A bill as the server stores it. */
export interface Bill extends BillRecord {
  detail: BillDetail[]
  settle: SettleRow[]
  /** How an order is delivered, e.g. DELIVERY_EXPRESS. */
  deliverymode?: number
  /** The history of an order or a return, as its customer can read it. */
  journal?: BillLogEntry[]
}

/** The state that makes a bill of this type count as posted. */
export const postedState = (billtype: number) =>
  bookingRules[billtype]?.postedState ?? c.BILL_STATE_OVER

/** Whether a bill was cancelled, or reversed after posting. */
export const isWithdrawn = ({ billstate }: Bill) =>
  [c.BILL_STATE_CANCEL, c.BILL_STATE_RED].includes(billstate)

export const isPosted = (bill: Bill) =>
  bill.billstate >= postedState(bill.billtype) && !isWithdrawn(bill)

const isGoods = (row: BillDetail): row is WareDetail => 'ware_id' in row

export const goodsRowsOf = ({ detail }: Bill) => detail.filter(isGoods)
export const moneyRowsOf = ({ detail }: Bill) =>
  detail.filter((row): row is MoneyDetail => !isGoods(row))

/** The quantity of a row in base units. */
export const baseQuantity = ({ quantity, unitrate }: WareDetail) => quantity * unitrate

/** How posted bills of one type change the accounts and the stock. */
interface BookingRule {
  /** The state from which the bill counts as posted; BILL_STATE_OVER if absent. */
  postedState?: number
  /**
   * 1 if the total increases what the partner owes the company, -1 if it reduces this. Absent if the partner's debt
   * does not change.
   */
  debtSign?: 1 | -1
  /**
   * 1 if goods come into stock, -1 if they leave it, 0 if they move to another store. Absent if stock does not
   * change.
   */
  stockSign?: 1 | -1 | 0
  /** The account types booked against the price of the goods (`priceAccount`) and their cost (`costAccount`). */
  priceAccount?: number
  costAccount?: number
  /** The account type that holds the debt, if it is not the partner's usual one (see `debtAccountId`). */
  debtAccount?: number
  /** The total includes freight, which the partner pays. */
  addsFreight?: true
}

/**
 * Price and cost of a purchase cancel each other out in this account. If goods are returned at another price
 * than their cost, the difference stays there.
 */
const buying = {
  priceAccount: c.ACCOUNT_TYPE_BUY_DIFF,
  costAccount: c.ACCOUNT_TYPE_BUY_DIFF,
} satisfies BookingRule
const selling = {
  priceAccount: c.ACCOUNT_TYPE_SALE_INCOME,
  costAccount: c.ACCOUNT_TYPE_SALE_COST,
} satisfies BookingRule

export const bookingRules: Record<number, BookingRule | undefined> = {
  [c.KVS_BILLTYPE_BUY]: { debtSign: -1, stockSign: 1, ...buying },
  [c.KVS_BILLTYPE_BUY_BACK]: { debtSign: 1, stockSign: -1, ...buying },
  [c.KVS_BILLTYPE_SALE]: { debtSign: 1, stockSign: -1, ...selling },
  [c.KVS_BILLTYPE_SALE_BACK]: { debtSign: -1, stockSign: 1, ...selling },
  [c.KVS_BILLTYPE_RETAIL]: { debtSign: 1, stockSign: -1, ...selling },
  [c.KVS_BILLTYPE_RETAIL_BACK]: { debtSign: -1, stockSign: 1, ...selling },
  // The customer owes an order once it is approved. Its goods leave the stock with its deliveries.
  [c.PLQ_ORDER_BILLTYPE]: {
    postedState: c.BILL_STATE_CHECKED,
    debtSign: 1,
    priceAccount: c.ACCOUNT_TYPE_SALE_INCOME,
    addsFreight: true,
  },
  [c.PLQ_OUT_BILLTYPE]: {
    postedState: c.BILL_STATE_STOCKED,
    stockSign: -1,
    costAccount: c.ACCOUNT_TYPE_SALE_COST,
  },
  [c.KVS_BILLTYPE_ALLOT]: { stockSign: 0 },
  [c.KVS_BILLTYPE_LOSE]: { stockSign: -1, costAccount: c.ACCOUNT_TYPE_LOSE },
  [c.KVS_BILLTYPE_GET]: { stockSign: 1, costAccount: c.ACCOUNT_TYPE_GET },
  [c.KVS_BILLTYPE_CARD_CHANGE]: { stockSign: -1, costAccount: c.ACCOUNT_TYPE_CARD_CHANGE },
  [c.KVS_BILLTYPE_GATHER]: { debtSign: -1 },
  [c.KVS_BILLTYPE_PAY]: { debtSign: 1 },
  [c.KVS_BILLTYPE_INCOME]: { debtSign: 1 },
  [c.KVS_BILLTYPE_EXPENSE]: { debtSign: -1 },
  [c.KVS_BILLTYPE_RECHARGE]: { debtSign: -1, debtAccount: c.ACCOUNT_TYPE_CLIENT_BALANCE },
  [c.KVS_BILLTYPE_SAVE_RECHARGE]: { debtSign: -1, debtAccount: c.ACCOUNT_TYPE_SAVE },
  // A customer's payment for an order, and a return of ordered goods.
  [c.PLQ_GATHER_BILLTYPE]: { debtSign: -1 },
  [c.PLQ_BACK_BILLTYPE]: { debtSign: -1, stockSign: 1, ...selling },
}
