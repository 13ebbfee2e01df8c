import { getBillEdit, runAction, selectStock } from '@/actions'
import { openPage } from '@/core/appDriver'
import { S2I } from '@/core/comDriver'
import {
  ACTION_GATHER_BILL_EDIT,
  BILL_STATE_OVER,
  PAY_STATE_NO_PAY,
  PAY_STATE_PART_PAY,
  PLQ_OUT_BILLTYPE,
} from '@/core/constants'
import { ifSuccessful } from '@/core/pages'
import { Outdated, EARLIER_VERSION_SAVED } from '@/framework'
import { kvsaChangeBillState } from '@/server'
import type { Basic } from '@/server/contract'
import { refreshFigures } from './closing'
import { openBill } from './open'
import { deliveryGrid } from './rows/grids'
import { fillGridWareData } from './rows/pickedFields'
import { noCarrier, createShipmentRows, hasSeparateSendStep } from './shipping'
import { shipOnce } from './shipOnce'
import type { PlqOrderBillWorker } from './workers/orders'

/** Reloads the order and the figures on the home page. */
export function reloadOrder(order: PlqOrderBillWorker, showsErrors?: boolean) {
  refreshFigures()
  return openBill(order, order.billid, showsErrors)
}
/** Like `reloadOrder`, but shows no message if loading fails. */
const reloadOrderSilently = (order: PlqOrderBillWorker) => reloadOrder(order, false)

/** Ships everything that is left of an order, then offers to print the delivery. */
export async function btnCheckedClick(order: PlqOrderBillWorker) {
  const { form, billstate, checked, data } = order
  if (form.busy) return
  const rows = checked.map((row) => ({ ...row, currentquantity: row.leftquantity }))
  const detail = createShipmentRows(billstate, rows)
  if (typeof detail === 'string') return form.showTip(detail)

  const carrier = await askForCarrier(order)
  if (!carrier) return
  const memoOfRow = (rowId: unknown) => checked.find(({ id }) => id === rowId)?.out_memo
  const detailWithMemos = detail.map((row) => ({ ...row, memo: memoOfRow(row.detail_id) }))
  let deliveryId = 0
  await form.submit(async () => {
    const shipment = shipOnce(form, data.bill!, detailWithMemos, carrier)
    const shipped = await shipment.catch(async (error) => {
      // Another user has changed the order. It is shown as it is now, so that the user can check it and ship again.
      if (error instanceof Outdated) await reloadOrder(order)
      throw error
    })
    await reloadOrder(order)
    if (shipped.outcome === 'unsure') return
    deliveryId = shipped.result
    const successMessage = hasSeparateSendStep() ? '出库成功！' : '发货成功！'
    form.showTip(shipped.outcome === 'late' ? EARLIER_VERSION_SAVED : successMessage)
  })
  if (deliveryId && (await form.showAsk('是否打印出库单?')))
    await getBillEdit(PLQ_OUT_BILLTYPE, deliveryId, { autoprint: true })
}

/** Lets the user enter the carrier if the goods are sent right away. Returns nothing if the user cancels this. */
async function askForCarrier({ controls }: PlqOrderBillWorker) {
  if (hasSeparateSendStep()) return noCarrier()
  const input = await openPage('inputMemo', { number: controls.number.text })
  return input?.data
}

/** Opens a new receipt for the amount that is still due. */
export async function btnGatherClick(order: PlqOrderBillWorker) {
  const paystate = S2I(order.data.bill?.paystate)
  if (![PAY_STATE_NO_PAY, PAY_STATE_PART_PAY].includes(paystate))
    return order.form.showTip('单据付款状态错误！')
  const callback = ifSuccessful(() => reloadOrderSilently(order))
  await runAction(ACTION_GATHER_BILL_EDIT, { settle_bill_id: order.billid, callback })
}

/** Confirms that a payment by the customer has been received. */
export async function onGrdGatherPayClick(order: PlqOrderBillWorker, billid: number) {
  if (!(await order.form.showAsk('是否确认收款?'))) return
  await order.form.submit(async () => {
    await kvsaChangeBillState(billid, BILL_STATE_OVER)
    await reloadOrderSilently(order)
  })
}

/** Lets the user choose one store for all rows that are still to be shipped. */
export async function btnSetStockClick({ checked }: PlqOrderBillWorker) {
  if (!checked.length) return
  const [store] = await selectStock<Basic>()
  if (!store) return
  for (const row of checked)
    Object.assign(row, fillGridWareData.stock_out_name(store, row, deliveryGrid))
}
