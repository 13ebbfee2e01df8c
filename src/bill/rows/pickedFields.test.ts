/*
 * Checks which fields of a row change when the user picks a unit, store or batch, or when the
 * whole bill gets another store. The functions return partial rows, so a field that must keep its
 * value is either missing from the result or checked after the result is spread over the row. The
 * last case checks the captions for stores that differ from those of the bill.
 */
import { expect, test } from 'vitest'
import {
  allotGrid,
  buyBackGrid,
  buyGrid,
  outgoingGoodsGrid,
  saleGrid,
  type GoodsGrid,
} from './grids'
import {
  fillGridWareData as fill,
  fieldsAfterBillStoreChange,
  differingStores,
} from './pickedFields'
import { createGoodsRow, type GoodsRow } from './row'

const row = createGoodsRow({
  ware: { id: 1, unitname: '瓶', barcode: '690' },
  stock_out_id: 7,
  position_out_id: 70,
})

test('a row gets the name, rate and barcode of the picked unit, or those of the goods for the base unit', () => {
  const box = { unitno: 1, unitname: '箱', unitrate: 12, barcode: '691' }
  expect(fill.wareunit(box, row, saleGrid)).toEqual(box)
  const base = { unitno: 0, unitname: '瓶', unitrate: 1, barcode: '690' }
  expect(fill.wareunit({}, row, saleGrid)).toEqual(base)
})

test('picking another store clears position and batch, picking the same one keeps them', () => {
  const store = (id: number) => fill.stock_out_name({ id, name: '门店' }, row, saleGrid)
  // The batch goes too, because in this grid it is picked from the stock of the store that the row
  // leaves.
  const nothing = { position_out_id: 0, position_out_name: '', batch_id: '', blocknumber: '' }
  expect(store(8)).toMatchObject({ stock_out_id: 8, ...nothing })
  expect(store(7)).not.toHaveProperty('position_out_id')
})

test('a row moves to the store of the picked batch if rows have their own store', () => {
  const batch = {
    batch_id: '5',
    blocknumber: 'A1',
    productdate: 86400,
    stock_id: 8,
    position_id: 80,
  }
  const dates = { blocknumber: 'A1', productdate: 86400, expiredate: 0 }
  const place = { stock_out_id: 8, position_out_id: 80 }
  expect(fill.blocknumber(batch, row, saleGrid)).toMatchObject({ ...dates, ...place })
  expect(fill.blocknumber(batch, row, allotGrid)).toMatchObject(place)
  // Without a stock_out key in the grid, only the batch's own fields are returned and its store
  // and position are dropped.
  expect(fill.blocknumber(batch, row, buyBackGrid)).not.toHaveProperty('stock_out_id')
})

const shop = { id: 8, name: '门店' }
const picked = { position_out_id: 70, batch_id: '5', blocknumber: 'A1' }
const left = { position_out_id: 0, batch_id: '', blocknumber: '' }

// Each case gives the row before and after the bill goes from store 7 to store 8. A row in store 9
// is left alone, and a row without a store keeps 0 because it follows the bill, but still loses
// its position and batch. A transfer grid has both stock_in and stock_out, so nothing changes.
test.each<[string, GoodsGrid, Partial<GoodsRow>, Partial<GoodsRow>]>([
  ['in the old store', saleGrid, { stock_out_id: 7, ...picked }, { stock_out_id: 8, ...left }],
  ['in another store', saleGrid, { stock_out_id: 9, ...picked }, { stock_out_id: 9, ...picked }],
  ['without its own store', outgoingGoodsGrid, picked, { stock_out_id: 0, ...left }],
  ['of a transfer', allotGrid, { stock_out_id: 7, ...picked }, { stock_out_id: 7, ...picked }],
])('the store of the bill is changed: a row %s', (_, grid, before, after) => {
  const row = createGoodsRow(before)
  expect({ ...row, ...fieldsAfterBillStoreChange(row, 'out', 7, shop, grid) }).toMatchObject(after)
  // Here the old store is already 8, the id of the new one, so no field may change, whatever the
  // row contains.
  expect(fieldsAfterBillStoreChange(row, 'out', 8, shop, grid)).toEqual({})
})

test('a typed batch stays when the goods move to another store', () => {
  const row = createGoodsRow({ stock_in_id: 7, blocknumber: 'B1', position_in_id: 70 })
  // Batch fields are cleared only where the grid selects batches from stock, so B1 survives while
  // position 70 becomes 0.
  const moved = { ...row, ...fieldsAfterBillStoreChange(row, 'in', 7, shop, buyGrid) }
  expect(moved).toMatchObject({ stock_in_id: 8, blocknumber: 'B1', position_in_id: 0 })
})

test('a row only names stores that differ from those of its bill', () => {
  const row = createGoodsRow({ stock_in_id: 8, stock_out_id: 9, stock_out_name: '旧仓' })
  const controls = { stock_in: { value: shop }, stock_out: { value: shop } }
  // The incoming store 8 equals that of the bill and is skipped; 9 differs and is named.
  expect(differingStores(row, allotGrid, controls)).toEqual(['出库仓库：旧仓'])
  // Store 9 still differs, but this grid has no column for the outgoing store.
  expect(differingStores(row, buyGrid, controls)).toEqual([])
})
