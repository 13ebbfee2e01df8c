import * as c from '@/core/constants'
import type {
  BillDetail,
  BillLogEntry,
  BillRecord,
  MoneyDetail,
  SettleRow,
  WareDetail,
} from '@/server/contract'

/** A bill as the server keeps it. */
export interface Bill extends BillRecord {
  detail: BillDetail[]
  settle: SettleRow[]
  /** How an order goes to its customer. */
  deliverymode?: number
  /** What its customer may read of what was done with it. */
  journal?: BillLogEntry[]
}

/** The state with which a bill enters the books. */
export const postedState = (billtype: number) =>
  bookingRules[billtype]?.postedState ?? c.BILL_STATE_OVER

/** Cancelled, or taken back after it was posted. */
export const isWithdrawn = ({ billstate }: Bill) =>
  [c.BILL_STATE_CANCEL, c.BILL_STATE_RED].includes(billstate)

export const isPosted = (bill: Bill) =>
  bill.billstate >= postedState(bill.billtype) && !isWithdrawn(bill)

const isGoods = (row: BillDetail): row is WareDetail => 'ware_id' in row

export const goodsRowsOf = ({ detail }: Bill) => detail.filter(isGoods)
export const moneyRowsOf = ({ detail }: Bill) =>
  detail.filter((row): row is MoneyDetail => !isGoods(row))

/** How many base units a row is about. */
export const baseQuantity = ({ quantity, unitrate }: WareDetail) => quantity * unitrate

/** What a posted bill of some kind does to the books. */
interface BookingRule {
  /** The state from which it counts, where that is not its end. */
  postedState?: number
  /** Its total is what the partner owes (1) or is owed (-1); absent where no partner is concerned. */
  debtSign?: 1 | -1
  /** Its goods come in (1), go out (-1) or change their place (0). */
  stockSign?: 1 | -1 | 0
  /** The kinds of accounts that stand against the price of the goods, and against their cost. */
  priceAccount?: number
  costAccount?: number
  /** The kind of account that keeps the debt, where it is not the partner's usual one. */
  debtAccount?: number
  /** The freight is the partner's to pay. */
  addsFreight?: true
}

/** Against a price paid stands the cost of what came in; what a return leaves over is the difference. */
const buying = { income: c.ACCOUNT_TYPE_BUY_DIFF, cost: c.ACCOUNT_TYPE_BUY_DIFF }
const selling = { income: c.ACCOUNT_TYPE_SALE_INCOME, cost: c.ACCOUNT_TYPE_SALE_COST }

export const bookingRules: Record<number, BookingRule | undefined> = {
  [c.KVS_BILLTYPE_BUY]: { debtSign: -1, stockSign: 1, ...buying },
  [c.KVS_BILLTYPE_BUY_BACK]: { debtSign: 1, stockSign: -1, ...buying },
  [c.KVS_BILLTYPE_SALE]: { debtSign: 1, stockSign: -1, ...selling },
  [c.KVS_BILLTYPE_SALE_BACK]: { debtSign: -1, stockSign: 1, ...selling },
  [c.KVS_BILLTYPE_RETAIL]: { debtSign: 1, stockSign: -1, ...selling },
  [c.KVS_BILLTYPE_RETAIL_BACK]: { debtSign: -1, stockSign: 1, ...selling },
  // The customer owes an order from its approval; its goods leave with its deliveries.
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
  // What a customer pays for an order, and sends back of it.
  [c.PLQ_GATHER_BILLTYPE]: { debtSign: -1 },
  [c.PLQ_BACK_BILLTYPE]: { debtSign: -1, stockSign: 1, ...selling },
}
