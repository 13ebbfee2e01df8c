/*
 * Holds the names and types of two sets of accounts and adds either set to a company through the
 * AddRecord function it is given. Both sets go through the same loop, which stores the type in the
 * accounttype field of each record. Records are added in list order, so the order of the rows
 * decides their ids and their places among the accounts.
 */
import * as c from '@/core/constants'
import type { AddRecord } from './add'

/** The accounts that every company needs from the beginning. */
const standardAccounts: [accounttype: number, name: string][] = [
  [c.ACCOUNT_TYPE_CASH, '现金'],
  [c.ACCOUNT_TYPE_RECEIVE, '应收账款'],
  [c.ACCOUNT_TYPE_PAYABLE, '应付账款'],
  [c.ACCOUNT_TYPE_PRE_RECEIVE, '预收账款'],
  [c.ACCOUNT_TYPE_PRE_PAYABLE, '预付账款'],
  [c.ACCOUNT_TYPE_CLIENT_BALANCE, '客户余额'],
  [c.ACCOUNT_TYPE_STOCK_WARE, '库存商品'],
  [c.ACCOUNT_TYPE_TAX, '应交税金'],
  [c.ACCOUNT_TYPE_SALE_INCOME, '销售收入'],
  [c.ACCOUNT_TYPE_SALE_COST, '销售成本'],
  [c.ACCOUNT_TYPE_BUY_DIFF, '采购差价'],
  [c.ACCOUNT_TYPE_PREFER, '优惠金额'],
  [c.ACCOUNT_TYPE_CHARGE, '其他费用'],
  [c.ACCOUNT_TYPE_EXPRESS, '运费'],
  [c.ACCOUNT_TYPE_LOSE, '商品报损'],
  [c.ACCOUNT_TYPE_GET, '商品报溢'],
  [c.ACCOUNT_TYPE_CARD_CHANGE, '积分兑换'],
  [c.ACCOUNT_TYPE_SAVE, '储值卡'],
  [c.ACCOUNT_TYPE_CASH_COUPON, '代金券'],
  [c.ACCOUNT_TYPE_PREFER_COUPON, '优惠券'],
]

/**
 * Types repeat here and across the two lists: cash already occurs among the standard accounts, and
 * there are two bank accounts. An account type therefore does not identify a single account.
 */
const furtherAccounts: [accounttype: number, name: string][] = [
  [c.ACCOUNT_TYPE_CASH, '门店备用金'],
  [c.ACCOUNT_TYPE_BANK, '工商银行 尾号6688'],
  [c.ACCOUNT_TYPE_BANK, '农村信用社'],
  [c.ACCOUNT_TYPE_WEIXIN, '微信'],
  [c.ACCOUNT_TYPE_ALIPAY, '支付宝'],
  [c.ACCOUNT_TYPE_EXPEND, '房租'],
  [c.ACCOUNT_TYPE_EXPEND, '水电费'],
  [c.ACCOUNT_TYPE_EXPEND, '工资'],
  [c.ACCOUNT_TYPE_EXPEND, '运输费'],
  [c.ACCOUNT_TYPE_INCOME, '废品收入'],
  [c.ACCOUNT_TYPE_INCOME, '促销补贴'],
]

const addAll = (add: AddRecord, accounts: [accounttype: number, name: string][]) => {
  for (const [accounttype, name] of accounts) add(c.KVS_BASICTYPE_ACCOUNT, name, { accounttype })
}

export const addStandardAccounts = (add: AddRecord) => addAll(add, standardAccounts)
export const addFurtherAccounts = (add: AddRecord) => addAll(add, furtherAccounts)
