import { shallowReactive } from 'vue'
import { getBillStateName, pickRecord } from '@/actions'
import { findOwnBill, type BillForm } from '@/bill'
import { showPage } from '@/core/appDriver'
import { S2I, S2S } from '@/core/comDriver'
import {
  BILL_STATE_DRAFT,
  BILL_STATE_OVER,
  KVS_BASICTYPE_STOCK,
  KVS_BASICTYPE_WARE,
  KVS_BILLTYPE_CHECK,
  SEARCH_BY_BARCODE,
} from '@/core/constants'
import { getCheckEdit, getCheckList, kvsaOverCheck, kvsaSaveCheck, searchBasic } from '@/server'
import type { CheckBill, CheckRow } from '@/server/contract'
import { besideBooks, countScanned, enterCount, takeBack } from './counts'
import { countWare } from './countWare'

const BUSY = '通讯中，请稍后...'

/** A scanned code that has not been counted, and why. */
export interface Missed {
  code: string
  why: string
}

/**
 * The goods of a store being counted. Its rows are never changed, only replaced: so it can be told what has
 * been counted since they were given to the server or to another page.
 */
export class StockCheck {
  form: BillForm
  check_bill_id: number
  /** The server's record; without it nothing can be counted. */
  bill?: CheckBill
  failed = false
  stock = { id: 0, name: '' }
  details: CheckRow[] = []
  /** The row that was scanned last, to be seen by who scans. */
  latest?: CheckRow

  /** The code that is being scanned or typed. */
  barcode = ''
  /** Scanned too early: the next code takes its place. */
  _refused = false
  missed: Missed[] = []
  /** Settles when all codes scanned so far have been counted, or missed. */
  _scanned: Promise<unknown> = Promise.resolve()

  /** The rows that were last sent. */
  _sent: CheckRow[] = []
  /** It is being finished: what is scanned now comes too late. */
  _closing = false

  constructor(form: BillForm, check_bill_id: unknown) {
    this.form = form
    this.check_bill_id = S2I(check_bill_id)
    return shallowReactive(this) as this
  }

  get number() {
    return this.bill?.number ?? ''
  }

  get billstatename() {
    return this.bill ? getBillStateName(KVS_BILLTYPE_CHECK, this.bill.billstate) : ''
  }

  get isOver() {
    return S2I(this.bill?.billstate) === BILL_STATE_OVER
  }

  get editable() {
    return !!this.bill && !this.isOver && !this._closing
  }

  async loadBill() {
    this.failed = false
    try {
      const bill = await this.form.load(() => this._ask(), BUSY)
      this.bill = bill
      if (!this.check_bill_id) return
      this.stock = { id: S2I(bill.stock_id), name: S2S(bill.stock?.name) }
      this.details = bill.detail ?? []
    } catch (error) {
      this.failed = true
      this.form.showError((error as Error).message)
    }
  }

  async _ask() {
    const { check_bill_id: billid } = this
    const asked = { billtype: KVS_BILLTYPE_CHECK, billid, loadquantity: 1 }
    return (await getCheckEdit(asked)).bill
  }

  /** A key of the scanner, or of a keyboard. */
  onFormKeyPress(key: string) {
    if (key === 'Enter') return this.searchBarCode()
    if (key === 'Backspace') this.barcode = this.barcode.slice(0, -1)
    else if (/^[\w-]$/.test(key)) this.barcode = (this._refused ? '' : this.barcode) + key
    else return
    this._refused = false
  }

  /** What the field holds, typed by hand. */
  typeCode(text: string) {
    this.barcode = text
    this._refused = false
  }

  /** Looks the code up and counts its goods. The next one may be scanned at once. */
  searchBarCode() {
    if (this.isOver) return
    if (this.bill && !this.stock.id) {
      this._refused = true
      return this.form.showTip('请选择盘点仓库！')
    }
    const code = this.barcode.trim()
    this.barcode = ''
    if (code) this._scan(code)
  }

  _scan(code: string) {
    if (this.editable)
      this._scanned = Promise.all([this._scanned, this._count(code)]).then(() => {})
    else this._miss(code, this.bill ? '正在生成盘点单' : '单据尚未打开')
  }

  async _count(code: string) {
    const { stock } = this
    try {
      const found = await searchBasic(KVS_BASICTYPE_WARE, SEARCH_BY_BARCODE, code, {
        stock_id: stock.id,
      })
      const basic = found?.basic
      if (!basic?.id) return this._miss(code, '没有此商品')
      const before = this.details
      this.details = countScanned(before, { ...found, basic }, stock)
      this.latest = this.details.find((row) => !before.includes(row))
    } catch (error) {
      this._miss(code, (error as Error).message)
    }
  }

  _miss(code: string, why: string) {
    this.missed = [...this.missed, { code, why }]
  }

  /** Looks all codes up again that have not been counted. */
  scanMissed() {
    const { missed } = this
    this.missed = []
    for (const { code } of missed) this._scan(code)
  }

  forget(code: Missed) {
    this.missed = this.missed.filter((missed) => missed !== code)
  }

  async onBasicSelect(kind: 'stock' | 'ware') {
    if (!this.editable) return
    if (kind === 'ware') return this._lend((details) => this._countInList(details))
    const stock = await pickRecord(KVS_BASICTYPE_STOCK)
    if (stock) this.stock = { id: stock.id, name: stock.name }
  }

  async _countInList(details: CheckRow[]) {
    const { id: stock_id, name: stock_name } = this.stock
    const page = { page: 'fastCheckList', dyncMode: true }
    const result = await showPage({ ...page, stock_id, stock_name, details })
    return result?.success ? (result.details as CheckRow[]) : undefined
  }

  async itemClick(row: CheckRow) {
    if (!this.editable) return
    await this._lend(async (details) => {
      const counted = await countWare(row)
      return counted && enterCount(details, { ...row, ...counted })
    })
  }

  /** Has the rows counted elsewhere; nothing comes back when that was left. */
  async _lend(count: (details: CheckRow[]) => Promise<CheckRow[] | undefined>) {
    const given = this.details
    const back = await count(given)
    if (back) this.details = takeBack(back, given, this.details)
  }

  async btnSaveCheckClick() {
    if (this.isOver) return this.form.showTip('单据已经过账，不能保存！')
    await this._submit(() => this._save())
  }

  async btnOverCheckClick() {
    if (this.isOver) return this.form.showTip('单据已审核，不能进行此操作！')
    if (!this.bill) return
    await this._submit(async () => {
      this._closing = true
      try {
        await this._save()
        await this._finish()
      } finally {
        this._closing = false
      }
    })
  }

  /** One command at a time, with all in it that was scanned before. */
  _submit(run: () => Promise<unknown>) {
    return this.form.submit(async () => {
      await this._scanned
      if (!this.details.length) return this.form.showTip('请输入盘点数据！')
      await run()
    }, BUSY)
  }

  async _save() {
    await this.form.sendOnce(
      async () => {
        const { details: detail, check_bill_id: billid, stock } = this
        this._sent = detail
        const packet = { ...this.bill!, billid, stock_id: stock.id, detail }
        const saved = await kvsaSaveCheck({ ...packet, billstate: BILL_STATE_DRAFT })
        this._setSaved(saved.bill_id, saved.number, BILL_STATE_DRAFT)
      },
      () => this._findSaved(),
    )
    this.form.showTip(`保存盘点单【${this.number}】成功！`)
    // What was counted is safe, with or without what the books now say beside it.
    const bill = await this._ask().catch(() => undefined)
    if (!bill) return
    this.bill = bill
    this.details = besideBooks(this.details, bill.detail ?? [])
  }

  _setSaved(id: unknown, number: string, billstate: number) {
    this.check_bill_id = S2I(id)
    this.bill = { ...this.bill!, id: this.check_bill_id, number, billstate }
  }

  /**
   * Goes on with the check whose saving was not answered, so that there is one. It has all of it when nothing
   * has been counted since.
   */
  async _findSaved() {
    const { number, createtime = Date.now() / 1000 } = this.bill!
    const asked = { billtype: KVS_BILLTYPE_CHECK, number, createtime }
    const found = await findOwnBill(getCheckList, asked)
    if (found) this._setSaved(found.id, number, S2I(found.billstate))
    return !!found && (this.isOver || this.details === this._sent)
  }

  /** The screen closes when the operator has read that it is done. */
  async _finish() {
    const { form, check_bill_id: billid } = this
    if (!this.isOver)
      await form.sendOnce(
        () => form.load(() => kvsaOverCheck({ billid }), BUSY),
        () => this._findSaved(),
      )
    this.bill = { ...this.bill!, billstate: BILL_STATE_OVER }
    await new Promise<void>((resolve) =>
      form.showTip('盘点成功，请到盘点记录查看盘点结果！', 3, () => {
        form.trueClose({ success: true })
        resolve()
      }),
    )
  }
}
