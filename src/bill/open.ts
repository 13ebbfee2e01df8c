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
 * Loads and shows the bill with the id `billid`, or a new bill if that is 0. Set `showsErrors` to false for loads that
 * the user has not requested.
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
  const loadAndShowBill = async () => {
    const addRequestTime = createTimestamper()
    const { bill: record, plug } = await getBillEdit({ billtype, billid })
    // If a newer load has started in the meantime, this response is outdated and not shown.
    if (isLatestLoad()) await showLoadedBill(bill, { bill: addRequestTime(record), plug })
    return 'loaded'
  }
  const showsErrorNow = () => showsErrors && form.isOpen
  // After an error, `read` returns undefined.
  const result = await form.read(loadAndShowBill, PLEASE_WAIT, showsErrorNow)
  if (!isLatestLoad()) return
  bill.hasLoadFailed = result !== 'loaded'
  const isNewBill = bill.loaded && !bill.billid
  if (!isNewBill) return
  if (bill.quickEntry) void addQuickEntryGoods(bill)
  void showUnconfirmedBills(bill)
}

async function showLoadedBill(bill: BaseBill, loaded: LoadedBill) {
  initData(bill, loaded)
  fillControls(bill)
  bill.calcSumTo()
  await bill.showData()
}

/** Shows another bill of the same kind on this page. With the id 0, this is a new bill. */
export function openBill(bill: BaseBill, billid: number, showsErrors?: boolean) {
  bill.billid = billid
  bill.controls.paymentsumto.text = ''
  return loadData(bill, showsErrors)
}

/** Returns the settings that were loaded with a bill (`plug`), together with the server's current time. */
export function withServerTime({ bill, plug }: BillEdit): TimedPlug {
  const phoneNow = Date.now() / 1000
  // Some servers do not send their time (`plug.now`).
  const now = S2I(plug.now) || timeOfNewBill(bill) || S2I(phoneNow)
  return { ...plug, now, secondsAhead: now - phoneNow }
}

/** Returns the date of a new bill, which the server has just set to its current time. Returns 0 for a saved bill. */
const timeOfNewBill = ({ id, createtime }: BillEdit['bill']) => (S2I(id) ? 0 : S2I(createtime))

/** Fills the bill on the page with a loaded one. Everything that belongs to a bill shown here before is reset. */
export function initData(bill: BaseBill, loaded: LoadedBill) {
  const { bill: loadedBill } = loaded
  bill.data = markRaw({ bill: loadedBill, plug: withServerTime(loaded) })
  bill.billid = S2I(loadedBill.id)
  bill.billstate = S2I(loadedBill.billstate)
  const isNewBill = !bill.billid
  if (!isNewBill) bill.saved.setServerContent(loadedBill)

  initRows(bill, loadedBill.detail ?? [])
  bill.fullPaymentText = undefined
  bill.requestedGiftIds = []
  bill.customerChosen = false
  bill.hasUnseenPrices = false

  const settledBills = clearBalancesIfApproved(bill, loadedBill.settle ?? [])
  bill.settle = initSettle(bill.billtype, settledBills)
  bill.card = loadedBill.card?.id ? loadedBill.card : undefined
  const { save = [], cash_coupon = [], prefer_coupon = [] } = loadedBill
  bill.vouchers = { save, cash_coupon, prefer_coupon }
  const addressFields = Object.entries(loadedBill).filter(([field]) => field.startsWith('receive'))
  bill.receive = Object.fromEntries(addressFields)
}

/**
 * Fills the rows and the payments of the bill. The server sends both in one list, in which `orientation` tells them
 * apart.
 */
function initRows(bill: BaseBill, detail: BillDetail[]) {
  const detailWith = (orientation: number) =>
    detail.filter((row) => S2I(row.orientation) === orientation)
  const accountRowsWith = (orientation: number) => {
    const rows = detailWith(orientation).map(toAccountRow)
    return rows.filter(({ account }) => account.id)
  }

  const { grid } = bill
  const hasAccountRows = 'accounttype' in grid
  if (hasAccountRows) bill.accounts = accountRowsWith(grid.orientation)
  else bill.wares = detailWith(grid.orientation).map(toGoodsRow)
  bill.payment = accountRowsWith(BILL_ORIENTATION_PAYMENT)
}

/**
 * Returns the bills that this payment settles. Their balances (what is still owed) are from the time before the
 * payment. Once it is approved, they are outdated and set to 0.
 */
function clearBalancesIfApproved({ billstate }: BaseBill, rows: SettleRow[]) {
  const isApproved = billstate >= BILL_STATE_CHECKED
  return isApproved ? rows.map((row) => ({ ...row, balancesumto: 0 })) : rows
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
