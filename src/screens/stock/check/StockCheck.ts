import { shallowReactive } from 'vue'
import { pickRecord } from '@/actions'
import { getBillStateName } from '@/trade'
import {
  closeWithOutcome,
  findBarcodeFault,
  findBillOnServer,
  refreshIfUnconfirmed,
  storeOnDeviceAndSave,
  showUnconfirmedBills,
  type BillForm,
} from '@/bill'
import { openPage } from '@/core/appDriver'
import { S2I, S2S } from '@/core/comDriver'
import {
  BILL_STATE_DRAFT,
  BILL_STATE_OVER,
  KVS_BASICTYPE_STOCK,
  KVS_BASICTYPE_WARE,
  KVS_BILLTYPE_CHECK,
  SEARCH_BY_BARCODE,
} from '@/core/constants'
import { currentAccountKey } from '@/data'
import { PLEASE_WAIT, SavedThing, type RecordToSave } from '@/framework'
import { getCheckEdit, getNumber, kvsaOverCheck, kvsaSaveCheck, searchBasic } from '@/server'
import type { CheckBill, CheckPacket, CheckRow, SearchBasicResult } from '@/server/contract'
import {
  haveSameCounts,
  addScannedGoods,
  enterCount,
  addRowsCountedMeanwhile,
  leftOutGoodsMessage,
  mergeCounts,
  type FoundWare,
} from './counts'
import { askWareCount } from './askWareCount'
import { CodeReader } from './CodeReader'

/** Error messages if the user saves or finishes a stock check that is already finished. */
const ALREADY_POSTED = '单据已经过账，不能保存！'
const ALREADY_APPROVED = '单据已审核，不能进行此操作！'

const isSameStockCheck = (onServer: CheckBill, sent: CheckBill) =>
  S2I(onServer.billstate) === S2I(sent.billstate) &&
  S2I(onServer.stock_id) === S2I(sent.stock_id) &&
  haveSameCounts(onServer.detail, sent.detail)

/** How long the success message is shown before the page closes. */
const SUCCESS_SECONDS = 3

/**
 * A stock check: the counted goods of one store.
 *
 * Row objects are never modified: a new count creates a new object. So a comparison with an older list of rows shows
 * what was counted since then.
 */
export class StockCheck {
  form: BillForm
  check_bill_id: number
  /** The stock check as loaded from the server. Nothing can be counted before it is loaded. */
  bill?: CheckBill
  hasLoadFailed = false
  stock = { id: 0, name: '' }
  details: CheckRow[] = []
  /** The row that was scanned last; the page scrolls to it. */
  latestRow?: CheckRow

  reader = new CodeReader()
  /** Resolves when loading has ended, also after a failure. */
  whenLoaded: Promise<unknown> = Promise.resolve()

  /** Saves the stock check, merged with the counts of other users. */
  saved: SavedThing<CheckBill, CheckPacket>

  constructor(form: BillForm, check_bill_id: unknown) {
    this.form = form
    this.saved = new SavedThing(form)
    this.check_bill_id = S2I(check_bill_id)
    // Returns a reactive object instead of `this`, so that the page shows each change.
    return shallowReactive(this)
  }

  get billNumber() {
    return this.bill?.number ?? ''
  }

  get billstatename() {
    return this.bill ? getBillStateName(KVS_BILLTYPE_CHECK, this.bill.billstate) : ''
  }

  get isFinished() {
    return S2I(this.bill?.billstate) === BILL_STATE_OVER
  }

  get editable() {
    return !!this.bill && !this.isFinished
  }

  /**
   * Whether changes are refused because the stock check is finished. False while this page is finishing the stock
   * check, so that a second tap on the button shows no error message.
   */
  get _refusesChanges() {
    return this.isFinished && !this.form.finishing
  }

  loadBill() {
    this.whenLoaded = this._load()
    return this.whenLoaded
  }

  async _load() {
    this.saved = new SavedThing(this.form, this._savedCheckKey)
    this.bill = await this.form.read(() => this._fetchBill(), PLEASE_WAIT)
    this.hasLoadFailed = !this.bill
    if (!this.bill) return
    const isNew = !this.check_bill_id
    if (isNew) void showUnconfirmedBills({ billtype: KVS_BILLTYPE_CHECK, form: this.form })
    else this._showSavedCounts(this.bill)
  }

  _showSavedCounts(bill: CheckBill) {
    this.stock = { id: S2I(bill.stock_id), name: S2S(bill.stock?.name) }
    this.details = bill.detail ?? []
    this.saved.setServerContent(bill)
  }

  async _fetchBill() {
    const { check_bill_id: billid } = this
    // With `loadquantity`, the rows also contain the current stock quantities.
    const request = { billtype: KVS_BILLTYPE_CHECK, billid, loadquantity: 1 }
    const { bill } = await getCheckEdit(request)
    return bill
  }

  onFormKeyPress(key: string) {
    if (key === 'Enter') this.searchBarCode()
    else this.reader.press(key)
  }

  /** Adds the goods with the entered barcode to the counts. */
  searchBarCode() {
    if (this._refusesChanges) return
    const lacksStore = !!this.bill && !this.stock.id
    if (lacksStore) {
      this.reader.startNewCodeOnNextKey()
      return this.form.showTip('请选择盘点仓库！')
    }
    const code = this.reader.takeCode()
    if (code) void this.scan(code)
  }

  /** Looks up a barcode and adds its goods to the counts, for the store that is chosen at the time of the scan. */
  async scan(code: string) {
    if (this._refusesChanges) return
    const stockAtScan = this.stock
    await this.form.scan(
      code,
      () => this._searchWare(code, stockAtScan),
      ({ stock, found }) => this._addToCounts(found, stock),
    )
  }

  async _searchWare(code: string, stockAtScan: StockCheck['stock']) {
    const stock = stockAtScan.id ? stockAtScan : await this._requireStore()
    const param = { stock_id: stock.id }
    const found = await searchBasic(KVS_BASICTYPE_WARE, SEARCH_BY_BARCODE, code, param)
    return { stock, found }
  }

  /**
   * Adds a scanned ware to the counts. Returns a message if the barcode does not name a ware and its SKU. A count
   * without its SKU would replace the stock of all SKUs.
   */
  _addToCounts(found: SearchBasicResult = {}, stock: StockCheck['stock']) {
    const fault = findBarcodeFault(found)
    if (fault) return fault
    const oldRows = this.details
    const newRows = addScannedGoods(oldRows, found as FoundWare, stock)
    this._setRows(newRows, oldRows)
    this.latestRow = newRows.find((row) => !oldRows.includes(row))
  }

  async _requireStore() {
    await this.whenLoaded
    if (!this.stock.id) throw new Error('没有选择盘点仓库')
    return this.stock
  }

  /**
   * With 'stock', the user chooses the store whose goods are counted. With 'ware', the user counts goods in the stock
   * list of this store.
   */
  async onBasicSelect(kind: 'stock' | 'ware') {
    if (!this.editable) return
    if (kind === 'stock') await this._pickStock()
    else await this._countOnOtherPage((details) => this._askCountsInStockList(details))
  }

  async _pickStock() {
    const stock = await pickRecord(KVS_BASICTYPE_STOCK)
    if (!stock) return
    this.stock = { id: stock.id, name: stock.name }
    const isCountedElsewhere = this.details.some(({ stock_id }) => stock_id !== stock.id)
    if (isCountedElsewhere) this.form.showTip('已盘点的商品仍属于原仓库！')
  }

  async _askCountsInStockList(details: CheckRow[]) {
    const { id: stock_id, name: stock_name } = this.stock
    const result = await openPage('fastCheckList', { stock_id, stock_name, details })
    return result?.details
  }

  async itemClick(row: CheckRow) {
    if (!this.editable) return
    await this._countOnOtherPage(async (details) => {
      const counted = await askWareCount(row)
      if (!counted) return undefined
      const countedRow = { ...row, ...counted }
      return enterCount(details, countedRow)
    })
  }

  /**
   * Lets the user count on another page or sheet. `count` opens this page and returns the new rows, or undefined if the
   * user cancels. Scanned goods that arrive meanwhile are added to these rows.
   */
  async _countOnOtherPage(count: (details: CheckRow[]) => Promise<CheckRow[] | undefined>) {
    const rowsBefore = this.details
    const returnedRows = await count(rowsBefore)
    if (!returnedRows) return
    const allRows = addRowsCountedMeanwhile(returnedRows, rowsBefore, this.details)
    this._setRows(allRows, returnedRows)
  }

  /** Replaces the rows. If goods of `oldRows` are missing now because their quantity is 0, a message names them. */
  _setRows(details: CheckRow[], oldRows: CheckRow[]) {
    this.details = details
    const message = leftOutGoodsMessage(oldRows, details)
    if (message) this.form.showTip(message)
  }

  async btnSaveCheckClick() {
    if (this._refusesChanges) return this.form.showTip(ALREADY_POSTED)
    await this.form.submit(async () => {
      // Scanned goods that are still being looked up must be saved, too.
      await this.form.lookups.waitForAll()
      if (!this._requireCounts()) return
      const isSaved = await this._save()
      if (!isSaved) return
      await this._refreshAfterSave()
      this.form.showTip(`保存盘点单【${this.billNumber}】成功！`)
    })
  }

  /** Loads the current stock quantities. A failure is ignored, because the counts are already saved. */
  async _refreshAfterSave() {
    let bill: CheckBill
    try {
      bill = await this._fetchBill()
    } catch {
      return
    }
    this._mergeSavedBill(bill)
  }

  async btnOverCheckClick() {
    if (this._refusesChanges) return this.form.showTip(ALREADY_APPROVED)
    if (!this.bill) return
    await this.form.finish(() => this._finish())
  }

  _requireCounts() {
    if (this.details.length) return true
    this.form.showTip('请输入盘点数据！')
    return false
  }

  /**
   * Saves the counts, merged with those of other users. `targetState` tells whether the user wants to save a draft or
   * to finish the stock check. Returns whether the save is confirmed. If not, closes the page.
   */
  async _save(targetState = BILL_STATE_DRAFT) {
    this._reloadListEvenAfterError()
    const outcome = await storeOnDeviceAndSave(this, this._recordToSave(), targetState)
    const isConfirmed = outcome === 'done'
    // If nobody knows whether the stock check was saved, the page closes, so that the user can look for it in the list.
    if (!isConfirmed) await closeWithOutcome(this.form, outcome)
    return isConfirmed
  }

  /**
   * Makes the list of stock checks reload when the page closes. Called before each save, because the stock check may be
   * saved although the response gets lost.
   */
  _reloadListEvenAfterError() {
    this.form.result = { success: true }
  }

  _recordToSave(): RecordToSave<CheckBill, CheckPacket> {
    return {
      name: '盘点单',
      key: () => this._savedCheckKey,
      content: () => this._createDataToSave(),
      read: () => this._fetchBill(),
      matches: isSameStockCheck,
      merge: (bill) => this._mergeAndRefuseIfFinished(bill),
      findCreated: (sent) => this._findCreatedBill(sent),
      renumber: () => this._renumber(),
      send: (packet) => this._send(packet),
    }
  }

  /** Merges like `_mergeSavedBill`, but throws an error if the stock check is already finished on the server. */
  _mergeAndRefuseIfFinished(bill: CheckBill) {
    this._mergeSavedBill(bill)
    if (this.isFinished) throw new Error(ALREADY_POSTED)
  }

  /** After a save without a response, looks for the new stock check (see `RecordToSave`). */
  async _findCreatedBill(sent: CheckPacket) {
    const created = await findBillOnServer(sent)
    if (!created || created === 'unsure') return created
    return () => this._markSaved(created.id, sent.number)
  }

  async _renumber() {
    const { billtype, createtime } = this._createDataToSave()
    this._updateBill({ number: await getNumber(billtype, createtime) })
  }

  async _send(packet: CheckPacket) {
    const { bill_id, number } = await kvsaSaveCheck(packet)
    this._markSaved(bill_id, number)
  }

  get _savedCheckKey() {
    return this.check_bill_id ? `check${this.check_bill_id}` : ''
  }

  _createDataToSave() {
    const { bill, check_bill_id: billid, stock, details: detail } = this
    const createtime = bill!.createtime ?? Math.floor(Date.now() / 1000)
    return { ...bill!, billid, billstate: BILL_STATE_DRAFT, createtime, stock_id: stock.id, detail }
  }

  /** Saves the counts and finishes the stock check. The page closes after the success message. */
  async _finish() {
    if (!this._requireCounts()) return
    const accountKey = currentAccountKey()
    const isSaved = await this._saveAsFinished()
    if (!isSaved) return
    // The request to finish the stock check must come from the same user and company as the save.
    const hasSwitchedCompany = accountKey !== currentAccountKey()
    if (hasSwitchedCompany) throw new Error('盘点数据已保存，尚未生成盘点单！')

    const outcome = await this._finishOnServer()
    this._updateBill({ billstate: BILL_STATE_OVER })
    const successMessage = '盘点成功，请到盘点记录查看盘点结果！'
    await closeWithOutcome(this.form, outcome, successMessage, SUCCESS_SECONDS)
  }

  /** Saves the counts like `_save`. An error is ignored if the stock check is already finished. */
  async _saveAsFinished() {
    try {
      return await this._save(BILL_STATE_OVER)
    } catch (error) {
      // An earlier attempt without a response may have finished the stock check. `_finishOnServer` checks this next.
      const wasFinishedMeanwhile = this.isFinished
      if (wasFinishedMeanwhile) return true
      throw error
    }
  }

  /**
   * Finishes the saved stock check on the server. The outcome is 'late' if an earlier attempt had already finished the
   * stock check, so that later counts could not be saved.
   */
  async _finishOnServer() {
    const isFinishedOnServer = async () => {
      const { billstate } = await this._fetchBill()
      return S2I(billstate) === BILL_STATE_OVER
    }
    const request = this.form.sendOnce({
      kind: 'finish',
      send: async () => {
        if (this.isFinished) throw new Error(ALREADY_APPROVED)
        await kvsaOverCheck({ billid: this.check_bill_id })
      },
      find: isFinishedOnServer,
    })
    const { outcome } = await refreshIfUnconfirmed(request)
    const lacksLaterCounts = this.isFinished && !haveSameCounts(this.details, this.bill!.detail)
    return outcome === 'done' && lacksLaterCounts ? 'late' : outcome
  }

  /**
   * Takes over the counts of other users and the current stock quantities. Counts that were changed on this page stay
   * as they are.
   */
  _mergeSavedBill(bill: CheckBill) {
    const knownVersions = this.saved.knownContents.map(({ detail }) => detail ?? [])
    const serverRows = bill.detail ?? []
    this.details = mergeCounts(this.details, knownVersions, serverRows)
    this.saved.setServerContent(bill)
    this.bill = bill
  }

  _markSaved(id: unknown, number: string) {
    this.check_bill_id = S2I(id)
    this._updateBill({ id: this.check_bill_id, number, billstate: BILL_STATE_DRAFT })
  }

  _updateBill(fields: Partial<CheckBill>) {
    this.bill = { ...this.bill!, ...fields }
  }
}
