import { getWareUnitName, type Ware } from '@/trade'
import { S2I } from '@/core/comDriver'
import type { Basic } from '@/server/contract'
import type { Grid } from './grids'
import { goodsRow, type GoodsRow } from './row'

/** What rows take over from the head of their bill. */
export interface BillHead {
  grid: Grid
  controls: Record<'defdiscount' | 'deftax', { text: string }> &
    Record<'stock_in' | 'stock_out', { value?: Basic }>
}

/** A new goods row with the defaults of its bill. */
export function fillGridWare(
  data: Partial<GoodsRow> & { ware: Ware },
  { grid, controls }: BillHead,
): GoodsRow {
  const row = goodsRow(data)
  row.unitname ||= getWareUnitName(row.ware, row.unitno)
  if (!row.discount || row.discount === 100) row.discount = parseDiscount(controls.defdiscount)
  row.taxrate ||= S2I(controls.deftax.text)
  return Object.assign(row, storesFromHead(row, { grid, controls }))
}

/** The discount of the head; one that would give goods away, or cost more, is none. */
export function parseDiscount({ text }: { text: string }) {
  const discount = S2I(text)
  return discount > 0 && discount <= 100 ? discount : 100
}

/** The stores of the head, where rows of this kind have one of their own and this one has none yet. */
export function storesFromHead(row: GoodsRow, { grid, controls }: BillHead): Partial<GoodsRow> {
  const stores: Partial<GoodsRow> = {}
  for (const side of ['stock_in', 'stock_out'] as const) {
    const store = side in grid && !row[`${side}_id`] && controls[side].value
    if (store) Object.assign(stores, { [`${side}_id`]: store.id, [`${side}_name`]: store.name })
  }
  return stores
}
