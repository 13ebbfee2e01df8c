import { openPage } from '@/core/appDriver'
import { F2F, S2F, S2I } from '@/core/comDriver'
import { BILL_STATE_CHECKED, BILL_STATE_STOCKED, DECIMAL_QUANTITY } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { Outdated, type Timestamped, type Form } from '@/framework'
import type { BillRecord, OrderSendDetail } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { closeWithOutcome } from './closing'
import type { OrderRow } from './orderProgress'
import { chooseColumn } from './rows/columnPickers'
import type { RowColumn } from './rows/grids'
import { shipOnce } from './shipOnce'

/** Where goods leave the store first and are sent later, nothing is known of a carrier yet. */
export const isShippedLater = () => !!S2I(lxapp.system?.dhd_out_stock)

const roundQuantity = (value: unknown) => F2F(value, DECIMAL_QUANTITY)

/** The rows of a shipment, or the first fault that stops it, in words. */
export function packShipment(billstate: unknown, rows: OrderRow[]): OrderSendDetail[] | string {
  const states = [BILL_STATE_CHECKED, ...(isShippedLater() ? [] : [BILL_STATE_STOCKED])]
  if (!states.includes(S2I(billstate))) return '单据状态错误！'
  if (!rows.length) return '没有未发货商品！'

  const detail: OrderSendDetail[] = []
  for (const row of rows) {
    const shippedQuantity = roundQuantity(row.currentquantity)
    if (roundQuantity(shippedQuantity + S2F(row.toquantity)) > roundQuantity(row.quantity))
      return '出库数量大于未出库数量！'
    if (shippedQuantity <= 0) continue
    if (!row.stock_out_id) return '请选择仓库！'
    if (row.ware.uselifeactive && !row.batch_id) return '请选择批次！'
    const { batch_id, blocknumber, productdate, expiredate, provider_id } = row
    detail.push({
      detail_id: row.id,
      stock_id: row.stock_out_id,
      position_id: row.position_out_id,
      batch_id,
      blocknumber,
      productdate,
      ...(batch_id && { expiredate, provider_id }),
      quantity: shippedQuantity,
    })
  }
  return detail.length ? detail : '请选择出库商品！'
}

/** Lets the operator choose where a row leaves from, or its batch. */
export async function onCheckedColumnSelect(bill: BaseBill, row: OrderRow, column: RowColumn) {
  if (column !== 'stock_out_name' && !row.stock_out_id) return bill.form.showTip('请选择仓库！')
  await chooseColumn(bill, row, column)
}

/** Who carries a delivery, and under which number; 0 and nothing where that is left open. */
export interface Carrier {
  express_id: number
  express_name: string
  express_no: string
}
export const noCarrier = (): Carrier => ({ express_id: 0, express_name: '', express_no: '' })

/**
 * Sends rows of an order out of stock as one delivery. Where its carrier is known by now that is asked
 * first, beginning with what was answered before a try that failed.
 */
export async function shipOrder(
  form: Form,
  order: Timestamped<BillRecord>,
  rows: OrderRow[],
  carrier = noCarrier(),
) {
  // A further tap would leave the question for the carrier open over goods that are gone.
  if (form.busy) return
  const detail = packShipment(order.billstate, rows)
  if (typeof detail === 'string') return form.showTip(detail)
  if (!isShippedLater()) {
    const carrierInput = await openPage('inputMemo', { number: order.number, ...carrier })
    if (!carrierInput) return
    Object.assign(carrier, carrierInput.data)
  }
  await form.finish(async () => {
    // An answer may be lost: whichever way the page is left from now on, the order is loaded anew.
    form.result = { success: true }
    try {
      const { outcome } = await shipOnce(form, order, detail, carrier)
      await closeWithOutcome(form, outcome, '操作成功！')
    } catch (error) {
      if (!(error instanceof Outdated)) throw error
      // What is left of the order is to be seen there.
      form.showError(error.message)
      form.trueClose(form.result)
    }
  })
}
