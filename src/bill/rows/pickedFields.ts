import type { WareUnit } from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { BATCH_MODE_SELECT, WARE_MODE_IN } from '@/core/constants'
import type { Basic, BatchRow } from '@/server/contract'
import type { GoodsGrid } from './grids'
import type { GoodsRow } from './row'

export type Side = 'in' | 'out'

/** Whether goods of this bill come into a store or leave it. */
export const stockSideOf = ({ wareMode }: GoodsGrid): Side =>
  wareMode === WARE_MODE_IN ? 'in' : 'out'

/** The columns whose value is picked, and the type of record that is picked for each. */
interface PickedRecords {
  wareunit: Partial<WareUnit>
  stock_in_name: Basic
  stock_out_name: Basic
  position_in_name: Basic
  position_out_name: Basic
  provider_name: Basic
  blocknumber: Partial<BatchRow>
}

/** Returns the fields that a row gets from the record picked for one of its columns. */
export const fillGridWareData: {
  [Column in keyof PickedRecords]: (
    picked: PickedRecords[Column],
    row: GoodsRow,
    grid: GoodsGrid,
  ) => Partial<GoodsRow>
} = {
  wareunit: (unit, { ware }) => ({
    unitno: S2I(unit.unitno),
    unitname: S2S(unit.unitname || ware.unitname),
    unitrate: S2F(unit.unitrate) || 1,
    barcode: S2S(unit.barcode || ware.barcode),
  }),
  stock_in_name: (store, row, grid) => fieldsOfPickedStore('in', store, row, grid),
  stock_out_name: (store, row, grid) => fieldsOfPickedStore('out', store, row, grid),
  position_in_name: (position) => fieldsOfPosition('in', position),
  position_out_name: (position) => fieldsOfPosition('out', position),
  provider_name: ({ id, name }) => ({ provider_id: id, provider_name: name }),
  blocknumber: (batch, _, grid) => {
    const side = stockSideOf(grid)
    const rowsHaveStore = `stock_${side}` in grid
    if (!rowsHaveStore || !batch.stock_id) return fieldsOfBatch(batch)
    return { ...fieldsOfBatch(batch), ...placeFieldsOfBatch(side, batch) }
  },
}

const fieldsOfBatch = (batch: Partial<BatchRow>): Partial<GoodsRow> => ({
  batch_id: S2S(batch.batch_id),
  blocknumber: S2S(batch.blocknumber),
  productdate: S2I(batch.productdate),
  expiredate: S2I(batch.expiredate),
  provider_id: S2I(batch.provider_id),
  provider_name: S2S(batch.provider_name),
})

const fieldsOfStore = (side: Side, { id, name }: Partial<Basic>): Partial<GoodsRow> => ({
  [`stock_${side}_id`]: S2I(id),
  [`stock_${side}_name`]: S2S(name),
})

const fieldsOfPosition = (side: Side, { id, name }: Partial<Basic>): Partial<GoodsRow> => ({
  [`position_${side}_id`]: S2I(id),
  [`position_${side}_name`]: S2S(name),
})

/** Clears what belongs to the old store: the position, and the batch if it was picked there. */
function clearedPlaceFields(side: Side, grid: GoodsGrid): Partial<GoodsRow> {
  const emptyPosition = fieldsOfPosition(side, {})
  const isBatchFromStore = grid.batchMode === BATCH_MODE_SELECT && side === stockSideOf(grid)
  return isBatchFromStore ? { ...emptyPosition, ...fieldsOfBatch({}) } : emptyPosition
}

function fieldsOfPickedStore(side: Side, store: Basic, row: GoodsRow, grid: GoodsGrid) {
  const isSameStore = store.id === row[`stock_${side}_id`]
  if (isSameStore) return fieldsOfStore(side, store)
  return { ...fieldsOfStore(side, store), ...clearedPlaceFields(side, grid) }
}

/**
 * Returns the changed fields of a row after the store of its bill was changed. A row in the old store moves to the new
 * one. A row in any other store stays there, and so do all rows of a transfer.
 */
export function fieldsForNewBillStore(
  row: GoodsRow,
  side: Side,
  oldStoreId: number,
  store: Basic,
  grid: GoodsGrid,
): Partial<GoodsRow> {
  const rowStoreId = row[`stock_${side}_id`]
  const isSameStore = oldStoreId === store.id
  const isElsewhere = rowStoreId && rowStoreId !== oldStoreId
  const isTransfer = grid.stock_in && grid.stock_out
  if (isSameStore || isElsewhere || isTransfer) return {}

  const emptyPlace = clearedPlaceFields(side, grid)
  // A row without a store of its own always uses the store of the bill.
  if (!rowStoreId) return emptyPlace
  return { ...emptyPlace, ...fieldsOfStore(side, store) }
}

const storeCaptions = { in: '入库仓库', out: '出库仓库' }

/** Returns texts for the stores of a row that differ from those of its bill. */
export const differingStores = (
  row: GoodsRow,
  { columns }: GoodsGrid,
  controls: Record<`stock_${Side}`, { value?: Basic }>,
) =>
  (['in', 'out'] as const).flatMap((side) => {
    const storeId = row[`stock_${side}_id`]
    const billStoreId = controls[`stock_${side}`].value?.id
    const hasColumn = columns.includes(`stock_${side}_name`)
    if (!hasColumn || !storeId || storeId === billStoreId) return []
    return [`${storeCaptions[side]}：${row[`stock_${side}_name`]}`]
  })

/** The store and position of a batch. */
const placeFieldsOfBatch = (side: Side, batch: Partial<BatchRow>) => ({
  ...fieldsOfStore(side, { id: batch.stock_id, name: batch.stock_name }),
  ...fieldsOfPosition(side, { id: batch.position_id, name: batch.position_name }),
})
