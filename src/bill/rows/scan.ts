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

/** A callback that gets the row with the scanned goods, or no row if nothing was added. */
type AfterScan = (row?: GoodsRow) => Promise<unknown>

/**
 * Adds the goods with a scanned or typed barcode. If the barcode is unknown or the SKU is unclear, the goods picker
 * opens and searches for the barcode.
 */
export async function onBarCodeEnter(bill: BaseBill, barcode?: string, afterScan?: AfterScan) {
  if (!bill.has('inputbarcode') || bill.isReadOnly) return
  const { inputbarcode } = bill.controls
  const code = (barcode ?? inputbarcode.text).trim()
  inputbarcode.text = ''
  if (!code) {
    void afterScan?.()
    return bill.form.showTip('请输入条码！')
  }
  const findGoods = () => findGoodsForBill(bill, code)
  await bill.form.scan(code, findGoods, (found) => addFoundGoods(bill, code, found, afterScan))
}

/** Searches for a barcode. Returns the goods as soon as they can be added to the bill. */
async function findGoodsForBill(bill: BaseBill, code: string) {
  const search = searchBasic(KVS_BASICTYPE_WARE, SEARCH_BY_BARCODE, code)
  const [found] = await Promise.all([search, bill.whenLoaded])
  // Adding goods recalculates the bill. This must not happen while an amount is only half typed.
  await waitUntilTypingEnds()
  return found
}

/**
 * Returns a message if a barcode is unknown or does not name the SKU, e.g. on a carton. Such goods cannot be added
 * without a choice of the user.
 */
export function findBarcodeFault({ basic, prop_value_id }: SearchBasicResult) {
  if (!basic?.id) return '没有此商品'
  const isSkuMissing = basic.useprop && !prop_value_id
  if (isSkuMissing) return '请选择商品属性'
}

/** Adds scanned goods to the bill, or returns a message that tells why this is not possible. */
async function addFoundGoods(
  bill: BaseBill,
  code: string,
  found: SearchBasicResult = {},
  afterScan?: AfterScan,
) {
  if (!bill.editable) return bill.isReadOnly ? '单据已不能修改' : '单据尚未打开'
  const fault = findBarcodeFault(found)
  if (fault) {
    // The goods picker must not open while the bill is being saved or printed, or on top of another page.
    if (bill.form.finishing || bill.isPrinting || bill.form.isBelowOtherPage) return fault
    void afterScan?.()
    void btnSelectWareClick(bill, code)
    return
  }
  const ware = found.basic as Ware
  markOldPricesOutdated(ware)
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
  await afterScan?.(row)
  // `afterScan` must not wait for the promotions, which may have to load gifts.
  await calcPromoteData(bill)
}

/**
 * Marks the cached goods as outdated if their prices differ from those of the scanned goods. Otherwise, the next price
 * update would read the old prices from the cache.
 */
function markOldPricesOutdated(ware: Ware) {
  const cachedWare = lxapp.cache[KVS_BASICTYPE_WARE]?.value(ware.id)
  if (!cachedWare) return
  const hasNewPrices = JSON.stringify(cachedWare.price) !== JSON.stringify(ware.price)
  if (hasNewPrices) markRecordsOutdated(KVS_BASICTYPE_WARE, [ware.id])
}
