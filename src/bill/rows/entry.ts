/*
 * Fills cells of a goods row from choosers and keeps the row's stock figure in step with them. A
 * column name leads to a handler that awaits the operator's choice, writes the result straight
 * into the row and reports whether something was chosen. Only then is the stock quantity asked
 * again, for the ware, unit, batch, store and position that the row now has. The side of the
 * bill's grid decides which store the batch and stock lookups use.
 */
import {
  selectPosition,
  selectStock,
  selectWareBatch,
  selectWareUnit,
  type WareUnit,
} from '@/actions'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { BASIC_SELECT_NEW, BATCH_MODE_SELECT, WARE_MODE_IN } from '@/core/constants'
import { getBillStockQuantity } from '@/server'
import type { Basic, BatchRow } from '@/server/contract'
import type { BaseBill } from '../BaseBill'
import { changeGridWare } from './edit'
import type { GoodsGrid } from './grids'
import type { GoodsRow } from './row'

type Side = 'in' | 'out'

/**
 * Every `wareMode` other than `WARE_MODE_IN` counts as outgoing.
 */
const sideOf = (bill: BaseBill): Side =>
  (bill.grid as GoodsGrid).wareMode === WARE_MODE_IN ? 'in' : 'out'

/** Where the stock of a row is looked up: in its own store and position, else in the store of the head. */
export function getGridRowStockPosition(bill: BaseBill, row: GoodsRow) {
  // An id of 0 counts as missing: a row with store 0 on a bill whose head has store 7 is looked up
  // in store 7. If the head has none either, the store id is 0.
  const side = sideOf(bill)
  return {
    stock_id: row[`stock_${side}_id`] || (bill.controls[`stock_${side}`].value?.id ?? 0),
    position_id: row[`position_${side}_id`] || 0,
  }
}

/** Lets the operator choose a cell of the row editor; without a choice the row stays as it is. */
export async function onGridColumnEnter(bill: BaseBill, row: GoodsRow, column: string) {
  if (!bill.allows('actionselectware')) return
  // A column without a handler gives undefined here, so nothing changes and no stock is asked for.
  const changed = await columns[column]?.(bill, row)
  if (changed) await loadStockQuantity(bill, row)
}

const columns: Record<string, ((bill: BaseBill, row: GoodsRow) => Promise<boolean>) | undefined> = {
  async wareunit(bill, row) {
    const { ware } = row
    const unit = await selectWareUnit<Partial<WareUnit>>(S2I(ware.id), S2S(ware.name))
    if (!unit) return false
    // The new unit must be on the row before `changeGridWare` gets it. A rate that converts to 0
    // becomes 1.
    Object.assign(row, {
      unitno: S2I(unit.unitno),
      unitname: unit.unitname || S2S(ware.unitname),
      unitrate: S2F(unit.unitrate) || 1,
      barcode: unit.barcode || S2S(ware.barcode),
    })
    await changeGridWare(bill, row, 'wareunit')
    return true
  },
  stock_in_name: (_, row) => pickStore(row, 'in'),
  stock_out_name: (_, row) => pickStore(row, 'out'),
  position_in_name: (bill, row) => pickPosition(bill, row, 'in'),
  position_out_name: (bill, row) => pickPosition(bill, row, 'out'),
  async blocknumber(bill, row) {
    const { ware, prop_value_id, prop_value_name } = row
    const grid = bill.grid as GoodsGrid
    // Grids such as `buyGrid` have another batch mode, so they stop here without opening a
    // chooser.
    if (!ware.uselifeactive || grid.batchMode !== BATCH_MODE_SELECT) return false
    const goods = { ware_id: ware.id, ware_name: ware.name, prop_value_id, prop_value_name }
    const batch = await selectWareBatch<BatchRow>({
      ...goods,
      ...getGridRowStockPosition(bill, row),
    })
    if (batch) takeBatch(bill, row, batch)
    return !!batch
  },
}

const goodsOf = ({ ware, prop_value_id, unitno }: GoodsRow) => ({
  ware_id: ware.id,
  prop_value_id,
  unitno,
})

async function pickStore(row: GoodsRow, side: Side) {
  const [store] = await selectStock<Basic>(BASIC_SELECT_NEW, goodsOf(row))
  if (!store) return false
  // This comparison must run before the new id is written. Another store clears the old position,
  // while choosing the same store again keeps it.
  if (store.id !== row[`stock_${side}_id`]) setPosition(row, side)
  Object.assign(row, { [`stock_${side}_id`]: store.id, [`stock_${side}_name`]: store.name })
  return true
}

async function pickPosition(bill: BaseBill, row: GoodsRow, side: Side) {
  const stock_id = row[`stock_${side}_id`]
  // Unlike the stock lookup, this does not fall back to the store of the head: the row needs a
  // store of its own.
  if (!stock_id) {
    bill.form.showTip('请选择仓库!')
    return false
  }
  const [position] = await selectPosition<Basic>(BASIC_SELECT_NEW, { ...goodsOf(row), stock_id })
  if (position) setPosition(row, side, position)
  return !!position
}

const setPosition = (row: GoodsRow, side: Side, position?: Basic) =>
  Object.assign(row, {
    [`position_${side}_id`]: position?.id ?? 0,
    [`position_${side}_name`]: S2S(position?.name),
  })

/** A batch brings its dates and provider, and its place where rows have a store of their own. */
function takeBatch(bill: BaseBill, row: GoodsRow, batch: BatchRow) {
  Object.assign(row, {
    batch_id: S2S(batch.batch_id),
    blocknumber: S2S(batch.blocknumber),
    productdate: S2I(batch.productdate),
    expiredate: S2I(batch.expiredate),
    provider_id: S2I(batch.provider_id),
    provider_name: S2S(batch.provider_name),
  })
  const side = sideOf(bill)
  // `saleGrid` has the key `stock_out`, so its rows move to the place of the batch. `deliveryGrid`
  // lacks it, so its rows keep their store and position.
  if (!(`stock_${side}` in bill.grid)) return
  Object.assign(row, {
    [`stock_${side}_id`]: S2I(batch.stock_id),
    [`stock_${side}_name`]: S2S(batch.stock_name),
    [`position_${side}_id`]: S2I(batch.position_id),
    [`position_${side}_name`]: S2S(batch.position_name),
  })
}

/** What the store holds of a row; without an answer it keeps what it had. */
export async function loadStockQuantity(bill: BaseBill, row: GoodsRow) {
  if (!bill.editable || !row.ware.id) return
  const { prop_value_id, unitno, batch_id } = row
  const place = getGridRowStockPosition(bill, row)
  const asked = { ware_id: row.ware.id, prop_value_id, unitno, batch_id, ...place }
  try {
    row.stockquantity = S2F(await getBillStockQuantity(asked))
  } catch {
    // The figure only helps; the bill goes on without it.
  }
}
