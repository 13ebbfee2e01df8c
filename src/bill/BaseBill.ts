import { getBillPayName, getBillPreferDir, getBillStateName } from '@/trade'
import { F2F, S2F, S2S } from '@/core/comDriver'
import {
  ACTION_CUSTOMER_LIST,
  ACTION_PROVIDER_LIST,
  BILL_STATE_DRAFT,
  BILL_STATE_TEMP,
  DECIMAL_QUANTITY,
  DECIMAL_SUMTO,
} from '@/core/constants'
import type { PageParam } from '@/core/pages'
import { SavedThing, type Form } from '@/framework'
import type { BillPacket } from '@/server/contract'
import type { BillKey } from './billKeys'
import { BillState, type BillParam } from './BillState'
import { ruleOf } from './keyRules'
import { calcPayment } from './payment'
import { calcPreferSumTo } from './discounts'
import { getSavedColumns, type Grid, type RowColumn } from './rows/grids'
import { priceTypesToTry, type PriceContext } from './rows/price'
import type { BillContent } from './billContent'

export type BillForm = Pick<
  Form,
  | 'isOpen'
  | 'load'
  | 'read'
  | 'submit'
  | 'finish'
  | 'finishing'
  | 'sendOnce'
  | 'findEarlierResult'
  | 'expect'
  | 'scan'
  | 'lookups'
  | 'waitForLookups'
  | 'scanReceiver'
  | 'isBelowOtherPage'
  | 'hideLoading'
  | 'showTip'
  | 'showInput'
  | 'showError'
  | 'showAsk'
  | 'confirmOverwrite'
  | 'busy'
  | 'trueClose'
  | 'result'
>

const sum = <Row extends object>(rows: Row[], field: keyof Row) =>
  rows.reduce((total, row) => total + S2F(row[field]), 0)

/** The part of a bill's summary that names the customer or supplier. */
export const partnerInSummary = (name: string) => `等给【${name}】`
/** Matches the part of the summary that names the customer or supplier, whatever the name is. */
export const partnerInSummaryPattern = /等给【[^】]+】/

/**
 * Base class of all bills: sales, purchases, orders, receipts and others. Each subclass lists the fields and buttons of
 * its kind of bill, and overrides what it does differently.
 */
export abstract class BaseBill extends BillState {
  /** The fields and buttons of this kind of bill. Before a save, the fields are checked in this order. */
  abstract readonly keys: readonly BillKey[]
  abstract readonly grid: Grid
  /** The first word of the summary, such as "销售" (sale). If it is empty, a new bill gets no summary. */
  summaryWord = ''
  clientCanBeEmpty = false
  readonly savedColumns = getSavedColumns(this.billtype)
  form: BillForm
  /** Object that saves the bill, and notices if another user has changed this bill in the meantime. */
  saved: SavedThing<BillContent, BillPacket>
  /** Resolves when the latest load has ended. */
  whenLoaded = Promise.resolve()

  constructor(form: BillForm, param: BillParam) {
    super(param)
    this.form = form
    this.saved = new SavedThing(form)
  }

  has(key: BillKey) {
    return this.keys.includes(key)
  }

  canUse(key: BillKey) {
    return this.has(key) && (ruleOf(key).allow?.(this) ?? this.editable)
  }

  isVisible(key: BillKey) {
    return ruleOf(key).visible?.(this) ?? true
  }

  /** Whether the row editor shows this column: by default, or because of the columns stored on this device. */
  hasColumn(column: RowColumn) {
    const isDefaultColumn = 'columns' in this.grid && this.grid.columns.includes(column)
    return isDefaultColumn || this.savedColumns.includes(column)
  }

  get billstatename() {
    return getBillStateName(this.billtype, this.billstate)
  }

  get paystatename() {
    return getBillPayName(this.billtype, this.data.bill?.paystate)
  }

  /** The field for the customer or supplier of this bill. */
  get partnerControl() {
    return this.controls[this.has('provider') ? 'provider' : 'customer']
  }

  get partnerListPage(): [action: number, param?: PageParam] {
    return [this.has('provider') ? ACTION_PROVIDER_LIST : ACTION_CUSTOMER_LIST]
  }

  get paidAmount() {
    return sum(this.payment, 'sumto')
  }

  /** The data that determines prices on this bill. `track` lists the price types in the order they are tried. */
  get priceContext(): PriceContext {
    const track = priceTypesToTry(this.billtype, this.grid)
    return { track, partner: this.partnerControl.value, card: this.card }
  }

  /** Called after each load. Orders override this method to prepare their lists of deliveries and payments. */
  async showData() {}

  /** Returns a one-line description of a new bill: its first goods, its customer or supplier, and the staff member. */
  createSummary(): string {
    if (!this.summaryWord) return ''
    const firstName = S2S(this.wares[0]?.ware.name ?? this.accounts[0]?.account.name)
    const partner = partnerInSummary(this.partnerControl.text)
    return `${this.summaryWord}【${firstName}】${partner}:${this.controls.person.text}`
  }

  /** Returns an error message if the bill cannot be saved with the new state `billstate`. */
  checkData(billstate: number): string | undefined {
    const isNewOrDraft = [BILL_STATE_TEMP, BILL_STATE_DRAFT].includes(this.billstate)
    const willBeDraft = billstate === BILL_STATE_DRAFT
    if (willBeDraft && !isNewOrDraft) return '单据状态错误!'
    for (const key of this.keys) {
      const fault = ruleOf(key).check?.(this.controls[key], this)
      if (fault) return fault
    }
  }

  /** Updates all totals of the bill. Must be called after every change of the bill. */
  calcSumTo() {
    const { totals, wares, accounts } = this
    totals.warequantity = F2F(sum(wares, 'quantity'), DECIMAL_QUANTITY)
    totals.waresumto = F2F(
      sum(wares, 'discountsumto') + sum(accounts, 'discountsumto'),
      DECIMAL_SUMTO,
    )
    totals.taxation = F2F(sum(wares, 'taxation'), DECIMAL_SUMTO)
    // The order matters: the total depends on the discounts, and a payment in full depends on the total.
    calcPreferSumTo(this)
    totals.billsumto = this.calcBillSumToCore()
    calcPayment(this)
    totals.paysumto = this.paidAmount
    totals.balancesumto = totals.billsumto - totals.paysumto
  }

  /**
   * Returns the total of the bill: goods, tax and charges, minus the discount. Bills that record a payment add the
   * discount instead: a customer who owes 100 and pays 95 with a discount of 5 has settled 100.
   */
  calcBillSumToCore(): number {
    const { waresumto, taxation } = this.totals
    const discountSign = getBillPreferDir(this.billtype)
    const signedDiscount = discountSign * this.amount('prefersumto')
    const charges = this.amount('chargesumto')
    return waresumto + taxation + charges + signedDiscount
  }

  /** The number in a field, or 0 if this kind of bill has no such field. */
  amount(key: BillKey) {
    return this.has(key) ? S2F(this.controls[key].text) : 0
  }
}
