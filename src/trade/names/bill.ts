/*
 * Turns the numeric codes of bills into the Chinese names that the user sees. Types come from an
 * ordered list, while states and payment states are looked up in two steps: the type of the bill
 * selects a table, then the state selects the name in it. Codes go through `S2I` first, and a code
 * without a name gives an empty string, so callers can show the result directly.
 */
import { S2I } from '@/core/comDriver'
import {
  BILL_STATE_CANCEL,
  BILL_STATE_CHECKED,
  BILL_STATE_DRAFT,
  BILL_STATE_FORCEOVER,
  BILL_STATE_OVER,
  BILL_STATE_RECEIVED,
  BILL_STATE_RED,
  BILL_STATE_SENDED,
  BILL_STATE_STOCKED,
  BILL_STATE_TEMP,
  KVS_BILLTYPE_ACCOUNT,
  KVS_BILLTYPE_ALLOT,
  KVS_BILLTYPE_BUY,
  KVS_BILLTYPE_BUY_BACK,
  KVS_BILLTYPE_CARD_CHANGE,
  KVS_BILLTYPE_CASH_COUPON_RECHARGE,
  KVS_BILLTYPE_EXPENSE,
  KVS_BILLTYPE_FUND_ADD,
  KVS_BILLTYPE_FUND_DEC,
  KVS_BILLTYPE_GATHER,
  KVS_BILLTYPE_GET,
  KVS_BILLTYPE_INCOME,
  KVS_BILLTYPE_LOSE,
  KVS_BILLTYPE_PAY,
  KVS_BILLTYPE_PAYABLE_ADD,
  KVS_BILLTYPE_PAYABLE_DEC,
  KVS_BILLTYPE_PREFER_COUPON_RECHARGE,
  KVS_BILLTYPE_RECEIVE_ADD,
  KVS_BILLTYPE_RECEIVE_DEC,
  KVS_BILLTYPE_RECHARGE,
  KVS_BILLTYPE_RETAIL,
  KVS_BILLTYPE_RETAIL_BACK,
  KVS_BILLTYPE_SALE,
  KVS_BILLTYPE_SALE_BACK,
  KVS_BILLTYPE_SAVE_RECHARGE,
  PAY_STATE_ALL_PAY,
  PAY_STATE_NO_PAY,
  PAY_STATE_PART_PAY,
  PLQ_BACK_BILLTYPE,
  PLQ_BALANCE_CASH_BILLTYPE,
  PLQ_GATHER_BILLTYPE,
  PLQ_ORDER_BILLTYPE,
  PLQ_OUT_BILLTYPE,
  PLQ_POINT_CASH_BILLTYPE,
  PLQ_REFUND_BILLTYPE,
} from '@/core/constants'

/** The types of bills, in the order in which the user sees them. */
const billTypes: [id: number, name: string][] = [
  [PLQ_ORDER_BILLTYPE, '订货单'],
  [PLQ_BACK_BILLTYPE, '订货退货单'],
  [PLQ_OUT_BILLTYPE, '出库单'],
  [KVS_BILLTYPE_BUY, '采购单'],
  [KVS_BILLTYPE_BUY_BACK, '采购退货单'],
  [KVS_BILLTYPE_PAY, '付款单'],
  [KVS_BILLTYPE_SALE, '销售单'],
  [KVS_BILLTYPE_RETAIL, '零售单'],
  [KVS_BILLTYPE_SALE_BACK, '销售退货单'],
  [KVS_BILLTYPE_RETAIL_BACK, '零售退货单'],
  [KVS_BILLTYPE_GATHER, '收款单'],
  [KVS_BILLTYPE_RECHARGE, '充值单'],
  [KVS_BILLTYPE_SAVE_RECHARGE, '储值卡充值单'],
  [KVS_BILLTYPE_CASH_COUPON_RECHARGE, '代金券充值单'],
  [KVS_BILLTYPE_PREFER_COUPON_RECHARGE, '优惠券充值单'],
  [KVS_BILLTYPE_EXPENSE, '费用单'],
  [KVS_BILLTYPE_LOSE, '报损单'],
  [KVS_BILLTYPE_GET, '报溢单'],
  [KVS_BILLTYPE_CARD_CHANGE, '积分兑换单'],
  [KVS_BILLTYPE_ALLOT, '调拨单'],
  [KVS_BILLTYPE_FUND_ADD, '资金增加单'],
  [KVS_BILLTYPE_FUND_DEC, '资金减少单'],
  [KVS_BILLTYPE_ACCOUNT, '会计凭证'],
  [KVS_BILLTYPE_INCOME, '收入单'],
  [KVS_BILLTYPE_RECEIVE_ADD, '应收款增加单'],
  [KVS_BILLTYPE_RECEIVE_DEC, '应收款减少单'],
  [KVS_BILLTYPE_PAYABLE_ADD, '应付款增加单'],
  [KVS_BILLTYPE_PAYABLE_DEC, '应付款减少单'],
]

/**
 * Builds new objects on each call, so a caller can change or extend the result without affecting
 * `billTypes`.
 */
export const getBillTypes = () => billTypes.map(([id, name]) => ({ id, name }))

/**
 * `===` does not convert types, so a code that arrives as text needs `S2I` to match the numeric
 * ids.
 */
export const getBillName = (billtype: unknown) =>
  billTypes.find(([id]) => id === S2I(billtype))?.[1] ?? ''

type Names = Record<number, string | undefined>

/**
 * These names are also the basis for returns and outbound bills in `statesOf`, so a change here
 * affects those too, except for the states they override.
 */
const orderStates: Names = {
  [BILL_STATE_TEMP]: '未保存',
  [BILL_STATE_DRAFT]: '待审核',
  [BILL_STATE_CHECKED]: '待出库',
  [BILL_STATE_STOCKED]: '待发货',
  [BILL_STATE_SENDED]: '待收货',
  [BILL_STATE_RECEIVED]: '已收货',
  [BILL_STATE_CANCEL]: '已取消',
  [BILL_STATE_OVER]: '已完成',
  [BILL_STATE_FORCEOVER]: '强制完成',
}

/**
 * For bills about money, the same codes have other names: `BILL_STATE_OVER` is "已确认" here, but
 * "已完成" for orders and "已审核" in `otherStates`.
 */
const moneyStates: Names = {
  [BILL_STATE_DRAFT]: '待确认',
  [BILL_STATE_CANCEL]: '已取消',
  [BILL_STATE_OVER]: '已确认',
}

const otherStates: Names = {
  [BILL_STATE_TEMP]: '未保存',
  [BILL_STATE_DRAFT]: '待审核',
  [BILL_STATE_OVER]: '已审核',
  [BILL_STATE_RED]: '已红冲',
}

/** The names of the states for each type of bill from the ordering app. All other types use `otherStates`. */
const statesOf: Record<number, Names | undefined> = {
  [PLQ_ORDER_BILLTYPE]: orderStates,
  [PLQ_BACK_BILLTYPE]: { ...orderStates, [BILL_STATE_CHECKED]: '待发货' },
  [PLQ_OUT_BILLTYPE]: {
    ...orderStates,
    [BILL_STATE_TEMP]: undefined,
    [BILL_STATE_FORCEOVER]: undefined,
  },
  [PLQ_GATHER_BILLTYPE]: moneyStates,
  [PLQ_REFUND_BILLTYPE]: moneyStates,
  [PLQ_POINT_CASH_BILLTYPE]: moneyStates,
  [PLQ_BALANCE_CASH_BILLTYPE]: moneyStates,
}

export function getBillStateName(billtype: unknown, billstate: unknown) {
  // The fallback to `otherStates` applies to the whole table, not to single states. An outbound
  // bill with `BILL_STATE_TEMP` therefore gets an empty name, although `otherStates` has one: its
  // own table exists and sets this state to undefined.
  const stateNames = statesOf[S2I(billtype)] ?? otherStates
  return stateNames[S2I(billstate)] ?? ''
}

/**
 * Only orders and their returns have payment names. Returns use the same codes, but speak of
 * refunds: `PAY_STATE_ALL_PAY` is "已付款" for an order and "已退款" for a return.
 */
const payStates: Record<number, Names | undefined> = {
  [PLQ_ORDER_BILLTYPE]: {
    [PAY_STATE_NO_PAY]: '未付款',
    [PAY_STATE_PART_PAY]: '部分付款',
    [PAY_STATE_ALL_PAY]: '已付款',
  },
  [PLQ_BACK_BILLTYPE]: {
    [PAY_STATE_NO_PAY]: '未退款',
    [PAY_STATE_PART_PAY]: '部分退款',
    [PAY_STATE_ALL_PAY]: '已退款',
  },
}

/**
 * The second `?.` is needed for bill types without a table. They give an empty string instead of
 * an error.
 */
export const getBillPayName = (billtype: unknown, paystate: unknown) =>
  payStates[S2I(billtype)]?.[S2I(paystate)] ?? ''
