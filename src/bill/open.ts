import { S2I, S2S } from '@/core/comDriver'
import { BILL_ORIENTATION_PAYMENT, BILL_STATE_CHECKED } from '@/core/constants'
import { createTimestamper, PLEASE_WAIT, SavedThing } from '@/framework'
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
 * Loads and shows the bill, or a new one if it has no id yet. `showsErrors` is false for loads that the user has not
 * requested.
 */
export function loadData(bill: BaseBill, showsErrors?: boolean) {
  const loading = load(bill, showsErrors)
  bill.whenLoaded = loading
  return loading
}

async function load(bill: BaseBill, showsErrors = true) {
  const { billtype, billid, form } = bill
  const loadNumber = ++bill.loadCount
  const isLatestLoad = () => loadNumber === bill.loadCount
  bill.data = {}
  bill.hasLoadFailed = false
  bill.saved = new SavedThing(form, recordKeyOf(bill))
  const loadAndShow = async () => {
    const addRequestTime = createTimestamper()
    const { bill: record, plug } = await getBillEdit({ billtype, billid })
    // If a newer load has started in the meantime, this response is outdated and not shown.
    if (!isLatestLoad()) return true
    initData(bill, { bill: addRequestTime(record), plug })
    fillControls(bill)
    bill.calcSumTo()
    await bill.showData()
    return true
  }
  // After an error, `read` returns undefined.
  const hasSucceeded = await form.read(loadAndShow, PLEASE_WAIT, () => showsErrors && form.isOpen)
  if (!isLatestLoad()) return
  bill.hasLoadFailed = !hasSucceeded
  const isNewBill = bill.loaded && !bill.billid
  if (!isNewBill) return
  if (bill.quickEntry) void addQuickEntryGoods(bill)
  void showUnconfirmedBills(bill)
}

/** Shows another bill of the same kind on this page. With the id 0 it is a new one. */
export function openBill(bill: BaseBill, billid: number, showsErrors?: boolean) {
  bill.billid = billid
  bill.controls.paymentsumto.text = ''
  return loadData(bill, showsErrors)
}

/**
 * Adds the server's time to the settings. Some servers do not send it. Then the date of the bill is used if the bill is
 * new, because the server has just set that date. For a saved bill, the phone's time is used.
 */
export function withServerTime({ bill, plug }: BillEdit): TimedPlug {
  const isNewBill = !S2I(bill.id)
  const phoneNow = Date.now() / 1000
  const dateOfNewBill = isNewBill ? S2I(bill.createtime) : 0
  const now = S2I(plug.now) || dateOfNewBill || S2I(phoneNow)
  return { ...plug, now, secondsAhead: now - phoneNow }
}

/** Takes over a loaded bill. The page may have shown another bill before, so old values are reset. */
export function initData(bill: BaseBill, loaded: LoadedBill) {
  const record = loaded.bill
  bill.data = markRaw({ bill: record, plug: withServerTime(loaded) })
  bill.billid = S2I(record.id)
  bill.billstate = S2I(record.billstate)
  if (bill.billid) bill.saved.setServerContent(record)

  initRows(bill, record.detail ?? [])
  bill.fullPaymentText = undefined
  bill.requestedGiftIds = []
  bill.customerChosen = false
  bill.hasUnseenPrices = false

  bill.settle = initSettle(bill.billtype, clearBalancesIfApproved(bill, record.settle ?? []))
  bill.card = record.card?.id ? record.card : undefined
  const { save = [], cash_coupon = [], prefer_coupon = [] } = record
  bill.vouchers = { save, cash_coupon, prefer_coupon }
  bill.receive = Object.fromEntries(
    Object.entries(record).filter(([field]) => field.startsWith('receive')),
  )
}

function initRows(bill: BaseBill, detail: BillDetail[]) {
  const rowsOf = (orientation: number) =>
    detail.filter((row) => S2I(row.orientation) === orientation)
  const accountRowsOf = (orientation: number) =>
    rowsOf(orientation)
      .map(toAccountRow)
      .filter(({ account }) => account.id)

  const { orientation } = bill.grid
  if ('accounttype' in bill.grid) bill.accounts = accountRowsOf(orientation)
  else bill.wares = rowsOf(orientation).map(toGoodsRow)
  bill.payment = accountRowsOf(BILL_ORIENTATION_PAYMENT)
}

/** Returns the settled bills. Once this bill is approved, their open amounts are outdated and set to 0. */
function clearBalancesIfApproved({ billstate }: BaseBill, rows: SettleRow[]) {
  if (billstate < BILL_STATE_CHECKED) return rows
  return rows.map((row) => ({ ...row, balancesumto: 0 }))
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
