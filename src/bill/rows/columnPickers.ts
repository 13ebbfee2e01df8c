import {
  selectPosition,
  selectProvider,
  selectStock,
  selectWareBatch,
  selectWarePrice,
  selectWareUnit,
} from '@/actions'
import { expiryDate } from '@/trade'
import { applyLatestResponse } from '@/core/concurrency'
import { S2F, S2I, S2S, type Stamp } from '@/core/comDriver'
import { BASIC_SELECT_NEW, BATCH_MODE_SELECT, KVS_BASICTYPE_WARE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { getBillStockQuantity } from '@/server'
import type { Basic } from '@/server/contract'
import type { BaseBill } from '../BaseBill'
import { changeGridWare, copyCachedWare } from './edit'
import type { GoodsGrid } from './grids'
import {
  fieldsAfterStoreChange,
  fieldsOfPickedBatch,
  fieldsOfPosition,
  fieldsOfProvider,
  fieldsOfUnit,
  goodsDirection,
  type Direction,
} from './pickedFields'
import type { GoodsRow } from './row'

/** Returns where to look up the stock of a row: in its own store and position, or else in the store of the bill. */
export function getGridRowStockPosition({ grid, controls }: BaseBill, row: GoodsRow) {
  const direction = goodsDirection(grid as GoodsGrid)
  const storeOfRow = row[`stock_${direction}_id`]
  const positionOfRow = row[`position_${direction}_id`]
  const storeOfBill = controls[`stock_${direction}`].value?.id ?? 0
  return { stock_id: storeOfRow || storeOfBill, position_id: positionOfRow || 0 }
}

/** Like `pickColumnValue`, but does nothing if the goods of the bill cannot be changed. */
export async function onGridColumnEnter(bill: BaseBill, row: GoodsRow, column: string) {
  if (bill.canUse('actionselectware')) await pickColumnValue(bill, row, column)
}

export async function pickColumnValue(bill: BaseBill, row: GoodsRow, column: string) {
  const fields = await pickers[column]?.(bill, row)
  if (!fields) return
  Object.assign(row, fields)
  const affectsAmounts = column === 'wareunit' || column === 'price'
  if (affectsAmounts) await changeGridWare(bill, row, column)
  await loadStockQuantity(bill, row)
}

/** Returns the production date that the user has typed, and the expiry date that follows from the shelf life. */
export const productDates = ({ ware }: GoodsRow, productdate: Stamp) => ({
  productdate,
  expiredate: expiryDate(ware, productdate),
})

/** One function for each column: lets the user pick a value and returns the changed fields of the row. */
const pickers: Record<string, typeof pickUnit | undefined> = {
  wareunit: pickUnit,
  stock_in_name: (bill, row) => pickStore(bill, row, 'in'),
  stock_out_name: (bill, row) => pickStore(bill, row, 'out'),
  position_in_name: (bill, row) => pickPosition(bill, row, 'in'),
  position_out_name: (bill, row) => pickPosition(bill, row, 'out'),
  provider_name: pickProvider,
  blocknumber: pickBatch,
  price: pickPrice,
}

const reloadCachedWare = ({ ware }: GoodsRow) => lxapp.cache[KVS_BASICTYPE_WARE]?.renew([ware.id])

async function pickUnit(_: BaseBill, row: GoodsRow): Promise<Partial<GoodsRow> | undefined> {
  // The prices in the row may be outdated. They are reloaded while the user picks a unit.
  void reloadCachedWare(row)
  const { id, name } = row.ware
  const unit = await selectWareUnit(S2I(id), S2S(name))
  if (!unit) return
  const unitFields = fieldsOfUnit(unit, row)
  const isSameUnit = unitFields.unitno === row.unitno && unitFields.unitrate === (row.unitrate || 1)
  // Picking the same unit again must not replace a price that the user has typed.
  if (isSameUnit) return
  copyCachedWare(row)
  return unitFields
}

const wareParams = ({ ware, prop_value_id, unitno }: GoodsRow) => ({
  ware_id: ware.id,
  prop_value_id,
  unitno,
})

async function pickStore({ grid }: BaseBill, row: GoodsRow, direction: Direction) {
  const [store] = await selectStock<Basic>(BASIC_SELECT_NEW, wareParams(row))
  if (!store) return
  return fieldsAfterStoreChange(direction, store, row, grid as GoodsGrid)
}

async function pickPosition({ form }: BaseBill, row: GoodsRow, direction: Direction) {
  const stock_id = row[`stock_${direction}_id`]
  if (!stock_id) {
    form.showTip('请选择仓库!')
    return
  }
  const [position] = await selectPosition<Basic>(BASIC_SELECT_NEW, { ...wareParams(row), stock_id })
  if (!position) return
  return fieldsOfPosition(direction, position)
}

async function pickProvider() {
  const [provider] = await selectProvider<Basic>()
  return provider && fieldsOfProvider(provider)
}

async function pickPrice(bill: BaseBill, row: GoodsRow) {
  const picked = await selectWarePrice({
    ...wareParams(row),
    ...getGridRowStockPosition(bill, row),
  })
  return picked && { price: S2F(picked.price) }
}

async function pickBatch(bill: BaseBill, row: GoodsRow) {
  const { ware, prop_value_id, prop_value_name } = row
  const grid = bill.grid as GoodsGrid
  const canPickBatch = ware.uselifeactive && grid.batchMode === BATCH_MODE_SELECT
  if (!canPickBatch) return
  const goods = { ware_id: ware.id, ware_name: ware.name, prop_value_id, prop_value_name }
  const storePlace = getGridRowStockPosition(bill, row)
  const batch = await selectWareBatch({ ...goods, ...storePlace })
  if (!batch) return
  return fieldsOfPickedBatch(batch, grid)
}

/**
 * Loads the stock of the goods in a row. The stock is only shown for information. So if loading fails, the old value
 * stays and no error is shown.
 */
export async function loadStockQuantity(bill: BaseBill, row: GoodsRow) {
  if (!row.ware.id) return
  const { prop_value_id, unitno, batch_id } = row
  const storePlace = getGridRowStockPosition(bill, row)
  const query = { ware_id: row.ware.id, prop_value_id, unitno, batch_id, ...storePlace }
  const request = getBillStockQuantity(query)
  const showQuantity = (quantity: unknown) => {
    row.stockquantity = S2F(quantity)
  }
  const ignoreError = () => {}
  await applyLatestResponse(row, request, showQuantity).catch(ignoreError)
}
