import { markRaw } from 'vue'
import { selectAccount } from '@/actions'
import { type Ware } from '@/trade'
import { F2F, S2F, S2I } from '@/core/comDriver'
import { BASIC_SELECT_NEW, DECIMAL_QUANTITY, KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { Basic } from '@/server/contract'
import type { BaseBill } from '../BaseBill'
import { priceFieldsForCustomer, changeGridWareCore, type ChangedField } from './change'
import { parseDiscount, fillGridWare } from './fill'
import { findMergeableRow } from './merge'
import { findPromotionChanges, type GiftRow } from './promote'
import { createAccountRow, type AccountRow, type GoodsRow } from './row'

interface ChangeOptions {
  /** Whether to look up the price. Set this to false for goods that already have a price. */
  trackprice?: boolean
  /** Whether to apply promotions. If several changes follow each other, only the last change needs this. */
  calcPromote?: boolean
}

/**
 * Updates the prices and amounts of a row after one of its fields was changed. Then updates the promotions and totals.
 */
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

/** Adds goods to the existing row with the same goods and price, or as a new row. Returns this row. */
export async function appendGridWare(
  bill: BaseBill,
  data: Partial<GoodsRow> & { ware: Ware },
  { trackprice = true, calcPromote = true }: ChangeOptions = {},
): Promise<GoodsRow> {
  const row = fillGridWare({ ...data, ware: markRaw(data.ware) }, bill)
  Object.assign(row, changeGridWareCore(row, 'ware', trackprice ? bill.priceContext : undefined))
  // Without `trackprice`, `data` contains the price. This price is outdated if the customer has changed since.
  if (!trackprice && bill.customerChosen) updateCustomerPrices(bill, [row])
  const equalRow = findMergeableRow(bill.wares, row, lxapp.promote)
  if (equalRow) {
    equalRow.quantity = F2F(S2F(equalRow.quantity) + row.quantity, DECIMAL_QUANTITY)
    await changeGridWare(bill, equalRow, 'quantity', { calcPromote })
    return equalRow
  }
  bill.wares.push(row)
  if (calcPromote) await calcPromoteData(bill)
  else bill.calcSumTo()
  return row
}

/**
 * Updates the prices after the user has chosen another customer. Goods that are still being loaded get their new prices
 * when they are added to the bill.
 */
export function updatePricesForCustomer(bill: BaseBill) {
  const hasSalePrices = 'use_sale_price' in bill.grid
  if (!hasSalePrices) return
  bill.customerChosen = true
  return bill.form.lookups.track(() => loadCustomerPrices(bill))
}

async function loadCustomerPrices(bill: BaseBill) {
  const wareIds = [...bill.wares, ...bill.quickEntryLines].map(({ ware }) => ware.id)
  await lxapp.cache[KVS_BASICTYPE_WARE]?.renew(wareIds)
  updateCustomerPrices(bill, bill.wares)
  await calcPromoteData(bill)
}

/**
 * Updates the prices of rows for the current customer, and shows a message if a price has changed. Typed prices stay.
 */
function updateCustomerPrices(bill: BaseBill, rows: GoodsRow[]) {
  const defaultDiscount = parseDiscount(bill.controls.defdiscount)
  let hasNewPrice = false
  for (const row of rows) {
    copyCachedWare(row)
    const changes = priceFieldsForCustomer(row, bill.priceContext, defaultDiscount)
    if ('price' in changes) hasNewPrice = true
    Object.assign(row, changes)
  }
  if (hasNewPrice && bill.form.isOpen) announceNewPrices(bill)
}

/**
 * Shows that prices were updated. If the user has already tapped "save", the save stops, so that the user can check the
 * new total first. A draft is saved nevertheless.
 */
function announceNewPrices(bill: BaseBill) {
  showPricesUpdated(bill)
  const isSaving = bill.form.finishing
  if (isSaving) bill.userMustCheckPrices = true
}

/** Copies the goods record from the cache into a row, if the cached record is complete and up to date. */
export function copyCachedWare(row: GoodsRow) {
  const ware = findLoadedWare(row.ware.id)
  if (!ware || lxapp.cache[KVS_BASICTYPE_WARE]?.isOutdated(ware.id)) return
  row.ware = markRaw(ware)
}

function findLoadedWare(id: unknown) {
  const ware = lxapp.cache[KVS_BASICTYPE_WARE]?.value(id) as Ware | undefined
  const isIncomplete = ware?.simplemode
  return isIncomplete ? undefined : ware
}

export function showPricesUpdated(bill: BaseBill) {
  bill.userMustCheckPrices = false
  bill.form.showTip('价格已按客户更新！')
}

export async function delGridRow(bill: BaseBill, row: GoodsRow | AccountRow) {
  if (!bill.editable) return
  // A new list is a single change. Removing the row in place would also change the position of each later row.
  if ('account' in row) bill.accounts = bill.accounts.filter((other) => other !== row)
  else bill.wares = bill.wares.filter((other) => other !== row)
  await calcPromoteData(bill)
}

/** Lets the user pick accounts and adds a new row for each, even if the account is already on the bill. */
export async function btnSelectAccountClick(bill: BaseBill) {
  if (!bill.canUse('actionselectaccount') || !('accounttype' in bill.grid)) return
  const { accounttype } = bill.grid
  const picked = await selectAccount<Basic>(BASIC_SELECT_NEW, { accounttype })
  bill.accounts.push(...picked.map(createAccountRow))
  bill.calcSumTo()
}

/** Sets the amount of an account row. Accounts have no discount, so the amount after discount is the same. */
export function setAccountAmount(bill: BaseBill, row: AccountRow, sumto: number) {
  Object.assign(row, { sumto, discountsumto: sumto })
  bill.calcSumTo()
}

/** Applies the current promotions to the bill and updates the totals. Missing gifts are loaded and added. */
export async function calcPromoteData(bill: BaseBill) {
  const canHavePromotions = 'promote' in bill.grid && !!lxapp.promote?.length
  if (!canHavePromotions) return bill.calcSumTo()
  const promotionChanges = findCurrentPromotionChanges(bill)
  applyPromotions(bill, promotionChanges)
  bill.calcSumTo()
  const giftIds = promotionChanges.newGifts.map(({ ware_id }) => ware_id)
  const missingGiftIds = giftIds.filter((id) => !findLoadedWare(id))
  if (missingGiftIds.length) await loadNewGifts(bill, missingGiftIds)
  else forgetGiftRequests(bill)
}

const GIFTS_NAME = '赠品'

/** Forgets which gifts were requested, and removes the messages about gifts that could not be loaded. */
function forgetGiftRequests(bill: BaseBill) {
  bill.requestedGiftIds = []
  const { lookups } = bill.form
  const failures = lookups.failed.filter(({ name }) => name === GIFTS_NAME)
  for (const failure of failures) lookups.remove(failure)
}

/**
 * Loads the gifts that are not in `requestedGiftIds`. Requesting a gift again could bring back an error message that
 * the user has dismissed.
 */
async function loadNewGifts(bill: BaseBill, ids: number[]) {
  const newIds = ids.filter((id) => !bill.requestedGiftIds.includes(id))
  bill.requestedGiftIds = ids
  if (newIds.length) await loadGifts(bill, newIds)
}

/**
 * Loads the goods records of gifts into the cache. Then adds the gifts to the bill by applying the promotions again.
 */
function loadGifts(bill: BaseBill, ids: number[]) {
  const cache = lxapp.cache[KVS_BASICTYPE_WARE]
  const loadWares = () => Promise.all(ids.map((id) => cache?.getData(id, true)))
  const reapplyPromotions = () => {
    applyPromotions(bill, findCurrentPromotionChanges(bill))
    bill.calcSumTo()
  }
  return bill.form.expect(GIFTS_NAME, loadWares, reapplyPromotions)
}

function findCurrentPromotionChanges({ wares, data, card }: BaseBill) {
  const now = S2I(data.plug?.now)
  return findPromotionChanges(wares, lxapp.promote!, { now, card })
}

type PromotionChanges = ReturnType<typeof findPromotionChanges>

/** Changes rows, removes outdated gifts, and adds the new gifts whose goods are loaded. */
function applyPromotions(bill: BaseBill, { changes, outdatedGifts, newGifts }: PromotionChanges) {
  for (const [row, fields] of changes) Object.assign(row, fields)
  if (outdatedGifts.length) bill.wares = bill.wares.filter((row) => !outdatedGifts.includes(row))
  for (const gift of newGifts) addGift(bill, gift)
}

function addGift(bill: BaseBill, { ware_id, ...gift }: GiftRow) {
  const ware = findLoadedWare(ware_id)
  if (ware && !ware.deleted) bill.wares.push(fillGridWare({ ...gift, ware: markRaw(ware) }, bill))
}
