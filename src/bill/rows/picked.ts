import type { WareUnit } from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { WARE_MODE_IN } from '@/core/constants'
import type { Basic, BatchRow } from '@/server/contract'
import type { GoodsGrid } from './grids'
import type { GoodsRow } from './row'

export type Side = 'in' | 'out'

/** The side whose store the goods of a row come to or go from. */
export const sideOf = ({ wareMode }: GoodsGrid): Side => (wareMode === WARE_MODE_IN ? 'in' : 'out')

/** The columns of a row that are picked, and the record that is picked for each. */
interface Picks {
  wareunit: Partial<WareUnit>
  stock_in_name: Basic
  stock_out_name: Basic
  position_in_name: Basic
  position_out_name: Basic
  provider_name: Basic
  blocknumber: Partial<BatchRow>
}

/** What a row takes over from the record that was picked for one of its columns. */
export const fillGridWareData: {
  [Column in keyof Picks]: (
    picked: Picks[Column],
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
  stock_in_name: (store, row) => otherStore('in', store, row),
  stock_out_name: (store, row) => otherStore('out', store, row),
  position_in_name: (position) => positionFields('in', position),
  position_out_name: (position) => positionFields('out', position),
  provider_name: ({ id, name }) => ({ provider_id: id, provider_name: name }),
  blocknumber: (batch, _, grid) => ({
    batch_id: S2S(batch.batch_id),
    blocknumber: S2S(batch.blocknumber),
    productdate: S2I(batch.productdate),
    expiredate: S2I(batch.expiredate),
    provider_id: S2I(batch.provider_id),
    provider_name: S2S(batch.provider_name),
    ...(`stock_${sideOf(grid)}` in grid && batch.stock_id && placeOf(sideOf(grid), batch)),
  }),
}

const storeFields = (side: Side, { id, name }: Partial<Basic>): Partial<GoodsRow> => ({
  [`stock_${side}_id`]: S2I(id),
  [`stock_${side}_name`]: S2S(name),
})

const positionFields = (side: Side, { id, name }: Partial<Basic>): Partial<GoodsRow> => ({
  [`position_${side}_id`]: S2I(id),
  [`position_${side}_name`]: S2S(name),
})

/** A position belongs to its store, and goes with it. */
const otherStore = (side: Side, store: Basic, row: GoodsRow) => ({
  ...storeFields(side, store),
  ...(store.id !== row[`stock_${side}_id`] && positionFields(side, {})),
})

/** Rows that have a store of their own move to where the batch lies. */
const placeOf = (side: Side, batch: Partial<BatchRow>) => ({
  ...storeFields(side, { id: batch.stock_id, name: batch.stock_name }),
  ...positionFields(side, { id: batch.position_id, name: batch.position_name }),
})
