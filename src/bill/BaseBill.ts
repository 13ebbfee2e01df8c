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
import { getPriceTrack, type PriceContext } from './rows/price'
import type { BillContent } from './billContent'

/** What a bill asks of the form that shows it. */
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
  | 'arrivals'
  | 'scanReceiver'
  | 'covered'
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

/** How a summary names who the bill is for. */
export const partnerPhrase = (name: string) => `等给【${name}】`
export const anyPartnerPhrase = /等给【[^】]+】/

/** A bill of any kind; the kinds below it say which keys and rows they have, and what they do differently. */
export abstract class BaseBill extends BillState {
  /** In the order in which they are checked. */
  abstract readonly keys: readonly BillKey[]
  abstract readonly grid: Grid
  /** What the summary of a new bill begins with; without it none is written. */
  summaryWord = ''
  clientCanBeEmpty = false
  readonly savedColumns = getSavedColumns(this.billtype)
  form: BillForm
  /** What it has said here, since it was loaded. */
  saved: SavedThing<BillContent, BillPacket>
  /** The end of its loading. */
  whenLoaded = Promise.resolve()

  constructor(form: BillForm, param: BillParam) {
    super(param)
    this.form = form
    this.saved = new SavedThing(form)
  }

  has(key: BillKey) {
    return this.keys.includes(key)
  }

  allows(key: BillKey) {
    return this.has(key) && (ruleOf(key).allow?.(this) ?? this.editable)
  }

  shows(key: BillKey) {
    return !this.has(key) || (ruleOf(key).visible?.(this) ?? true)
  }

  /** Whether its rows have a cell for a column. */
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

  /** The control of the partner that the bill is made with. */
  get partner() {
    return this.controls[this.has('provider') ? 'provider' : 'customer']
  }

  /** The list that the partner is picked from. */
  get partnerPicker(): [action: number, param?: PageParam] {
    return [this.has('provider') ? ACTION_PROVIDER_LIST : ACTION_CUSTOMER_LIST]
  }

  /** What is paid with the bill itself. */
  get paidAmount() {
    return sum(this.payment, 'sumto')
  }

  /** What the price of a new row depends on. */
  get priceContext(): PriceContext {
    const track = getPriceTrack(this.billtype, this.grid)
    return { track, partner: this.partner.value, card: this.card }
  }

  /** What a kind shows beyond its controls, rows and totals is made ready after each load. */
  async showData() {}

  /** What a new bill is about, in one line. */
  createSummary(): string {
    if (!this.summaryWord) return ''
    const firstName = S2S(this.wares[0]?.ware.name ?? this.accounts[0]?.account.name)
    return `${this.summaryWord}【${firstName}】${partnerPhrase(this.partner.text)}:${this.controls.person.text}`
  }

  /** The first fault that stops a save, in words. */
  checkData(billstate: number): string | undefined {
    if (
      billstate === BILL_STATE_DRAFT &&
      ![BILL_STATE_TEMP, BILL_STATE_DRAFT].includes(this.billstate)
    )
      return '单据状态错误!'
    for (const key of this.keys) {
      const fault = ruleOf(key).check?.(this.controls[key], this)
      if (fault) return fault
    }
  }

  /** Brings all totals up to date after any change. */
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

  calcBillSumToCore(): number {
    const { waresumto, taxation } = this.totals
    const prefer = getBillPreferDir(this.billtype) * this.amount('prefersumto')
    return waresumto + taxation + this.amount('chargesumto') + prefer
  }

  /** The number in a field; 0 where the bill has no such field. */
  amount(key: BillKey) {
    return this.has(key) ? S2F(this.controls[key].text) : 0
  }
}
