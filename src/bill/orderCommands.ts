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
import type { Basic, OrderSendDetail } from '@/server/contract'
import type { BillForm } from './BaseBill'
import { refreshOtherPages } from './closing'
import { openBill } from './open'
import type { OrderRow } from './orderProgress'
import { deliveryGrid } from './rows/grids'
import { fillGridWareData } from './rows/pickedFields'
import {
  CARRIER_PAGE,
  createShipmentRows,
  emptyCarrier,
  findShipmentFault,
  hasSeparateSendStep,
} from './shipping'
import { shipOnce } from './shipOnce'
import type { PlqOrderBillWorker } from './workers/orders'

type Shipment = ReturnType<typeof shipOnce>

/** Reloads the order, and the figures on the main page. */
export function reloadOrder(order: PlqOrderBillWorker, showsErrors?: boolean) {
  refreshOtherPages()
  return openBill(order, order.billid, showsErrors)
}
const reloadOrderSilently = (order: PlqOrderBillWorker) => reloadOrder(order, false)

/** Ships all remaining goods of an order, then offers to print the delivery. */
export async function btnCheckedClick(order: PlqOrderBillWorker) {
  const { form, billstate, checked: unshippedRows, data } = order
  if (form.busy) return
  const rows = unshippedRows.map((row) => ({ ...row, currentquantity: row.leftquantity }))
  const fault = findShipmentFault(billstate, rows)
  if (fault) return form.showTip(fault)
  const carrier = await askForCarrier(order)
  if (!carrier) return
  const shipmentRows = addMemos(createShipmentRows(rows), unshippedRows)
  const sendShipment = () => shipOnce(form, data.bill!, shipmentRows, carrier)
  const deliveryId = await shipAndReload(order, sendShipment)
  if (deliveryId) await offerToPrintDelivery(form, deliveryId)
}

async function offerToPrintDelivery(form: BillForm, deliveryId: number) {
  const isAccepted = await form.showAsk('是否打印出库单?')
  if (isAccepted) await getBillEdit(PLQ_OUT_BILLTYPE, deliveryId, { autoprint: true })
}

async function shipAndReload(order: PlqOrderBillWorker, sendShipment: () => Shipment) {
  let deliveryId: number | undefined
  await order.form.submit(async () => {
    const shipped = await reloadIfOutdated(order, sendShipment())
    await reloadOrder(order)
    if (shipped.outcome !== 'unsure') deliveryId = shipped.result
    showShipmentOutcome(order.form, shipped.outcome)
  })
  return deliveryId
}

function showShipmentOutcome(form: BillForm, outcome: Awaited<Shipment>['outcome']) {
  if (outcome === 'late') form.showTip(EARLIER_VERSION_SAVED)
  if (outcome === 'done') form.showTip(hasSeparateSendStep() ? '出库成功！' : '发货成功！')
}

const addMemos = (shipmentRows: OrderSendDetail[], orderRows: OrderRow[]) =>
  shipmentRows.map((shipmentRow) => {
    const orderRow = orderRows.find(({ id }) => id === shipmentRow.detail_id)
    return { ...shipmentRow, memo: orderRow?.out_memo }
  })

/**
 * Returns the result of a shipment. If nothing was sent because this client has changed the order since loading it,
 * reloads the order, so that the user can check it and retry.
 */
const reloadIfOutdated = (order: PlqOrderBillWorker, shipment: Shipment) =>
  shipment.catch(async (error: unknown) => {
    if (error instanceof Outdated) await reloadOrder(order)
    throw error
  })

/** Lets the user enter the carrier and the tracking number. Returns undefined if the user cancels this. */
async function askForCarrier({ controls }: PlqOrderBillWorker) {
  // If the goods are handed to the carrier in a later step, the shipment is sent without a carrier.
  if (hasSeparateSendStep()) return emptyCarrier()
  const carrierInput = await openPage(CARRIER_PAGE, { number: controls.number.text })
  return carrierInput?.data
}

/**
 * Opens a new, empty bill for a payment by the customer. The page of this bill does not read `settle_bill_id`, so the
 * payment is not assigned to the order, and the order stays unpaid.
 */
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

/** Lets the user choose one warehouse for all unshipped goods, which the server calls `checked`. */
export async function btnSetStockClick({ checked }: PlqOrderBillWorker) {
  if (!checked.length) return
  const [store] = await selectStock<Basic>()
  if (!store) return
  for (const row of checked) {
    const storeFields = fillGridWareData.stock_out_name(store, row, deliveryGrid)
    Object.assign(row, storeFields)
  }
}
