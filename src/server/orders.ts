/*
 * Calls to the application server for orders, payments and returns, each tied to one server method
 * name. The functions are built once, when the module loads: the positional kind lists its
 * parameter names in calling order, and the record kind takes one object instead. Where a call
 * needs defaults or an extra field, a small wrapper supplies them and hands over to a function
 * held in a private constant.
 */
import { command, positionalMethod, recordMethod } from './methodBuilders'
import type { OrderSendDetail } from './contract'

// Server methods that the shop's staff use

const sendOrderGoods = command.positional(
  'plqCenterOrderSend',
  'billid',
  'detail',
  'express_id',
  'express_no',
  'memo',
)
/** Ships rows of an order and returns the id of the delivery. `express_id` is the carrier, 0 for none. */
export const plqCenterOrderSend = (
  billid: number,
  detail: OrderSendDetail[],
  express_id = 0,
  express_no = '',
  memo?: string,
) => sendOrderGoods(billid, detail, express_id, express_no, memo)

export const plqCenterOutSend = command.positional('plqCenterOutSend', 'billid')
export const plqCenterOutOver = command.positional('plqCenterOutOver', 'billid')
export const plqCenterGatherOver = command.positional('plqCenterGatherOver', 'billid')
export const plqCenterExtractCashOver = command.positional('plqCenterExtractCashOver', 'billid')
export const plqCenterSaveGather = command.record('plqCenterSaveGather')
export const plqCenterGetBillEdit = positionalMethod('plqCenterGetBillEdit', 'billtype', 'billid')
export const plqCenterGetBillPayAction = positionalMethod('plqCenterGetBillPayAction', 'billid')

const requestFunds = recordMethod('plqCenterGetFundList')
/**
 * `basictype` is written into the caller's own `param` object and replaces any value already
 * there, so the argument wins over the filter. Without `param`, each call starts from a new
 * object, and nothing carries over.
 */
export const plqCenterGetFundList = (basictype: number, param: object = {}) =>
  requestFunds(Object.assign(param, { basictype }))
const requestBills = recordMethod('plqCenterGetBillList')
export const plqCenterGetBillList = (basictype: number, param: object = {}) =>
  requestBills(Object.assign(param, { basictype }))

export const plqGetStoreList = positionalMethod('plqGetStoreList', 'tenant_id', 'tenant_app_id')
export const plqGetOrderPayList = recordMethod('plqGetOrderPayList')

// Server methods that the shop's customers use

export const plqClientSaveOrder = command.record('plqClientSaveOrder')
export const plqClientSaveGather = command.record('plqClientSaveGather')
export const plqClientSaveRecharge = command.record('plqClientSaveRecharge')
export const plqClientSaveBack = command.record('plqClientSaveBack')
/**
 * The bill's id comes first here, while the cancel, log and send calls below start with
 * `billtype`. Mixing up two numeric arguments would not be a type error.
 */
export const plqClientUpdateBillPayMode = command.positional(
  'plqClientUpdateBillPayMode',
  'billid',
  'paymode',
)
export const plqClientOrderCancel = command.positional(
  'plqClientOrderCancel',
  'billtype',
  'billid',
  'memo',
)
export const plqClientOrderLog = command.positional(
  'plqClientOrderLog',
  'billtype',
  'billid',
  'memo',
)
export const plqClientOrderSend = command.positional('plqClientOrderSend', 'billtype', 'billid')
export const plqClientOutOver = command.positional('plqClientOutOver', 'billid')
