import { S2I, S2S } from '@/core/comDriver'
import { BILL_ORIENTATION_PAYMENT, BILL_STATE_CHECKED } from '@/core/constants'
import { rememberChangeCount, PLEASE_WAIT, SavedThing } from '@/framework'
import type { Ware } from '@/trade'
import { getBillEdit } from '@/server'
import type {
  Basic,
  BillDetail,
  BillEdit,
  MoneyDetail,
  SettleRow,
  WareDetail,
} from '@/server/contract'
import { markRaw } from 'vue'
import type { BaseBill } from './BaseBill'
import type { LoadedBill, TimedPlug } from './BillState'
import { ruleOf } from './keyRules'
import { showUnconfirmedBills } from './lostBills'
import { recordOrPlaceholder } from './recordOrPlaceholder'
import { showPayment } from './payment'
import { findTypedPriceColumn } from './rows/figures'
import { createAccountRow, createGoodsRow, type AccountRow, type GoodsRow } from './rows/row'
import { initSettle } from './rows/settle'
import { recordKeyOf } from './saveOnce'
import { addQuickEntryGoods } from './addGoods'

/**
 * Loads and shows the bill with the id `billid`, or a new bill if `billid` is 0. Set `showsErrors` to false for loads
 * that the user has not requested.
 */
export function loadData(bill: BaseBill, showsErrors?: boolean) {
  const loading = loadBill(bill, showsErrors)
  bill.whenLoaded = loading
  return loading
}

async function loadBill(bill: BaseBill, showsErrors = true) {
  const { billtype, billid, form } = bill
  const loadNumber = ++bill.loadCount
  const isLatestLoad = () => loadNumber === bill.loadCount
  bill.data = {}
  bill.hasLoadFailed = false
  bill.saved = new SavedThing(form, recordKeyOf(bill))
  const loadAndShow = async () => {
    const addChangeCount = rememberChangeCount()
    const loaded = await getBillEdit({ billtype, billid })
    // If a newer load has started in the meantime, this response is outdated and not shown.
    if (isLatestLoad()) await showLoadedBill(bill, { ...loaded, bill: addChangeCount(loaded.bill) })
    return true
  }
  const showsErrorNow = () => showsErrors && form.isOpen
  // After an error, `read` returns undefined.
  const hasSucceeded = await form.read(loadAndShow, PLEASE_WAIT, showsErrorNow)
  if (!isLatestLoad()) return
  bill.hasLoadFailed = !hasSucceeded
  const isNewBill = bill.loaded && !bill.billid
  if (isNewBill) startNewBill(bill)
}

function startNewBill(bill: BaseBill) {
  if (bill.quickEntry) void addQuickEntryGoods(bill)
  void showUnconfirmedBills(bill)
}

async function showLoadedBill(bill: BaseBill, loaded: LoadedBill) {
  initData(bill, loaded)
  fillControls(bill)
  bill.calcSumTo()
  await bill.showData()
}

/** Shows another bill of the same kind on this page. The id 0 opens a new bill. */
export function openBill(bill: BaseBill, billid: number, showsErrors?: boolean) {
  bill.billid = billid
  bill.controls.paymentsumto.text = ''
  return loadData(bill, showsErrors)
}

/** Returns the settings that were loaded with a bill (`plug`), together with the server's current time. */
export function withServerTime(loaded: BillEdit): TimedPlug {
  const phoneNow = Date.now() / 1000
  const now = findServerTime(loaded) || S2I(phoneNow)
  return { ...loaded.plug, now, serverSecondsAhead: now - phoneNow }
}

/** Returns the server's time when it sent this response, or 0 if the response does not contain a time. */
function findServerTime({ bill, plug }: BillEdit) {
  if (S2I(plug.now)) return S2I(plug.now)
  // Some servers do not send their time (`plug.now`), but every new bill has this time as its date.
  const isNewBill = !S2I(bill.id)
  return isNewBill ? S2I(bill.createtime) : 0
}

/** Fills the bill on the page with loaded data. The fields of the bill (`controls`) are filled by `fillControls`. */
export function initData(bill: BaseBill, loaded: LoadedBill) {
  const record = loaded.bill
  bill.data = markRaw({ bill: record, plug: withServerTime(loaded) })
  bill.billid = S2I(record.id)
  bill.billstate = S2I(record.billstate)
  const isNewBill = !bill.billid
  if (!isNewBill) bill.saved.setServerContent(record)

  initRows(bill, record.detail ?? [])
  resetEditState(bill)
  bill.settle = initSettle(bill.billtype, settledBillsOf(record))
  bill.card = record.card?.id ? record.card : undefined
  const { save = [], cash_coupon = [], prefer_coupon = [] } = record
  bill.vouchers = { save, cash_coupon, prefer_coupon }
  const addressFields = Object.entries(record).filter(([field]) => field.startsWith('receive'))
  bill.receive = Object.fromEntries(addressFields)
}

function resetEditState(bill: BaseBill) {
  bill.fullPaymentText = undefined
  bill.requestedGiftIds = []
  bill.customerChosen = false
  bill.userMustCheckPrices = false
}

/**
 * Fills the rows and the payments of the bill. The server sends both in one list, in which `orientation` tells them
 * apart.
 */
function initRows(bill: BaseBill, detail: BillDetail[]) {
  const { grid } = bill
  const rows = detail.filter(({ orientation }) => S2I(orientation) === grid.orientation)
  const payments = detail.filter(({ orientation }) => S2I(orientation) === BILL_ORIENTATION_PAYMENT)
  const hasAccountRows = 'accounttype' in grid
  if (hasAccountRows) bill.accounts = toAccountRows(rows)
  else bill.wares = rows.map(toGoodsRow)
  bill.payment = toAccountRows(payments)
}

const toAccountRows = (detail: BillDetail[]) =>
  detail.map(toAccountRow).filter(({ account }) => account.id)

/**
 * Returns the bills that this payment settles. `balancesumto` is the unpaid amount of each bill. After the payment is
 * approved, this amount is set to 0.
 */
function settledBillsOf({ billstate, settle }: LoadedBill['bill']): SettleRow[] {
  const rows = settle ?? []
  const isApproved = S2I(billstate) >= BILL_STATE_CHECKED
  const withoutOutdatedBalance = (row: SettleRow) => ({ ...row, balancesumto: 0 })
  return isApproved ? rows.map(withoutOutdatedBalance) : rows
}

export const toGoodsRow = (detail: BillDetail): GoodsRow => {
  const savedRow = detail as WareDetail
  const ware = recordOrPlaceholder<Ware>(savedRow.ware, savedRow.ware_id) ?? {}
  const row = createGoodsRow({ ...savedRow, ware: markRaw(ware) })
  row.lastPriceColumn = findTypedPriceColumn(row)
  return row
}

const toAccountRow = (detail: BillDetail): AccountRow => {
  const savedRow = detail as MoneyDetail
  const account = recordOrPlaceholder<Basic>(savedRow.account, savedRow.account_id)
  const amount = Number(savedRow.sumto) || 0
  return {
    ...createAccountRow(account),
    id: S2I(savedRow.id),
    sumto: amount,
    discountsumto: amount,
    memo: S2S(savedRow.memo),
  }
}

export function fillControls(bill: BaseBill) {
  const { keys, controls, data } = bill
  for (const key of keys) ruleOf(key).show?.(controls[key], data.bill!)
  if (bill.has('payment')) showPayment(bill)
}
