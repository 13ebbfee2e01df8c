import { S2F, S2S } from '@/core/comDriver'
import { BATCH_MODE_SELECT } from '@/core/constants'
import type { Grid } from './grids'
import type { AccountRow, GoodsRow } from './row'

type Row = GoodsRow | AccountRow

/**
 * Returns a message that asks for the missing amount, quantity or SKU of a row. Account rows may have negative amounts.
 */
function missingValueMessage(row: Row): string | undefined {
  if ('account' in row)
    return S2F(row.sumto) ? undefined : `请输入明细金额，科目名称【${S2S(row.account.name)}】`
  const { ware, quantity, prop_value_id } = row
  if (S2F(quantity) <= 0) return `请输入明细数量，商品名称【${S2S(ware.name)}】`
  if (ware.useprop && !prop_value_id) return `请选择商品属性，商品名称【${S2S(ware.name)}】`
}

/** Whether the batch is the only missing input of a row. */
export function lacksBatch(grid: Grid, row: Row) {
  const isAccountRow = 'account' in row
  const lacksOtherInput = !!missingValueMessage(row)
  if (isAccountRow || lacksOtherInput) return false
  const picksBatches = 'batchMode' in grid && grid.batchMode === BATCH_MODE_SELECT
  const needsBatch = picksBatches && !!row.ware.uselifeactive
  return needsBatch && !row.batch_id
}

/** Returns a message that asks for the missing input of a row, or undefined if the row is complete. */
export const missingInputMessage = (grid: Grid, row: Row) =>
  lacksBatch(grid, row) ? '请选择商品批次' : missingValueMessage(row)

/** Returns the error message of the first incomplete row. A bill without rows is an error, too. */
export function findFirstFault(grid: Grid, rows: Row[]): string | undefined {
  if (!rows.length) return '请输入明细数据！'
  const faults = rows.map((row) => missingInputMessage(grid, row))
  return faults.find((fault) => fault !== undefined)
}

export function isRowStillFaulty(bill: { faulty?: { row?: Row }; grid: Grid }, row: Row) {
  const stoppedLastSave = bill.faulty?.row === row
  return stoppedLastSave && !!missingInputMessage(bill.grid, row)
}
