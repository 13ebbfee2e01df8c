import { shallowReactive } from 'vue'
import { pickRecord } from '@/actions'
import { getBillStateName } from '@/trade'
import { closeDone, findOwnBill, forgetNewBill, sendNew, tellLostBill, type BillForm } from '@/bill'
import { ask } from '@/core/appDriver'
import { S2I, S2S } from '@/core/comDriver'
import {
  BILL_STATE_DRAFT,
  BILL_STATE_OVER,
  KVS_BASICTYPE_STOCK,
  KVS_BASICTYPE_WARE,
  KVS_BILLTYPE_CHECK,
  SEARCH_BY_BARCODE,
} from '@/core/constants'
import { signedInAs } from '@/data'
import { PLEASE_WAIT } from '@/framework'
import { getCheckEdit, getNumber, kvsaOverCheck, kvsaSaveCheck, searchBasic } from '@/server'
import type { CheckBill, CheckRow } from '@/server/contract'
import { countScanned, enterCount, takeBack, tellLeftOut, withOthers } from './counts'
import { countWare } from './countWare'
import { CodeReader } from './CodeReader'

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

  reader = new CodeReader()
  /** The end of its loading. */
  opening: Promise<unknown> = Promise.resolve()

  /** The rows as the server has them. */
  _saved: CheckRow[] = []

  constructor(form: BillForm, check_bill_id: unknown) {
    this.form = form
    this.check_bill_id = S2I(check_bill_id)
    return shallowReactive(this)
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
    return !!this.bill && !this.isOver
  }

  loadBill() {
    return (this.opening = this._load())
  }

  async _load() {
    this.bill = await this.form.read(() => this._ask(), PLEASE_WAIT)
    this.failed = !this.bill
    if (!this.bill) return
    if (!this.check_bill_id)
      return void tellLostBill({ billtype: KVS_BILLTYPE_CHECK, form: this.form })
    this.stock = { id: S2I(this.bill.stock_id), name: S2S(this.bill.stock?.name) }
    this.details = this._saved = this.bill.detail ?? []
  }

  async _ask() {
    const { check_bill_id: billid } = this
    const asked = { billtype: KVS_BILLTYPE_CHECK, billid, loadquantity: 1 }
    return (await getCheckEdit(asked)).bill
  }

  /** A key of the scanner, or of a keyboard. */
  onFormKeyPress(key: string) {
    if (key === 'Enter') this.searchBarCode()
    else this.reader.press(key)
  }

  searchBarCode() {
    if (this.isOver) return
    if (this.bill && !this.stock.id) {
      this.reader.refuse()
      return this.form.showTip('请选择盘点仓库！')
    }
    const code = this.reader.take()
    if (code) void this._scan(code, this.stock)
  }

  /** Counts what a code stands for, in the store that was chosen when it was scanned. */
  _scan(code: string, chosen: typeof this.stock) {
    const find = async () => {
      // A saved check may still be loading.
      if (!chosen.id) await this.opening
      const stock = chosen.id ? chosen : this.stock
      if (!stock.id) throw new Error('没有选择盘点仓库')
      const param = { stock_id: stock.id }
      return { stock, found: await searchBasic(KVS_BASICTYPE_WARE, SEARCH_BY_BARCODE, code, param) }
    }
    return this.form.scan(code, find, ({ stock, found }) => {
      if (!found?.basic?.id) return '没有此商品'
      const before = this.details
      this._setRows(countScanned(before, { ...found, basic: found.basic }, stock), before)
      this.latest = this.details.find((row) => !before.includes(row))
    })
  }

  async onBasicSelect(kind: 'stock' | 'ware') {
    if (!this.editable) return
    if (kind === 'ware') return this._lend((details) => this._countInList(details))
    const stock = await pickRecord(KVS_BASICTYPE_STOCK)
    if (stock) this.stock = { id: stock.id, name: stock.name }
  }

  async _countInList(details: CheckRow[]) {
    const { id: stock_id, name: stock_name } = this.stock
    return (await ask('fastCheckList', { stock_id, stock_name, details }))?.details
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
    if (back) this._setRows(takeBack(back, given, this.details), back)
  }

  _setRows(details: CheckRow[], before: CheckRow[]) {
    this.details = details
    const leftOut = tellLeftOut(before, details)
    if (leftOut) this.form.showTip(leftOut)
  }

  async btnSaveCheckClick() {
    if (this.isOver) return this.form.showTip('单据已经过账，不能保存！')
    await this.form.submit(async () => {
      // Who saves and leaves has saved all that was scanned.
      await this.form.arrivals.settled()
      if (!this._hasRows()) return
      await this._save()
      // What was counted is safe, with or without what the books now say beside it.
      await this._refresh().catch(() => {})
      this.form.showTip(`保存盘点单【${this.number}】成功！`)
    })
  }

  async btnOverCheckClick() {
    if (this.isOver) return this.form.showTip('单据已审核，不能进行此操作！')
    if (!this.bill) return
    await this.form.finish(() => this._finish())
  }

  _hasRows() {
    if (!this.details.length) this.form.showTip('请输入盘点数据！')
    return this.details.length > 0
  }

  /** Saves what was counted here, together with what others have counted in the same check. */
  async _save() {
    const sent = this.details
    // An answer may be lost: however the page is left from now on, the list of checks is read anew.
    this.form.result = { success: true }
    const send = async (again: boolean) => {
      if (this.check_bill_id) await this._refresh()
      // The number may be taken by now.
      else if (again) this._set({ number: await getNumber(KVS_BILLTYPE_CHECK, this._createtime) })
      if (this.isOver) throw new Error('单据已经过账，不能保存！')
      const { details: detail, check_bill_id: billid, stock } = this
      const packet = { ...this.bill!, billid, stock_id: stock.id, detail }
      const save = () => kvsaSaveCheck({ ...packet, billstate: BILL_STATE_DRAFT })
      const saved = await (billid ? save() : sendNew(this._made, save))
      forgetNewBill(this._made)
      this._setSaved(saved.bill_id, detail)
      this._set({ number: saved.number, billstate: BILL_STATE_DRAFT })
    }
    const find = () => this._findSaved(sent)
    const { outcome } = await this.form.sendOnce({ kind: 'save', send, find })
    if (outcome !== 'unsure') return
    // Nobody knows its record here: it is gone on with from the list.
    this.form.trueClose({ success: true })
    throw new Error('')
  }

  /** Goes on with the new check whose saving was not answered: what was counted since goes to that one. */
  async _findSaved(sent: CheckRow[]) {
    if (this.check_bill_id) return false
    const found = await findOwnBill(this._made)
    if (found === 'unsure') return found
    if (found) this._setSaved(found.id, sent)
    return false
  }

  /** The screen closes when the operator has read that it is done. */
  async _finish() {
    if (!this._hasRows()) return
    const { form } = this
    const owner = signedInAs()
    const send = async () => {
      await this._save()
      if (owner !== signedInAs()) throw new Error('盘点数据已保存，尚未生成盘点单！')
      await kvsaOverCheck({ billid: this.check_bill_id })
    }
    const isFinished = async () =>
      !!this.check_bill_id && S2I((await this._ask()).billstate) === BILL_STATE_OVER
    const { outcome } = await form.sendOnce({ kind: 'finish', send, find: isFinished })
    this._set({ billstate: BILL_STATE_OVER })
    const isLate = outcome === 'late' && this.details !== this._saved
    const done = '盘点成功，请到盘点记录查看盘点结果！'
    await closeDone(form, isLate ? '上次提交已成功，之后的修改未保存！' : done, 3)
  }

  /** Reads the check anew, with what others have counted and what the books say by now. */
  async _refresh() {
    const bill = await this._ask()
    const there = bill.detail ?? this._saved
    this.details = withOthers(this.details, this._saved, there)
    this._saved = there
    this.bill = bill
  }

  get _createtime() {
    return this.bill?.createtime ?? Math.floor(Date.now() / 1000)
  }

  /** What a new check is known by. */
  get _made() {
    return { billtype: KVS_BILLTYPE_CHECK, number: this.number, createtime: this._createtime }
  }

  _setSaved(id: unknown, detail: CheckRow[]) {
    this.check_bill_id = S2I(id)
    this._saved = detail
    this._set({ id: this.check_bill_id })
  }

  _set(fields: Partial<CheckBill>) {
    this.bill = { ...this.bill!, ...fields }
  }
}
