/*
 * Checks which fields a row takes over from a record picked in its unit, store or batch column.
 * The functions return only the changed fields, so the cases also assert which fields must be
 * absent: an absent field leaves the row as it is.
 */
import { expect, test } from 'vitest'
import { allotGrid, buyBackGrid, saleGrid } from './grids'
import { fillGridWareData as fill } from './picked'
import { goodsRow } from './row'

const row = goodsRow({
  ware: { id: 1, unitname: '瓶', barcode: '690' },
  stock_out_id: 7,
  position_out_id: 70,
})

test('a unit brings its name, rate and barcode; the base unit has those of the ware', () => {
  const box = { unitno: 1, unitname: '箱', unitrate: 12, barcode: '691' }
  expect(fill.wareunit(box, row, saleGrid)).toEqual(box)
  // An empty unit gives unitno 0 and rate 1, and the name and barcode fall back to the ware.
  const base = { unitno: 0, unitname: '瓶', unitrate: 1, barcode: '690' }
  expect(fill.wareunit({}, row, saleGrid)).toEqual(base)
})

test('another store takes its position away, the same one keeps it', () => {
  const store = (id: number) => fill.stock_out_name({ id, name: '门店' }, row, saleGrid)
  expect(store(8)).toMatchObject({ stock_out_id: 8, position_out_id: 0, position_out_name: '' })
  expect(store(7)).not.toHaveProperty('position_out_id')
})

test('a batch moves a row to its place where rows have a store of their own', () => {
  const batch = {
    batch_id: '5',
    blocknumber: 'A1',
    productdate: 86400,
    stock_id: 8,
    position_id: 80,
  }
  // The batch has no expiredate, which becomes 0 and not undefined.
  const dates = { blocknumber: 'A1', productdate: 86400, expiredate: 0 }
  const place = { stock_out_id: 8, position_out_id: 80 }
  expect(fill.blocknumber(batch, row, saleGrid)).toMatchObject({ ...dates, ...place })
  expect(fill.blocknumber(batch, row, allotGrid)).toMatchObject(place)
  // This grid has no stock_out key, so the store of the batch is ignored.
  expect(fill.blocknumber(batch, row, buyBackGrid)).not.toHaveProperty('stock_out_id')
})
