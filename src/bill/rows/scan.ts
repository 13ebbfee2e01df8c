import type { Ware } from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { KVS_BASICTYPE_WARE, SEARCH_BY_BARCODE } from '@/core/constants'
import { searchBasic } from '@/server'
import type { BaseBill } from '../BaseBill'
import { appendGridWare, btnSelectWareClick } from './edit'

/**
 * Adds the goods of a scanned or typed barcode. For one that no goods carry, or a ware for all its SKUs, the
 * picker opens with it.
 */
export async function onBarCodeEnter(bill: BaseBill, barcode?: string) {
  if (!bill.allows('inputbarcode')) return
  const { inputbarcode } = bill.controls
  const code = (barcode ?? inputbarcode.text).trim()
  if (!code) return bill.form.showTip('请输入条码！')
  inputbarcode.text = ''
  await bill.awaitGoods(addByCode(bill, code))
}

async function addByCode(bill: BaseBill, code: string): Promise<boolean> {
  try {
    const found = await searchBasic(KVS_BASICTYPE_WARE, SEARCH_BY_BARCODE, code)
    if (!bill.form.isOpen || !bill.editable) return false
    const ware = found?.basic as Ware | undefined
    if (!ware?.id || (ware.useprop && !found.prop_value_id)) {
      void btnSelectWareClick(bill, code)
      return false
    }
    const row = await appendGridWare(bill, {
      ware,
      unitno: S2I(found.unitno),
      unitrate: S2F(found.unitrate) || 1,
      unitname: S2S(found.unitname),
      barcode: S2S(found.barcode) || code,
      prop_value_id: S2S(found.prop_value_id),
      prop_value_name: S2S(found.prop_value_name),
      quantity: 1,
    })
    bill.latest = { row }
    return true
  } catch (error) {
    bill.form.showError((error as Error).message)
    return false
  }
}
