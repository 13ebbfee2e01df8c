import type { WareUnit } from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { BATCH_MODE_SELECT, WARE_MODE_IN } from '@/core/constants'
import type { Basic, BatchRow } from '@/server/contract'
import type { GoodsGrid } from './grids'
import type { GoodsRow } from './row'

export type Direction = 'in' | 'out'

/** Whether goods of this bill come into a store or leave it. */
export const goodsDirection = ({ wareMode }: GoodsGrid): Direction =>
  wareMode === WARE_MODE_IN ? 'in' : 'out'

/** For each column in which the user picks a record: the type of this record. */
interface PickedRecords {
  wareunit: Partial<WareUnit>
  stock_in_name: Basic
  stock_out_name: Basic
  position_in_name: Basic
  position_out_name: Basic
  provider_name: Basic
  blocknumber: Partial<BatchRow>
}

/**
 * For each column in which the user picks a record: a function that returns the changed fields of the row. For example,
 * a picked unit changes the name and the barcode.
 */
export const fillGridWareData: {
  [Column in keyof PickedRecords]: (
    picked: PickedRecords[Column],
    row: GoodsRow,
    grid: GoodsGrid,
  ) => Partial<GoodsRow>
} = {
  wareunit: (unit, row) => fieldsOfUnit(unit, row),
  stock_in_name: (store, row, grid) => fieldsAfterStoreChange('in', store, row, grid),
  stock_out_name: (store, row, grid) => fieldsAfterStoreChange('out', store, row, grid),
  position_in_name: (position) => fieldsOfPosition('in', position),
  position_out_name: (position) => fieldsOfPosition('out', position),
  provider_name: (provider) => fieldsOfProvider(provider),
  blocknumber: (batch, _, grid) => fieldsOfPickedBatch(batch, grid),
}

export const fieldsOfUnit = (unit: Partial<WareUnit>, { ware }: GoodsRow) => ({
  unitno: S2I(unit.unitno),
  unitname: S2S(unit.unitname || ware.unitname),
  unitrate: S2F(unit.unitrate) || 1,
  barcode: S2S(unit.barcode || ware.barcode),
})

export const fieldsOfProvider = ({ id, name }: Basic) => ({ provider_id: id, provider_name: name })

/**
 * Returns the row fields that a picked batch sets. If each row has its own store, this includes the place of the batch.
 */
export function fieldsOfPickedBatch(batch: Partial<BatchRow>, grid: GoodsGrid): Partial<GoodsRow> {
  const direction = goodsDirection(grid)
  const rowsHaveStore = `stock_${direction}` in grid
  if (!rowsHaveStore || !batch.stock_id) return fieldsOfBatch(batch)
  return { ...fieldsOfBatch(batch), ...placeFieldsOfBatch(direction, batch) }
}

const fieldsOfBatch = (batch: Partial<BatchRow>): Partial<GoodsRow> => ({
  batch_id: S2S(batch.batch_id),
  blocknumber: S2S(batch.blocknumber),
  productdate: S2I(batch.productdate),
  expiredate: S2I(batch.expiredate),
  provider_id: S2I(batch.provider_id),
  provider_name: S2S(batch.provider_name),
})

const fieldsOfStore = (direction: Direction, { id, name }: Partial<Basic>): Partial<GoodsRow> => ({
  [`stock_${direction}_id`]: S2I(id),
  [`stock_${direction}_name`]: S2S(name),
})

export const fieldsOfPosition = (
  direction: Direction,
  { id, name }: Partial<Basic>,
): Partial<GoodsRow> => ({
  [`position_${direction}_id`]: S2I(id),
  [`position_${direction}_name`]: S2S(name),
})

/**
 * Returns the fields that clear the position (the shelf) of a row when the row moves to another store. A batch that was
 * picked from the stock of the old store is cleared, too.
 */
function fieldsClearedByStoreChange(direction: Direction, grid: GoodsGrid): Partial<GoodsRow> {
  const noPosition = fieldsOfPosition(direction, {})
  const noBatch = fieldsOfBatch({})
  const isBatchPickedFromStore =
    grid.batchMode === BATCH_MODE_SELECT && direction === goodsDirection(grid)
  return isBatchPickedFromStore ? { ...noPosition, ...noBatch } : noPosition
}

export function fieldsAfterStoreChange(
  direction: Direction,
  store: Basic,
  row: GoodsRow,
  grid: GoodsGrid,
) {
  const isSameStore = store.id === row[`stock_${direction}_id`]
  if (isSameStore) return fieldsOfStore(direction, store)
  return { ...fieldsOfStore(direction, store), ...fieldsClearedByStoreChange(direction, grid) }
}

/**
 * Returns the fields of a row that change when the bill gets another store. Rows in the old store move to the new one.
 * The rows of a transfer between two stores do not change.
 */
export function fieldsAfterBillStoreChange(
  row: GoodsRow,
  direction: Direction,
  oldStoreId: number,
  store: Basic,
  grid: GoodsGrid,
): Partial<GoodsRow> {
  const rowStoreId = row[`stock_${direction}_id`]
  const isSameStore = oldStoreId === store.id
  const isElsewhere = rowStoreId && rowStoreId !== oldStoreId
  const isTransfer = grid.stock_in && grid.stock_out
  if (isSameStore || isElsewhere || isTransfer) return {}

  const emptyPlace = fieldsClearedByStoreChange(direction, grid)
  // A row without its own store uses the store of the bill, so only its position and batch are cleared.
  if (!rowStoreId) return emptyPlace
  return { ...emptyPlace, ...fieldsOfStore(direction, store) }
}

const storeCaptions = { in: '入库仓库', out: '出库仓库' }

/** Names the stores of a row that differ from those of the bill, for example "出库仓库：门店". */
export const differingStores = (
  row: GoodsRow,
  { columns }: GoodsGrid,
  controls: Record<`stock_${Direction}`, { value?: Basic }>,
) =>
  (['in', 'out'] as const).flatMap((direction) => {
    const storeId = row[`stock_${direction}_id`]
    const billStoreId = controls[`stock_${direction}`].value?.id
    const hasColumn = columns.includes(`stock_${direction}_name`)
    if (!hasColumn || !storeId || storeId === billStoreId) return []
    return [`${storeCaptions[direction]}：${row[`stock_${direction}_name`]}`]
  })

const placeFieldsOfBatch = (direction: Direction, batch: Partial<BatchRow>) => ({
  ...fieldsOfStore(direction, { id: batch.stock_id, name: batch.stock_name }),
  ...fieldsOfPosition(direction, { id: batch.position_id, name: batch.position_name }),
})
