import { getWareUnitName, type Ware } from '@/trade'
import { S2I } from '@/core/comDriver'
import type { Basic } from '@/server/contract'
import type { Grid } from './grids'
import { createGoodsRow, type GoodsRow } from './row'

/** The parts of a bill that contain default values for new rows. */
export interface BillHead {
  grid: Grid
  controls: Record<'defdiscount' | 'deftax', { text: string }> &
    Record<'stock_in' | 'stock_out', { value?: Basic }>
}

/** Creates a goods row from `data`. A missing discount, tax rate or store is taken from the head of the bill. */
export function fillGridWare(
  data: Partial<GoodsRow> & { ware: Ware },
  { grid, controls }: BillHead,
): GoodsRow {
  const row = createGoodsRow(data)
  row.unitname ||= getWareUnitName(row.ware, row.unitno)
  if (!row.discount || row.discount === 100) row.discount = parseDiscount(controls.defdiscount)
  row.taxrate ||= S2I(controls.deftax.text)
  return Object.assign(row, defaultStoreFields(row, { grid, controls }))
}

/**
 * Returns the default discount of a bill as the percentage that the customer pays. An invalid number counts as 100,
 * which means no discount.
 */
export function parseDiscount({ text }: { text: string }) {
  const discount = S2I(text)
  return discount > 0 && discount <= 100 ? discount : 100
}

/** Returns the missing stores of a row, taken from the head of the bill. */
export function defaultStoreFields(row: GoodsRow, { grid, controls }: BillHead): Partial<GoodsRow> {
  const stores: Partial<GoodsRow> = {}
  for (const storeKey of ['stock_in', 'stock_out'] as const) {
    const needsStore = storeKey in grid && !row[`${storeKey}_id`]
    const store = controls[storeKey].value
    if (needsStore && store) {
      stores[`${storeKey}_id`] = store.id
      stores[`${storeKey}_name`] = store.name
    }
  }
  return stores
}
