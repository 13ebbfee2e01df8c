/*
 * Turns the codes of a bill into Chinese labels and gives an empty text for a code without a
 * label. `formatBill` combines these lookups with those from `./bill` and stores the results in
 * the bill, while the other functions look up a single code.
 */
import { S2I } from '@/core/comDriver'
import {
  BILL_STATE_OVER,
  BILL_STATE_PRICEED,
  DELIVERY_EXPRESS,
  DELIVERY_GETSELF,
  DELIVERY_LOGIST,
  DELIVERY_OTHER,
  DELIVERY_SENDHOME,
  PLQ_BALANCE_CASH_BILLTYPE,
  PLQ_ORDER_BILLTYPE,
  PLQ_PAYMODE_ALIPAY,
  PLQ_PAYMODE_BALANCE,
  PLQ_PAYMODE_BANK,
  PLQ_PAYMODE_CASH,
  PLQ_PAYMODE_DEBIT,
  PLQ_PAYMODE_FACE,
  PLQ_PAYMODE_NO,
  PLQ_PAYMODE_POINT,
  PLQ_PAYMODE_WEIXIN,
  PLQ_POINT_CASH_BILLTYPE,
} from '@/core/constants'
import { formatStamp } from '@/core/filters'
import { getBillName, getBillPayName, getBillStateName } from './bill'

type Names = Record<number, string | undefined>

const payModes: Names = {
  [PLQ_PAYMODE_BALANCE]: '余额支付',
  [PLQ_PAYMODE_WEIXIN]: '微信',
  [PLQ_PAYMODE_ALIPAY]: '支付宝',
  [PLQ_PAYMODE_POINT]: '积分支付',
  [PLQ_PAYMODE_CASH]: '现金',
}

/**
 * Kept apart from `payModes` so that `getPayModeName` returns an empty text for these modes. Only
 * `getModeName` looks here first: mode 8 is '' in the former and '货到付款' in the latter.
 */
const unpaidModes: Names = {
  [PLQ_PAYMODE_NO]: '未付款订单',
  [PLQ_PAYMODE_DEBIT]: '我要挂帐',
  [PLQ_PAYMODE_FACE]: '货到付款',
}

/** Types of bills that transfer money to a customer's bank card. */
const payoutTypes = [PLQ_POINT_CASH_BILLTYPE, PLQ_BALANCE_CASH_BILLTYPE]

export function getPayModeName(paymode: unknown, billtype?: unknown) {
  const isBank = S2I(paymode) === PLQ_PAYMODE_BANK
  // A bank payment is named by its direction: mode 2 gives '银行卡' on the payout type 10006, but
  // '转账支付' on a sale of type 15004.
  if (isBank) return payoutTypes.includes(S2I(billtype)) ? '银行卡' : '转账支付'
  return payModes[S2I(paymode)] ?? ''
}

/** Like `getPayModeName`, but also names the modes of unpaid orders, such as cash on delivery. */
export const getModeName = (paymode: unknown, billtype?: unknown) =>
  unpaidModes[S2I(paymode)] ?? getPayModeName(paymode, billtype)

/** When a customer pays: on delivery, in advance or later. */
export const getClientPayModeName = (paymode: unknown) =>
  (['现付', '预付', '后付'] as Names)[paymode as number] ?? ''

/**
 * Needs no `S2I`, because object keys are texts: the number 1 and the text '1' find the same
 * entry.
 */
export const getBillDeliveryName = (deliverymode: unknown) =>
  ({
    [DELIVERY_EXPRESS]: '快递',
    [DELIVERY_SENDHOME]: '送货上门',
    [DELIVERY_GETSELF]: '上门自取',
    [DELIVERY_LOGIST]: '物流',
    [DELIVERY_OTHER]: '其他',
  })[deliverymode as number] ?? ''

export const getBillInvoiceName = (invoicetype: unknown) =>
  ['不需要发票', '普通发票', '增值税发票'][S2I(invoicetype)] ?? ''

/**
 * Passes on the mode alone, so an extra argument, such as the index from `map`, is never taken for
 * a bill type.
 */
export const getBillingPayName = (mode: unknown) => getPayModeName(mode)

export const getPointTypeName = (type: unknown) =>
  ['推荐积分', '销售积分', '积分消费', '积分提现'][S2I(type)] ?? ''

/** Prepares a bill for the screen: adds names for its codes, such as `billstatename`. Changes the bill itself. */
export function formatBill<T extends Record<string, unknown>>(bill = {} as T) {
  const { billtype } = bill
  const state = S2I(bill.billstate)
  const isOrder = S2I(billtype) === PLQ_ORDER_BILLTYPE
  // The label replaces the stamp in `createtime`, so read the stamp before this call if it is
  // still needed. The two flags exclude each other, as one requires an order and the other forbids
  // it: an order in state 2 gets only `showCheck`.
  return Object.assign(bill, {
    billtypename: getBillName(billtype),
    billstatename: getBillStateName(billtype, state),
    paystatename: getBillPayName(billtype, bill.paystate),
    deliveryname: getBillDeliveryName(bill.deliverymode),
    invoicetypename: getBillInvoiceName(bill.invoicetype),
    createtime: formatStamp(bill.createtime),
    showCheck: isOrder && state < BILL_STATE_PRICEED,
    showOver: !isOrder && state < BILL_STATE_OVER,
  })
}

export const formatBills = <T extends Record<string, unknown>>(bills: T[] = []) =>
  bills.map((bill) => formatBill(bill))
