import { markRaw } from 'vue'
import { selectAccount } from '@/actions'
import { type Ware } from '@/trade'
import { F2F, S2F, S2I } from '@/core/comDriver'
import { BASIC_SELECT_NEW, DECIMAL_QUANTITY, KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { Basic } from '@/server/contract'
import type { BaseBill } from '../BaseBill'
import { changeGridWareCore, type Change } from './change'
import { fillGridWare } from './fill'
import { findEqualRow } from './merge'
import { promoteRows } from './promote'
import { accountRow, type AccountRow, type GoodsRow } from './row'

interface Tracking {
  /** The price follows the goods; what brings its own price keeps it. */
  trackprice?: boolean
  /** Of several changes only the last one asks for promotions. */
  calcPromote?: boolean
}

/** Brings row, totals and promotions in line with a change. */
export async function changeGridWare(
  bill: BaseBill,
  row: GoodsRow,
  changed: Change,
  { trackprice = true, calcPromote = true }: Tracking = {},
) {
  Object.assign(row, changeGridWareCore(row, changed, trackprice ? bill.priceContext : undefined))
  if (calcPromote) await calcPromoteData(bill)
  else bill.calcSumTo()
}

/** Adds goods to an equal row, or as a row of their own, and answers the row. */
export async function appendGridWare(
  bill: BaseBill,
  data: Partial<GoodsRow> & { ware: Ware },
  { trackprice = true, calcPromote = true }: Tracking = {},
): Promise<GoodsRow> {
  const row = fillGridWare({ ...data, ware: markRaw(data.ware) }, bill)
  Object.assign(row, changeGridWareCore(row, 'ware', trackprice ? bill.priceContext : undefined))
  const equal = findEqualRow(bill.wares, row, lxapp.promote)
  if (equal) {
    equal.quantity = F2F(S2F(equal.quantity) + row.quantity, DECIMAL_QUANTITY)
    await changeGridWare(bill, equal, 'quantity', { trackprice, calcPromote })
    return equal
  }
  bill.wares.push(row)
  if (calcPromote) await calcPromoteData(bill)
  else bill.calcSumTo()
  return row
}

export async function delGridRow(bill: BaseBill, row: GoodsRow | AccountRow) {
  if (!bill.editable) return
  const rows: object[] = 'account' in row ? bill.accounts : bill.wares
  const place = rows.indexOf(row)
  if (place < 0) return
  rows.splice(place, 1)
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
  const { length } = applyPromotions(bill)
  const { arrivals } = bill.form
  const expected = arrivals.list.find(({ name }) => name === GIFTS)
  if (length && !expected) await expectGifts(bill)
  // What could not be had is not due any more.
  if (!length && expected?.fault) arrivals.drop(expected)
}

const GIFTS = '赠品'

function expectGifts(bill: BaseBill) {
  const wares = lxapp.cache[KVS_BASICTYPE_WARE]
  const find = () => Promise.all(applyPromotions(bill).map((id) => wares?.getData(id, true)))
  const take = () => (applyPromotions(bill).length ? '没有找到商品' : undefined)
  return bill.form.expect(GIFTS, find, take)
}

/** Answers the wares that are to be given away and are not known yet. */
function applyPromotions(bill: BaseBill): number[] {
  const moment = { now: S2I(bill.data.plug?.now), card: bill.card }
  const { changes, stale, missing } = promoteRows(bill.wares, lxapp.promote!, moment)
  for (const [row, fields] of changes) Object.assign(row, fields)
  if (stale.length) bill.wares = bill.wares.filter((row) => !stale.includes(row))

  const unknown: number[] = []
  for (const { ware_id, ...row } of missing) {
    const ware = lxapp.cache[KVS_BASICTYPE_WARE]?.value(ware_id) as Ware | undefined
    if (!ware || ware.simplemode) unknown.push(ware_id)
    else bill.wares.push(fillGridWare({ ...row, ware: markRaw(ware) }, bill))
  }
  bill.calcSumTo()
  return unknown
}
