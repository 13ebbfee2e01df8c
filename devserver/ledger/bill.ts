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
export const postedState = (billtype: number) => bookingRules[billtype]?.from ?? c.BILL_STATE_OVER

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
  from?: number
  /** Its total is what the partner owes (1) or is owed (-1); absent where no partner is concerned. */
  debt?: 1 | -1
  /** Its goods come in (1), go out (-1) or change their place (0). */
  goods?: 1 | -1 | 0
  /** The kinds of accounts that stand against the price of the goods, and against their cost. */
  income?: number
  cost?: number
  /** The kind of account that keeps the debt, where it is not the partner's usual one. */
  owed?: number
  /** The freight is the partner's to pay. */
  freight?: true
}

/** Against a price paid stands the cost of what came in; what a return leaves over is the difference. */
const buying = { income: c.ACCOUNT_TYPE_BUY_DIFF, cost: c.ACCOUNT_TYPE_BUY_DIFF }
const selling = { income: c.ACCOUNT_TYPE_SALE_INCOME, cost: c.ACCOUNT_TYPE_SALE_COST }

export const bookingRules: Record<number, BookingRule | undefined> = {
  [c.KVS_BILLTYPE_BUY]: { debt: -1, goods: 1, ...buying },
  [c.KVS_BILLTYPE_BUY_BACK]: { debt: 1, goods: -1, ...buying },
  [c.KVS_BILLTYPE_SALE]: { debt: 1, goods: -1, ...selling },
  [c.KVS_BILLTYPE_SALE_BACK]: { debt: -1, goods: 1, ...selling },
  [c.KVS_BILLTYPE_RETAIL]: { debt: 1, goods: -1, ...selling },
  [c.KVS_BILLTYPE_RETAIL_BACK]: { debt: -1, goods: 1, ...selling },
  // The customer owes an order from its approval; its goods leave with its deliveries.
  [c.PLQ_ORDER_BILLTYPE]: {
    from: c.BILL_STATE_CHECKED,
    debt: 1,
    income: c.ACCOUNT_TYPE_SALE_INCOME,
    freight: true,
  },
  [c.PLQ_OUT_BILLTYPE]: {
    from: c.BILL_STATE_STOCKED,
    goods: -1,
    cost: c.ACCOUNT_TYPE_SALE_COST,
  },
  [c.KVS_BILLTYPE_ALLOT]: { goods: 0 },
  [c.KVS_BILLTYPE_LOSE]: { goods: -1, cost: c.ACCOUNT_TYPE_LOSE },
  [c.KVS_BILLTYPE_GET]: { goods: 1, cost: c.ACCOUNT_TYPE_GET },
  [c.KVS_BILLTYPE_CARD_CHANGE]: { goods: -1, cost: c.ACCOUNT_TYPE_CARD_CHANGE },
  [c.KVS_BILLTYPE_GATHER]: { debt: -1 },
  [c.KVS_BILLTYPE_PAY]: { debt: 1 },
  [c.KVS_BILLTYPE_INCOME]: { debt: 1 },
  [c.KVS_BILLTYPE_EXPENSE]: { debt: -1 },
  [c.KVS_BILLTYPE_RECHARGE]: { debt: -1, owed: c.ACCOUNT_TYPE_CLIENT_BALANCE },
  [c.KVS_BILLTYPE_SAVE_RECHARGE]: { debt: -1, owed: c.ACCOUNT_TYPE_SAVE },
  // What a customer pays for an order, and sends back of it.
  [c.PLQ_GATHER_BILLTYPE]: { debt: -1 },
  [c.PLQ_BACK_BILLTYPE]: { debt: -1, goods: 1, ...selling },
}
