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

/** The parts of a page's form that bills use. */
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
export const partnerPhrase = (name: string) => `等给【${name}】`
/** Matches the part of the summary that names the customer or supplier, whatever the name is. */
export const anyPartnerPhrase = /等给【[^】]+】/

/** Base class of all kinds of bills. Each kind defines its keys and rows, and overrides what it does differently. */
export abstract class BaseBill extends BillState {
  /** The fields and buttons of this kind, in the order in which they are checked. */
  abstract readonly keys: readonly BillKey[]
  abstract readonly grid: Grid
  /** The first word of the summary of a new bill. If it is empty, no summary is created. */
  summaryWord = ''
  clientCanBeEmpty = false
  readonly savedColumns = getSavedColumns(this.billtype)
  form: BillForm
  /**
   * Saves the bill. Remembers what this page has loaded and sent, so that changes by other users are noticed and not
   * overwritten.
   */
  saved: SavedThing<BillContent, BillPacket>
  /** Settles when the latest load has ended. */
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

  /** Whether a field or button may be shown now. Does not check whether this kind of bill has it (see `has`). */
  isVisible(key: BillKey) {
    return !this.has(key) || (ruleOf(key).visible?.(this) ?? true)
  }

  /** Whether the row editor has a cell for this column. */
  hasColumn(column: RowColumn) {
    const isInGrid = 'columns' in this.grid && this.grid.columns.includes(column)
    return isInGrid || this.savedColumns.includes(column)
  }

  get billstatename() {
    return getBillStateName(this.billtype, this.billstate)
  }

  get paystatename() {
    return getBillPayName(this.billtype, this.data.bill?.paystate)
  }

  /** The field with the customer or supplier. */
  get partnerControl() {
    return this.controls[this.has('provider') ? 'provider' : 'customer']
  }

  /** The list page from which the partner is picked. */
  get partnerListAction(): [action: number, param?: PageParam] {
    return [this.has('provider') ? ACTION_PROVIDER_LIST : ACTION_CUSTOMER_LIST]
  }

  /** The sum of the payments on this bill. */
  get paidAmount() {
    return sum(this.payment, 'sumto')
  }

  /** What the price of a row depends on, besides its goods. */
  get priceContext(): PriceContext {
    const track = priceTypesToTry(this.billtype, this.grid)
    return { track, partner: this.partnerControl.value, card: this.card }
  }

  /** Called after each load. Kinds that show more than fields, rows and totals prepare it here. */
  async showData() {}

  /** A one-line description of a new bill: its first goods, partner and person. */
  createSummary(): string {
    if (!this.summaryWord) return ''
    const firstName = S2S(this.wares[0]?.ware.name ?? this.accounts[0]?.account.name)
    const partner = partnerPhrase(this.partnerControl.text)
    return `${this.summaryWord}【${firstName}】${partner}:${this.controls.person.text}`
  }

  /** Returns the error message of the first fault that prevents saving. */
  checkData(billstate: number): string | undefined {
    const isNewOrDraft = [BILL_STATE_TEMP, BILL_STATE_DRAFT].includes(this.billstate)
    if (billstate === BILL_STATE_DRAFT && !isNewOrDraft) return '单据状态错误!'
    for (const key of this.keys) {
      const fault = ruleOf(key).check?.(this.controls[key], this)
      if (fault) return fault
    }
  }

  /** Recalculates all totals. Call it after every change. */
  calcSumTo() {
    const { totals, wares, accounts } = this
    totals.warequantity = F2F(sum(wares, 'quantity'), DECIMAL_QUANTITY)
    totals.waresumto = F2F(
      sum(wares, 'discountsumto') + sum(accounts, 'discountsumto'),
      DECIMAL_SUMTO,
    )
    totals.taxation = F2F(sum(wares, 'taxation'), DECIMAL_SUMTO)
    calcPreferSumTo(this)
    totals.billsumto = this.calcBillSumToCore()
    calcPayment(this)
    totals.paysumto = this.paidAmount
    totals.balancesumto = totals.billsumto - totals.paysumto
  }

  /**
   * The amount to pay: goods, tax and charges, minus the discount. On receipts and payment bills, the discount is added:
   * they settle more than was paid.
   */
  calcBillSumToCore(): number {
    const { waresumto, taxation } = this.totals
    const discountSign = getBillPreferDir(this.billtype)
    const signedDiscount = discountSign * this.amount('prefersumto')
    return waresumto + taxation + this.amount('chargesumto') + signedDiscount
  }

  /** The number in a field, or 0 if this kind of bill does not have it. */
  amount(key: BillKey) {
    return this.has(key) ? S2F(this.controls[key].text) : 0
  }
}
