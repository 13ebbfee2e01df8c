import { markRaw } from 'vue'
import { selectAccount, selectWare, type Ware, type WareSelectRow } from '@/actions'
import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import {
  BASIC_SELECT_NEW,
  BILL_DETAIL_STATE_NORMAL,
  BILL_DETAIL_STATE_PROMOTE,
  BILL_DETAIL_STATE_PROMOTE_GIVE,
  DECIMAL_QUANTITY,
  KVS_BASICTYPE_WARE,
  PRICE_TYPE_INPUT,
  PRICE_TYPE_STEP,
} from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { Basic } from '@/server/contract'
import type { BaseBill } from '../BaseBill'
import { changeFigures, type Figure } from './figures'
import { findEqualRow } from './merge'
import { findPrice } from './price'
import { promoteRows, sortGifts } from './promote'
import { accountRow, goodsRow, type AccountRow, type GoodsRow } from './row'

/** What has changed on a row: a figure, or the goods, unit or SKU that its price depends on. */
export type Change = Figure | 'ware' | 'wareunit' | 'waresku'

interface Tracking {
  /** The price follows the goods; what brings its own price keeps it. */
  trackprice?: boolean
  /** Of several changes only the last one asks for promotions. */
  calcPromote?: boolean
}

/** The row with all that follows from a change. */
export function changeGridWareCore(
  bill: BaseBill,
  row: GoodsRow,
  changed: Change,
  trackprice = true,
): GoodsRow {
  const next = { ...row }
  const isNew = changed === 'ware' || changed === 'wareunit' || changed === 'waresku'
  const followsSteps = changed === 'quantity' && row.pricetype === PRICE_TYPE_STEP
  if (trackprice && (isNew || followsSteps)) {
    const { price, pricetype, discount } = findPrice(next, bill.priceContext)
    Object.assign(next, { price, pricetype, setprice: undefined })
    if (discount && isNew) next.discount = discount
  }
  const figure = isNew ? 'quantity' : changed
  if (!isNew && !['quantity', 'discount', 'taxrate'].includes(changed))
    next.pricetype = PRICE_TYPE_INPUT
  return Object.assign(next, changeFigures(next, figure))
}

/** Brings row, totals and promotions in line with a change. */
export async function changeGridWare(
  bill: BaseBill,
  row: GoodsRow,
  changed: Change,
  { trackprice = true, calcPromote = true }: Tracking = {},
) {
  Object.assign(row, changeGridWareCore(bill, row, changed, trackprice))
  bill.calcSumTo()
  if (calcPromote) await calcPromoteData(bill)
}

const defaultDiscount = (text: string) => {
  const discount = S2I(text)
  return discount > 0 && discount <= 100 ? discount : 100
}

/** A new goods row with the defaults of the bill. */
export function fillGridWare(bill: BaseBill, data: Partial<GoodsRow> & { ware: Ware }): GoodsRow {
  const { controls, grid } = bill
  const row = { ...goodsRow(), ...data, ware: markRaw(data.ware) }
  row.unitname ||= S2S(row.ware.unitname)
  if (!data.discount || data.discount === 100)
    row.discount = bill.has('defdiscount') ? defaultDiscount(controls.defdiscount.text) : 100
  if (!data.taxrate && bill.has('deftax')) row.taxrate = S2I(controls.deftax.text)
  for (const side of ['stock_in', 'stock_out'] as const) {
    const store = side in grid && controls[side].value
    if (store) Object.assign(row, { [`${side}_id`]: store.id, [`${side}_name`]: store.name })
  }
  return row
}

/** Adds goods: to an equal row, or as a row of their own. */
export async function appendGridWare(
  bill: BaseBill,
  data: Partial<GoodsRow> & { ware: Ware },
  { trackprice = true, calcPromote = true }: Tracking = {},
) {
  const row = changeGridWareCore(bill, fillGridWare(bill, data), 'ware', trackprice)
  const equal = findEqualRow(bill.wares, row)
  if (equal) {
    equal.quantity = F2F(S2F(equal.quantity) + row.quantity, DECIMAL_QUANTITY)
    return changeGridWare(bill, equal, 'quantity', { trackprice, calcPromote })
  }
  bill.wares.push(row)
  bill.calcSumTo()
  if (calcPromote) await calcPromoteData(bill)
}

export async function delGridRow(bill: BaseBill, row: GoodsRow | AccountRow) {
  if (!bill.editable) return
  const rows: object[] = 'account' in row ? bill.accounts : bill.wares
  const place = rows.indexOf(row)
  if (place < 0) return
  rows.splice(place, 1)
  bill.calcSumTo()
  await calcPromoteData(bill)
}

/** Lets the operator pick goods; each chosen line becomes a row. */
export async function btnSelectWareClick(bill: BaseBill, searchStr?: string) {
  if (!bill.allows('actionselectware')) return
  const { billtype, grid, partner, controls } = bill
  const picked = await selectWare(BASIC_SELECT_NEW, {
    billtype,
    orientation: grid.orientation,
    client_id: partner.value?.id ?? 0,
    stock_id: (controls.stock_in.value ?? controls.stock_out.value)?.id ?? 0,
    searchStr,
  })
  await appendWares(bill, picked)
}

export async function appendWares(bill: BaseBill, picked: WareSelectRow[]) {
  for (const [place, line] of picked.entries())
    await appendGridWare(
      bill,
      { ...line, quantity: S2F(line.quantity) || 1 },
      { calcPromote: place === picked.length - 1 },
    )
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

/** Applies the promotions in force; a gift whose ware has to be fetched comes a moment later. */
export async function calcPromoteData(bill: BaseBill) {
  if (!('promote' in bill.grid) || !lxapp.promote?.length) return
  const missing = applyPromotions(bill)
  if (!missing.length) return
  const wares = lxapp.cache[KVS_BASICTYPE_WARE]
  await Promise.all(missing.map((id) => wares?.getData(id, true).catch(() => undefined)))
  applyPromotions(bill)
}

/** Answers the wares that are to be given away and are not known yet. */
function applyPromotions(bill: BaseBill): number[] {
  const now = S2I(bill.data.plug?.now)
  const { promoted, due } = promoteRows(bill.wares, lxapp.promote!, { now, card: bill.card })

  for (const { row, promote_id, figure, value } of promoted) {
    const state = BILL_DETAIL_STATE_PROMOTE
    if (row.state === state && row.promote_id === promote_id && row[figure] === value) continue
    Object.assign(row, { state, promote_id, [figure]: value })
    Object.assign(row, changeFigures(row, figure, true))
  }
  const marked = new Set(promoted.map(({ row }) => row))
  for (const row of bill.wares)
    if (row.state === BILL_DETAIL_STATE_PROMOTE && !marked.has(row))
      Object.assign(row, { state: BILL_DETAIL_STATE_NORMAL, promote_id: 0 })

  const { kept, stale, missing } = sortGifts(bill.wares, due)
  for (const [row, quantity] of kept) row.quantity = quantity
  if (stale.length) bill.wares = bill.wares.filter((row) => !stale.includes(row))

  const unknown: number[] = []
  for (const { ware_id, ...gift } of missing) {
    const ware = lxapp.cache[KVS_BASICTYPE_WARE]?.value(ware_id) as Ware | undefined
    if (!ware || ware.simplemode) unknown.push(ware_id)
    else {
      const row = fillGridWare(bill, { ...gift, ware, state: BILL_DETAIL_STATE_PROMOTE_GIVE })
      bill.wares.push(Object.assign(row, changeFigures(row, 'quantity')))
    }
  }
  bill.calcSumTo()
  return unknown
}
