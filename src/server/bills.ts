import { formatBills } from '@/trade'
import { stampToDateTime } from '@/core/comDriver'
import { KVS_BASICTYPE_CLIENT, KVS_BASICTYPE_POSITION, KVS_BASICTYPE_STOCK } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { preloadRecords, fillBill, fillBillDetails, loadRecordName } from './billFilling'
import { command, positionalMethod, recordMethod, requireRecord } from './methodBuilders'
import type { BillRecord } from './contract'

const requestBillEdit = recordMethod('getBillEdit')

/** Reloads a bill's customer or supplier if the cached record is not recent. The amounts owed may have changed. */
const refreshCachedClient = (id: number) => lxapp.cache[KVS_BASICTYPE_CLIENT]?.renew([id])

async function addReferencedRecords(bill: { detail?: object[] }) {
  await fillBill(bill)
  await fillBillDetails(bill.detail)
}

/** The parts of a bill that have rows: the bill itself, the goods that are not shipped yet, and the deliveries. */
function partsWithRows(bill: BillRecord) {
  const { checked: unshippedRows, out: deliveries = [] } = bill
  return [bill, { detail: unshippedRows }, ...deliveries]
}

/**
 * Loads a bill to edit, or a new bill if `billid` is 0. With `simplemode`, the server sends only the ids of customers,
 * goods and so on, so their records and names are added here.
 */
export async function getBillEdit(param: { billtype: number; billid: number }) {
  const result = await requestBillEdit(Object.assign(param, { simplemode: 1 }))
  const bill = requireRecord(param.billid, result?.bill)
  const { client_id } = bill
  const billParts = partsWithRows(bill)
  await Promise.all([
    preloadRecords(...billParts),
    client_id ? refreshCachedClient(client_id) : undefined,
  ])
  for (const part of billParts) await addReferencedRecords(part)
  return result
}

export const kvsaSaveBill = command.record('kvsaSaveBill')
export const kvsaChangeBillState = command.positional('kvsaChangeBillState', 'id', 'billstate')
export const kvsaDeleteBill = command.positional('kvsaDeleteBill', 'id')
export const billDelete = command.positional('billDelete', 'bill_id')
export const getBillData = positionalMethod('getBillData', 'billid')
export const getBillAccountDetail = positionalMethod('getBillAccountDetail', 'billid')
export const getNumber = positionalMethod('getNumber', 'type', 'date')
export const getNextBill = positionalMethod(
  'getNextBill',
  'billtype',
  'billid',
  'next',
  'otherbill',
)

export const changeBillTag = command.positional(
  'changeBillTag',
  'billid',
  'bill_tag_id',
  'selected',
)
/** Values of `mode`: add `value` to the number of printouts, or replace the number with `value`. */
const ADD = 0
const REPLACE = 1
const setPrintCount = command.positional('updateBillPrintCount', 'billid', 'mode', 'value')
export const addBillPrintCount = (billid: number) => setPrintCount(billid, ADD, 1)
export const clearBillPrintCount = (billid: number) => setPrintCount(billid, REPLACE, 0)

export const getBillStockQuantity = recordMethod('getBillStockQuantity')
export const getBillPrice = recordMethod('getBillPrice')
export const getBillTrack = recordMethod('getBillTrack')

const requestBatches = positionalMethod(
  'getStockWareBatch',
  'ware_id',
  'prop_value_id',
  'stock_id',
  'position_id',
)
/**
 * Loads the batches of a ware. `prop_value_id` names the SKU. `stock_id` and `position_id` (a place in the store, such
 * as a shelf) limit the result to one place. 0 means any place.
 */
export async function getStockWareBatch(
  ware_id: number,
  prop_value_id: string,
  stock_id?: number,
  position_id?: number,
) {
  const rows = await requestBatches(
    ware_id,
    prop_value_id,
    stock_id || undefined,
    position_id || undefined,
  )
  for (const row of rows) {
    if (row.stock_id) row.stock_name = await loadRecordName(KVS_BASICTYPE_STOCK, row.stock_id)
    if (row.position_id)
      row.position_name = await loadRecordName(KVS_BASICTYPE_POSITION, row.position_id)
    if (row.provider_id)
      row.provider_name = await loadRecordName(KVS_BASICTYPE_CLIENT, row.provider_id)
  }
  return rows
}
export const getStockWareSerial = positionalMethod(
  'getStockWareSerial',
  'ware_id',
  'prop_value_id',
  'stock_id',
  'position_id',
  'batch_id',
)

type BillList = { detail?: Record<string, unknown>[] }

/** Defines a function that loads a list of bills and adds readable names to each, e.g. that of its state. */
function createBillListLoader<Param>(requestBills: (param: Param) => Promise<object>) {
  return async (param: Param) => {
    const result: BillList = await requestBills(param)
    return { ...result, detail: formatBills(result.detail) }
  }
}
export const getBillList = createBillListLoader(recordMethod('getBillList'))
export const getCheckList = createBillListLoader(recordMethod('getCheckList'))

const requestSettleList = positionalMethod(
  'getSettleList',
  'billtype',
  'pageid',
  'pagesize',
  'client_id',
  'startdate',
  'enddate',
  'number',
  'summary',
  'express',
  'billids',
)
/** Loads the bills that a payment can settle. Their `createtime` becomes a `Date`, or 0 if it is missing. */
export async function getSettleList(...param: Parameters<typeof requestSettleList>) {
  const result = await requestSettleList(...param)
  const detail = result.detail?.map(({ createtime, ...row }) => ({
    ...row,
    createtime: createtime ? stampToDateTime(createtime) : 0,
  }))
  return { ...result, detail }
}
