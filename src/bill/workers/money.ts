/*
 * Defines the bills that record money without goods. Each class gives `BaseBill` its grid of
 * accounts, its keys and a word for the summary. For receipts, top-ups and payments to suppliers,
 * the rows are the accounts that the money moves through. For income and expenses, the rows name
 * what the money was for, so `PaidBill` adds payment fields and a check of the unpaid amount.
 */
import {
  ACCOUNT_TYPE_ALIPAY,
  ACCOUNT_TYPE_BANK,
  ACCOUNT_TYPE_CASH,
  ACCOUNT_TYPE_CHARGE,
  ACCOUNT_TYPE_EXPEND,
  ACCOUNT_TYPE_EXPRESS,
  ACCOUNT_TYPE_INCOME,
  ACCOUNT_TYPE_PREFER,
  ACCOUNT_TYPE_WEIXIN,
  ACTION_CLIENT_LIST,
  CLIENT_TYPE_COMMON,
  CLIENT_TYPE_EXPRESS,
  CLIENT_TYPE_PROVIDER,
  DECIMAL_SUMTO,
  KVS_BASICTYPE_CLIENT,
} from '@/core/constants'
import type { PageParam } from '@/core/pages'
import { F2F } from '@/core/comDriver'
import { BaseBill } from '../BaseBill'
import type { BillKey } from '../billKeys'
import { accountGrid } from '../rows/grids'
import { commandKeys, commonKeys } from './keySets'

/** Returns the keys of a bill without goods: the shared fields and buttons, and those in `own`. */
const moneyBillKeys = (partner: BillKey, ...own: BillKey[]): BillKey[] => [
  ...commonKeys,
  partner,
  'person',
  'branch',
  'grdMain',
  ...own,
  'actionselectaccount',
  ...commandKeys,
]

/**
 * One grid object shared by the three classes below, so a change here affects them all.
 */
const ownAccountsGrid = accountGrid(
  ACCOUNT_TYPE_CASH,
  ACCOUNT_TYPE_BANK,
  ACCOUNT_TYPE_WEIXIN,
  ACCOUNT_TYPE_ALIPAY,
)

export class GatherBillWorker extends BaseBill {
  grid = ownAccountsGrid
  keys = moneyBillKeys('customer', 'prefersumto', 'settle')
  summaryWord = '收款'
}

export class RechargeBillWorker extends BaseBill {
  grid = ownAccountsGrid
  /**
   * Unlike receipts and supplier payments, a top-up has no `settle`.
   */
  keys = moneyBillKeys('customer', 'prefersumto')
  summaryWord = '充值'
}

export class PayBillWorker extends BaseBill {
  grid = ownAccountsGrid
  keys = moneyBillKeys('provider', 'prefersumto', 'settle')
  summaryWord = '付款'

  /**
   * Express companies are offered beside suppliers, since they can be paid with this bill too.
   */
  get partnerListPage(): [number, PageParam] {
    return [ACTION_CLIENT_LIST, { clienttype: [CLIENT_TYPE_PROVIDER, CLIENT_TYPE_EXPRESS] }]
  }
}

/** A bill for income or expenses. If no customer or supplier is chosen, it must be paid in full at once. */
abstract class PaidBill extends BaseBill {
  /**
   * The grid does not hold the paying account here, so it needs the fields `payment`,
   * `paymentsumto` and `multipay`.
   */
  keys = moneyBillKeys('customer', 'payment', 'paymentsumto', 'multipay')
  clientCanBeEmpty = true
  abstract unpaidMessage: string

  get partnerListPage(): [number, PageParam] {
    const param = { basictype: KVS_BASICTYPE_CLIENT, clienttype: CLIENT_TYPE_COMMON }
    return [ACTION_CLIENT_LIST, param]
  }

  checkData(billstate: number) {
    // Faults found by the base class come first. Undefined means that the bill can go on.
    const fault = super.checkData(billstate)
    if (fault) return fault
    const { billsumto, paysumto } = this.totals
    // Rounding is needed because sums of decimals are inexact: 0.3 − (0.1 + 0.2) is not quite 0
    // and would count as unpaid.
    const unpaidAmount = F2F(billsumto - paysumto, DECIMAL_SUMTO)
    const hasPartner = !!this.partnerControl.value
    // With 100 billed and 80 paid, 20 are open. That is accepted if a partner is chosen who can
    // owe it, and otherwise stops the bill.
    if (unpaidAmount && !hasPartner) return this.unpaidMessage
  }
}

export class IncomeBillWorker extends PaidBill {
  grid = accountGrid(ACCOUNT_TYPE_INCOME)
  summaryWord = '收入'
  unpaidMessage = '不填写付款单位，必须填入付款账户!'
}

export class ExpenseBillWorker extends PaidBill {
  grid = accountGrid(
    ACCOUNT_TYPE_EXPEND,
    ACCOUNT_TYPE_PREFER,
    ACCOUNT_TYPE_CHARGE,
    ACCOUNT_TYPE_EXPRESS,
  )
  summaryWord = '费用'
  unpaidMessage = '不填写收款单位，必须填入付款账户!'
}
