import { S2I } from '@/core/comDriver'
import {
  ACCOUNT_TYPE_ALIPAY,
  ACCOUNT_TYPE_BANK,
  ACCOUNT_TYPE_CASH,
  ACCOUNT_TYPE_CASH_COUPON,
  ACCOUNT_TYPE_CLIENT_BALANCE,
  ACCOUNT_TYPE_PREFER_COUPON,
  ACCOUNT_TYPE_PRE_PAYABLE,
  ACCOUNT_TYPE_PRE_RECEIVE,
  ACCOUNT_TYPE_SAVE,
  ACCOUNT_TYPE_WEIXIN,
  BILL_ORIENTATION_ACCOUNT,
  BILL_ORIENTATION_WARE_IN,
  BILL_ORIENTATION_WARE_OUT,
  KVS_BASICTYPE_CUSTOMER,
  KVS_BASICTYPE_PROVIDER,
  KVS_BILLTYPE_BUY,
  KVS_BILLTYPE_BUY_BACK,
  KVS_BILLTYPE_CASH_COUPON_RECHARGE,
  KVS_BILLTYPE_GATHER,
  KVS_BILLTYPE_PAY,
  KVS_BILLTYPE_PREFER_COUPON_RECHARGE,
  KVS_BILLTYPE_RECHARGE,
  KVS_BILLTYPE_RETAIL,
  KVS_BILLTYPE_RETAIL_BACK,
  KVS_BILLTYPE_SALE,
  KVS_BILLTYPE_SALE_BACK,
  KVS_BILLTYPE_SAVE_RECHARGE,
  PLQ_BACK_BILLTYPE,
  PLQ_ORDER_BILLTYPE,
  PLQ_OUT_BILLTYPE,
} from '@/core/constants'

/**
 * Returns the types of accounts that the user can choose in the bill field `control`. On purchases and sales, the field
 * 'payment' offers more than money accounts, for example the customer's stored-value cards and coupons.
 */
export function getPayAccountType(billtype: unknown, control?: string): number[] {
  const moneyAccounts = [
    ACCOUNT_TYPE_CASH,
    ACCOUNT_TYPE_BANK,
    ACCOUNT_TYPE_WEIXIN,
    ACCOUNT_TYPE_ALIPAY,
  ]
  const customerAccounts = [
    ACCOUNT_TYPE_PRE_RECEIVE,
    ACCOUNT_TYPE_CLIENT_BALANCE,
    ACCOUNT_TYPE_SAVE,
    ACCOUNT_TYPE_CASH_COUPON,
    ACCOUNT_TYPE_PREFER_COUPON,
  ]
  if (control !== 'payment') return moneyAccounts
  if (purchaseTypes.includes(S2I(billtype))) return [...moneyAccounts, ACCOUNT_TYPE_PRE_PAYABLE]
  if (saleTypes.includes(S2I(billtype))) return [...moneyAccounts, ...customerAccounts]
  return moneyAccounts
}

const purchaseTypes = [KVS_BILLTYPE_BUY, KVS_BILLTYPE_BUY_BACK]
const saleTypes = [
  KVS_BILLTYPE_SALE,
  KVS_BILLTYPE_SALE_BACK,
  KVS_BILLTYPE_RETAIL,
  KVS_BILLTYPE_RETAIL_BACK,
]
const orderTypes = [PLQ_ORDER_BILLTYPE, PLQ_BACK_BILLTYPE, PLQ_OUT_BILLTYPE]

/**
 * Bills that record a payment. Their discount is added to the total, because it settles a part of the debt: a customer
 * who pays 95 and gets a discount of 5 has settled 100. On all other bills, the discount is subtracted.
 */
const settlementTypes = [
  KVS_BILLTYPE_GATHER,
  KVS_BILLTYPE_RECHARGE,
  KVS_BILLTYPE_SAVE_RECHARGE,
  KVS_BILLTYPE_CASH_COUPON_RECHARGE,
  KVS_BILLTYPE_PREFER_COUPON_RECHARGE,
  KVS_BILLTYPE_PAY,
]

/** Returns the sign of the discount in the total of a bill: 1 for `settlementTypes`, otherwise -1. */
export const getBillPreferDir = (billtype: unknown) =>
  settlementTypes.includes(S2I(billtype)) ? 1 : -1

/**
 * Returns the type of record for the partner of a bill: `KVS_BASICTYPE_PROVIDER` (supplier) or
 * `KVS_BASICTYPE_CUSTOMER`. Returns undefined for other types of bills, such as transfers between stores.
 */
export function getBillClientType(billtype: unknown): number | undefined {
  const type = S2I(billtype)
  if (purchaseTypes.includes(type)) return KVS_BASICTYPE_PROVIDER
  const customerBillTypes = [...orderTypes, KVS_BILLTYPE_SALE, KVS_BILLTYPE_SALE_BACK]
  if (customerBillTypes.includes(type)) return KVS_BASICTYPE_CUSTOMER
}

/** Whether the goods of a bill come into the store or leave it. Undefined for types of bills that are not listed. */
export const getBillOrientation = (billtype: unknown): number | undefined =>
  ({
    [PLQ_ORDER_BILLTYPE]: BILL_ORIENTATION_WARE_OUT,
    [PLQ_OUT_BILLTYPE]: BILL_ORIENTATION_WARE_OUT,
    [KVS_BILLTYPE_SALE]: BILL_ORIENTATION_WARE_OUT,
    [KVS_BILLTYPE_BUY_BACK]: BILL_ORIENTATION_WARE_OUT,
    [PLQ_BACK_BILLTYPE]: BILL_ORIENTATION_WARE_IN,
    [KVS_BILLTYPE_BUY]: BILL_ORIENTATION_WARE_IN,
    [KVS_BILLTYPE_SALE_BACK]: BILL_ORIENTATION_WARE_IN,
  })[S2I(billtype)]

/** Returns the name that print templates use for the rows of a bill: for incoming goods, outgoing goods or accounts. */
export const getOrientationName = (orientation: unknown): string | undefined =>
  ({
    [BILL_ORIENTATION_WARE_IN]: '明细数据_入库',
    [BILL_ORIENTATION_WARE_OUT]: '明细数据_出库',
    [BILL_ORIENTATION_ACCOUNT]: '明细数据_科目',
  })[S2I(orientation)]
