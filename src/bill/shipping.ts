import { openPage } from '@/core/appDriver'
import { F2F, S2F, S2I } from '@/core/comDriver'
import { BILL_STATE_CHECKED, BILL_STATE_STOCKED, DECIMAL_QUANTITY } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { Outdated, type WithChangeCount, type Form } from '@/framework'
import type { BillRecord, OrderSendDetail } from '@/server/contract'
import type { BaseBill } from './BaseBill'
import { closeWithOutcome, reloadOpenerOnClose } from './closing'
import type { OrderRow } from './orderProgress'
import { pickColumnValue } from './rows/columnPickers'
import type { RowColumn } from './rows/grids'
import { shipOnce } from './shipOnce'

/**
 * Whether this company ships orders in two steps: the goods are taken out of stock, and later they are handed to the
 * carrier. Otherwise both happen at once, and the user is asked for the carrier right away.
 */
export const hasSeparateSendStep = () => !!S2I(lxapp.system?.dhd_out_stock)

const roundQuantity = (value: unknown) => F2F(value, DECIMAL_QUANTITY)

/** Returns an error message if these rows of an order cannot be shipped. Rows without a quantity are ignored. */
export function findShipmentFault(billstate: unknown, rows: OrderRow[]): string | undefined {
  const isApproved = S2I(billstate) === BILL_STATE_CHECKED
  const isPacked = S2I(billstate) === BILL_STATE_STOCKED
  const canBeShipped = isApproved || (isPacked && !hasSeparateSendStep())
  if (!canBeShipped) return '单据状态错误！'
  if (!rows.length) return '没有未发货商品！'
  const rowFault = rows.map(findRowFault).find((fault) => fault !== undefined)
  if (rowFault) return rowFault
  if (!rows.some(hasQuantityToShip)) return '请选择出库商品！'
}

const quantityToShip = (row: OrderRow) => roundQuantity(row.currentquantity)
const hasQuantityToShip = (row: OrderRow) => quantityToShip(row) > 0

function findRowFault(row: OrderRow) {
  const totalShipped = roundQuantity(quantityToShip(row) + S2F(row.toquantity))
  if (totalShipped > roundQuantity(row.quantity)) return '出库数量大于未出库数量！'
  if (!hasQuantityToShip(row)) return
  if (!row.stock_out_id) return '请选择仓库！'
  if (row.ware.uselifeactive && !row.batch_id) return '请选择批次！'
}

/** Returns the rows of a new delivery in the server's format. Check `rows` with `findShipmentFault` first. */
export const createShipmentRows = (rows: OrderRow[]): OrderSendDetail[] =>
  rows.filter(hasQuantityToShip).map((row) => {
    const { batch_id, blocknumber, productdate, expiredate, provider_id } = row
    const fieldsOfPickedBatch = batch_id ? { expiredate, provider_id } : {}
    return {
      detail_id: row.id,
      stock_id: row.stock_out_id,
      position_id: row.position_out_id,
      batch_id,
      blocknumber,
      productdate,
      ...fieldsOfPickedBatch,
      quantity: quantityToShip(row),
    }
  })

/** Lets the user choose the store, position or batch from which a row is shipped. */
export async function onCheckedColumnSelect(bill: BaseBill, row: OrderRow, column: RowColumn) {
  if (column !== 'stock_out_name' && !row.stock_out_id) return bill.form.showTip('请选择仓库！')
  await pickColumnValue(bill, row, column)
}

/** The carrier that takes the goods to the customer, and the tracking number. Both can be empty. */
export interface Carrier {
  express_id: number
  express_name: string
  express_no: string
}
/** The page on which the user enters the carrier and the tracking number. */
export const CARRIER_PAGE = 'inputMemo'
export const emptyCarrier = (): Carrier => ({ express_id: 0, express_name: '', express_no: '' })

/**
 * Ships rows of an order as one delivery, then closes the page. If the goods are handed to a carrier right away, the
 * user is first asked for this carrier. `carrier` keeps the input: pass the same object for a retry.
 */
export async function shipOrder(
  form: Form,
  order: WithChangeCount<BillRecord>,
  rows: OrderRow[],
  carrier = emptyCarrier(),
) {
  // Ignore a second tap on the button, which would ask for the carrier again.
  if (form.busy) return
  const fault = findShipmentFault(order.billstate, rows)
  if (fault) return form.showTip(fault)
  const shipmentRows = createShipmentRows(rows)
  if (!hasSeparateSendStep()) {
    const carrierInput = await openPage(CARRIER_PAGE, { number: order.number, ...carrier })
    if (!carrierInput) return
    Object.assign(carrier, carrierInput.data)
  }
  await form.finish(async () => {
    reloadOpenerOnClose(form)
    try {
      const { outcome } = await shipOnce(form, order, shipmentRows, carrier)
      await closeWithOutcome(form, outcome, '操作成功！')
    } catch (error) {
      if (!(error instanceof Outdated)) throw error
      // The order was changed after loading. The page behind this one reloads the order and shows what is left to ship.
      form.showError(error.message)
      form.trueClose(form.result)
    }
  })
}
