import { openPage } from '@/core/appDriver'
import { askIn } from '@/framework'
import type { CheckRow } from '@/server/contract'
import LXFastCheckSelect from './LXFastCheckSelect.vue'
import type { Counted } from './pages'

/** What `askWareCount` needs from a row. */
export type Countable = Pick<
  CheckRow,
  'ware' | 'prop_value_name' | 'stock_quantity' | 'stock_batch' | 'quantity' | 'batch'
>

/** Lets the user count a ware; batch by batch, if its batches are tracked. Returns undefined if the user cancels. */
export async function askWareCount(row: Countable): Promise<Counted | undefined> {
  const { ware, stock_quantity, stock_batch, quantity, batch } = row
  const hasBatches = ware.uselifeactive
  if (!hasBatches) {
    const newQuantity = await askIn<number | string>(LXFastCheckSelect, { row })
    return newQuantity === undefined ? undefined : { quantity: newQuantity, batch: [] }
  }
  return openPage('fastCheckSku', {
    ware,
    stock_quantity,
    stock_batch,
    check_quantity: quantity,
    check_batch: batch,
  })
}
