import { S2F, S2S } from '@/core/comDriver'
import { BATCH_MODE_SELECT } from '@/core/constants'
import type { GoodsGrid } from './grids'
import type { AccountRow, GoodsRow } from './row'

const NOTHING = '请输入明细数据！'

/** The first fault of the goods rows, in words. */
export function checkWareGrid({ batchMode }: GoodsGrid, rows: GoodsRow[]): string | undefined {
  for (const { ware, quantity, prop_value_id, batch_id } of rows) {
    if (S2F(quantity) <= 0) return `请输入明细数量，商品名称【${S2S(ware.name)}】`
    if (ware.useprop && !prop_value_id) return `请选择商品属性，商品名称【${S2S(ware.name)}】`
    if (batchMode === BATCH_MODE_SELECT && ware.uselifeactive && !batch_id) return '请选择商品批次'
  }
  return rows.length ? undefined : NOTHING
}

/** The first fault of the account rows; an amount may be negative. */
export function checkAccountGrid(rows: AccountRow[]): string | undefined {
  const empty = rows.find(({ sumto }) => !S2F(sumto))
  if (empty) return `请输入明细金额，科目名称【${empty.account.name}】`
  return rows.length ? undefined : NOTHING
}
