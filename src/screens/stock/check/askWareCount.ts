import { openPage } from '@/core/appDriver'
import { askIn } from '@/framework'
import type { CheckRow } from '@/server/contract'
import LXFastCheckSelect from './LXFastCheckSelect.vue'
import type { Counted } from './pages'

/** What counting goods starts from, and what comes of it. */
export type Countable = Pick<
  CheckRow,
  'ware' | 'prop_value_name' | 'stock_quantity' | 'stock_batch' | 'quantity' | 'batch'
>

/** Lets the operator count goods, each batch by itself where they are kept so; nothing when they leave it. */
export async function askWareCount(row: Countable): Promise<Counted | undefined> {
  const { ware, stock_quantity, stock_batch, quantity, batch } = row
  if (!ware.uselifeactive) {
    const typed = await askIn<number | string>(LXFastCheckSelect, { row })
    return typed === undefined ? undefined : { quantity: typed, batch: [] }
  }
  const counted = { check_quantity: quantity, check_batch: batch }
  return openPage('fastCheckSku', { ware, stock_quantity, stock_batch, ...counted })
}
