import { markRaw } from 'vue'
import { selectAccount } from '@/actions'
import { type Ware } from '@/trade'
import { F2F, S2F, S2I } from '@/core/comDriver'
import { BASIC_SELECT_NEW, DECIMAL_QUANTITY, KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { Basic } from '@/server/contract'
import type { BaseBill } from '../BaseBill'
import { priceForCustomer, changeGridWareCore, type ChangedField } from './change'
import { parseDiscount, fillGridWare } from './fill'
import { findEqualRow } from './merge'
import { promoteRows } from './promote'
import { accountRow, type AccountRow, type GoodsRow } from './row'

interface ChangeOptions {
  /** The price follows the goods; what brings its own price keeps it. */
  trackprice?: boolean
  /** Of several changes only the last one asks for promotions. */
  calcPromote?: boolean
}

/** Brings row, totals and promotions in line with a change. */
export async function changeGridWare(
  bill: BaseBill,
  row: GoodsRow,
  changed: ChangedField,
  { trackprice = true, calcPromote = true }: ChangeOptions = {},
) {
  Object.assign(row, changeGridWareCore(row, changed, trackprice ? bill.priceContext : undefined))
  if (calcPromote) await calcPromoteData(bill)
  else bill.calcSumTo()
}

/** Adds goods to an equal row, or as a row of their own, and answers the row. */
export async function appendGridWare(
  bill: BaseBill,
  data: Partial<GoodsRow> & { ware: Ware },
  { trackprice = true, calcPromote = true }: ChangeOptions = {},
): Promise<GoodsRow> {
  const row = fillGridWare({ ...data, ware: markRaw(data.ware) }, bill)
  Object.assign(row, changeGridWareCore(row, 'ware', trackprice ? bill.priceContext : undefined))
  if (!trackprice && bill.customerChosen) updateFoundPrices(bill, [row])
  const equal = findEqualRow(bill.wares, row, lxapp.promote)
  if (equal) {
    equal.quantity = F2F(S2F(equal.quantity) + row.quantity, DECIMAL_QUANTITY)
    await changeGridWare(bill, equal, 'quantity', { calcPromote })
    return equal
  }
  bill.wares.push(row)
  if (calcPromote) await calcPromoteData(bill)
  else bill.calcSumTo()
  return row
}

/** Goods cost what the customer pays whom the operator has chosen, those that are still on their way too. */
export function updatePricesForCustomer(bill: BaseBill) {
  if (!('use_sale_price' in bill.grid)) return
  bill.customerChosen = true
  const ids = [...bill.wares, ...bill.quickEntryLines].map(({ ware }) => ware.id)
  return bill.form.arrivals.track(async () => {
    await lxapp.cache[KVS_BASICTYPE_WARE]?.renew(ids)
    // By now it may be somebody else again.
    updateFoundPrices(bill, bill.wares)
    await calcPromoteData(bill)
  })
}

/** Looks prices that were found up for the customer there is now, and tells when one has changed. */
function updateFoundPrices(bill: BaseBill, rows: GoodsRow[]) {
  const usualDiscount = parseDiscount(bill.controls.defdiscount)
  let hasNewPrice = false
  for (const row of rows) {
    updateRowWare(row)
    const changes = priceForCustomer(row, bill.priceContext, usualDiscount)
    hasNewPrice ||= 'price' in changes
    Object.assign(row, changes)
  }
  if (!hasNewPrice || !bill.form.isOpen) return
  showPricesUpdated(bill)
  bill.hasUnseenPrices = bill.form.finishing
}

/** A row goes by the record that is held of its goods, unless that is known to be older than its own. */
export function updateRowWare(row: GoodsRow) {
  const wares = lxapp.cache[KVS_BASICTYPE_WARE]
  const cachedWare = wares?.value(row.ware.id) as Ware | undefined
  if (cachedWare && !cachedWare.simplemode && !wares!.isOutdated(cachedWare.id))
    row.ware = markRaw(cachedWare)
}

/** Tells that the goods now cost what the customer pays. */
export function showPricesUpdated(bill: BaseBill) {
  bill.hasUnseenPrices = false
  bill.form.showTip('价格已按客户更新！')
}

export async function delGridRow(bill: BaseBill, row: GoodsRow | AccountRow) {
  if (!bill.editable) return
  // A new list is one change; taken out of the old one, a row changes the place of each that follows.
  if ('account' in row) bill.accounts = bill.accounts.filter((other) => other !== row)
  else bill.wares = bill.wares.filter((other) => other !== row)
  await calcPromoteData(bill)
}

/** Lets the operator pick accounts; each becomes a row, also one that has a row already. */
export async function btnSelectAccountClick(bill: BaseBill) {
  if (!bill.allows('actionselectaccount') || !('accounttype' in bill.grid)) return
  const { accounttype } = bill.grid
  const picked = await selectAccount<Basic>(BASIC_SELECT_NEW, { accounttype })
  bill.accounts.push(...picked.map(accountRow))
  bill.calcSumTo()
}

/** An amount of a money bill counts as it was typed. */
export function changeAccount(bill: BaseBill, row: AccountRow, sumto: number) {
  Object.assign(row, { sumto, discountsumto: sumto })
  bill.calcSumTo()
}

/**
 * Applies the promotions in force and brings the totals up to date; a gift whose ware has to be fetched comes
 * a moment later.
 */
export async function calcPromoteData(bill: BaseBill) {
  if (!('promote' in bill.grid) || !lxapp.promote?.length) return bill.calcSumTo()
  const dueGiftIds = applyPromotions(bill)
  // One that was dropped stays away for as long as it is due.
  const newGiftIds = dueGiftIds.filter((id) => !bill.requestedGiftIds.includes(id))
  bill.requestedGiftIds = dueGiftIds
  if (newGiftIds.length) await loadGifts(bill, newGiftIds)
  // What could not be had is not due any more.
  const { arrivals } = bill.form
  const missedGifts = dueGiftIds.length
    ? []
    : arrivals.failed.filter(({ name }) => name === GIFTS_NAME)
  for (const arrival of missedGifts) arrivals.remove(arrival)
}

const GIFTS_NAME = '赠品'

function loadGifts(bill: BaseBill, ids: number[]) {
  const wares = lxapp.cache[KVS_BASICTYPE_WARE]
  const find = () => Promise.all(ids.map((id) => wares?.getData(id, true)))
  // A ware that does not exist any more is not given away.
  return bill.form.expect(GIFTS_NAME, find, () => void applyPromotions(bill))
}

/** Answers the wares that are to be given away and are not known yet. */
function applyPromotions(bill: BaseBill): number[] {
  const context = { now: S2I(bill.data.plug?.now), card: bill.card }
  const { changes, stale, missing } = promoteRows(bill.wares, lxapp.promote!, context)
  for (const [row, fields] of changes) Object.assign(row, fields)
  if (stale.length) bill.wares = bill.wares.filter((row) => !stale.includes(row))

  const unknownIds: number[] = []
  for (const { ware_id, ...row } of missing) {
    const ware = lxapp.cache[KVS_BASICTYPE_WARE]?.value(ware_id) as Ware | undefined
    if (!ware || ware.simplemode) unknownIds.push(ware_id)
    else if (!ware.deleted) bill.wares.push(fillGridWare({ ...row, ware: markRaw(ware) }, bill))
  }
  bill.calcSumTo()
  return unknownIds
}
