import type { Ware } from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { KVS_BASICTYPE_WARE, SEARCH_BY_BARCODE } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { markRecordsOutdated } from '@/data'
import { waitUntilTypingEnds } from '@/framework/scanner'
import { searchBasic } from '@/server'
import type { SearchBasicResult } from '@/server/contract'
import type { BaseBill } from '../BaseBill'
import { btnSelectWareClick } from '../addGoods'
import { appendGridWare, calcPromoteData } from './edit'
import type { GoodsRow } from './row'

/** What follows from the goods of a code once they stand in their row, or without one where it is given up. */
type AfterAdding = (row?: GoodsRow) => Promise<unknown>

/**
 * Adds the goods of a scanned or typed barcode. For one that no goods carry, or a ware for all its SKUs, the
 * picker opens with it.
 */
export async function onBarCodeEnter(bill: BaseBill, barcode?: string, afterAdding?: AfterAdding) {
  if (!bill.has('inputbarcode') || bill.finished) return
  const { inputbarcode } = bill.controls
  const code = (barcode ?? inputbarcode.text).trim()
  inputbarcode.text = ''
  if (!code) {
    void afterAdding?.()
    return bill.form.showTip('请输入条码！')
  }
  const find = async () => {
    const search = searchBasic(KVS_BASICTYPE_WARE, SEARCH_BY_BARCODE, code)
    // The bill may still be loading.
    const [found] = await Promise.all([search, bill.whenLoaded])
    // What stands half in an amount is not to count for these goods.
    await waitUntilTypingEnds()
    return found
  }
  await bill.form.scan(code, find, (found) => addFoundGoods(bill, code, found, afterAdding))
}

async function addFoundGoods(
  bill: BaseBill,
  code: string,
  found?: SearchBasicResult,
  afterAdding?: AfterAdding,
) {
  if (!bill.editable) return bill.finished ? '单据已不能修改' : '单据尚未打开'
  const ware = found?.basic as Ware | undefined
  if (!found || !ware?.id || (ware.useprop && !found.prop_value_id)) {
    // Nobody picks goods while a save waits for them, or over those that they are picking.
    if (bill.form.finishing || bill.form.covered) return ware?.id ? '请选择商品属性' : '没有此商品'
    void afterAdding?.()
    return void btnSelectWareClick(bill, code)
  }
  // The next look at its prices is not to bring back the ones that were held.
  const cachedWare = lxapp.cache[KVS_BASICTYPE_WARE]?.value(ware.id)
  if (cachedWare && JSON.stringify(cachedWare.price) !== JSON.stringify(ware.price))
    markRecordsOutdated(KVS_BASICTYPE_WARE, [ware.id])
  const goods = {
    ware,
    unitno: S2I(found.unitno),
    unitrate: S2F(found.unitrate) || 1,
    unitname: S2S(found.unitname),
    barcode: S2S(found.barcode) || code,
    prop_value_id: S2S(found.prop_value_id),
    prop_value_name: S2S(found.prop_value_name),
    quantity: 1,
  }
  const row = await appendGridWare(bill, goods, { calcPromote: false })
  bill.latestEntry = { row }
  await afterAdding?.(row)
  // A gift may have to be fetched.
  await calcPromoteData(bill)
}
