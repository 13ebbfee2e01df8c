import { S2I } from '@/core/comDriver'
import { PAY_MODE_H5, PAY_MODE_WX } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { ClientLinker, Operator } from '@/core/session'
import { command, positionalMethod, recordMethod } from './methodBuilders'
import type { PayOrder } from './contract'

// Delivery addresses. Each command also updates the address list of the user who sent it. `lxapp.operator` is read
// before the request, because another user may be signed in when the response arrives.

/** Compares the ids as texts, so that 12 and "12" count as the same id. */
const hasId = (address: ClientLinker, id: unknown) => String(address.id) === String(id)
const indexOfId = (addresses: ClientLinker[], id: unknown) =>
  addresses.findIndex((address) => hasId(address, id))

function markMainAddress(id: number, operator?: Operator) {
  for (const address of operator?.linker ?? []) address.ismain = hasId(address, id) ? 1 : 0
}

const saveAddress = command.record('plqSaveClientLinker')
/** Saves a delivery address and returns its id. Without an `id`, the server creates a new address. */
export async function plqSaveClientLinker(
  id: number | undefined,
  company: string,
  linkman: string,
  tel: string,
  areacode: string,
  province: string,
  city: string,
  county: string,
  address: string,
  ismain: boolean | number,
) {
  const { operator } = lxapp
  const fields = { company, linkman, tel, areacode, province, city, county, address, ismain }
  const savedID = S2I(await saveAddress({ id: id || undefined, ...fields }))
  const savedAddress = { id: savedID, ...fields, ismain: ismain ? 1 : 0 }
  const isNew = !id
  if (operator) updateAddressList(operator, savedAddress, isNew)
  return savedID
}

function updateAddressList(operator: Operator, saved: ClientLinker, isNew: boolean) {
  operator.linker ??= []
  const addresses = operator.linker
  // Even a new address can be in the list already, if the client has reloaded the list during the request.
  const index = indexOfId(addresses, saved.id)
  if (index >= 0) addresses[index] = saved
  else if (isNew) addresses.push(saved)
  if (saved.ismain) markMainAddress(saved.id, operator)
}

const saveMainAddress = command.positional('plqIsMainClientLinker', 'id')
/** Makes a saved address the main address of the user. */
export async function plqIsMainClientLinker(id: number) {
  const { operator } = lxapp
  await saveMainAddress(id)
  markMainAddress(id, operator)
}

const deleteAddress = command.positional('plqDeleteClientLinker', 'id')
/** Deletes a delivery address. */
export async function plqDeleteClientLinker(id: number) {
  const { operator } = lxapp
  await deleteAddress(id)
  const addresses = operator?.linker ?? []
  const index = indexOfId(addresses, id)
  if (index >= 0) addresses.splice(index, 1)
}

export const getClientLinkerList = positionalMethod('getClientLinkerList', 'client_id')

// Freight and online payment

export const calcExpress = positionalMethod(
  'calcExpress',
  'areacode',
  'deliverymode',
  'value',
  'sumto',
)

type Payment = Omit<PayOrder, 'mode'>
const payOnPage = command.record('kvsPayOrder')
/** Starts the online payment of a payment bill. Returns the address of the page on which the user pays. */
export const kvsPayOrder = (payment: Payment) => payOnPage({ mode: PAY_MODE_H5, ...payment })
const payInWeiXin = command.record('kvsThirdPayOrder')
/** Prepares the payment of a payment bill inside WeChat. Returns the data with which WeChat starts the payment. */
export const kvsThirdPayOrder = (payment: Payment & { openid: string }) =>
  payInWeiXin({ mode: PAY_MODE_WX, ...payment })

// Registration, customers' own data, and followed goods

export const plqWareFollow = command.positional('plqWareFollow', 'ware_id', 'follow')
export const plqClientRegist = command.positional(
  'plqClientRegist',
  'tenant_app_id',
  'accountname',
  'code',
  'groomer_id',
  'client_id',
  'open_id',
)
export const plqSaveClientOperatorInfo = command.positional(
  'plqSaveClientOperatorInfo',
  'accountname',
  'code',
  'name',
  'accountpwd',
)
export const plqClientForgetPwd = command.positional(
  'plqClientForgetPwd',
  'account_name',
  'code',
  'password',
)
export const saveClientOpreator = command.record('saveClientOpreator')
export const saveClientOpreatorHeader = command.record('saveClientOpreatorHeader')
export const saveClientOpreatorPassword = command.record('saveClientOpreatorPassword')
export const askBindClientOperator = positionalMethod(
  'askBindClientOperator',
  'mobile',
  'client_id',
)
export const plqGetGroomerInfo = positionalMethod('plqGetGroomerInfo', 'groomer_id', 'groomer_no')

const requestApps = recordMethod('plqGetAppList')
export const plqGetAppList = (tenant_id: number, tenant_app_id: number, app_no: string) =>
  requestApps({ tenant_id, tenant_app_id, app_id: lxapp.app_id, app_no })
const requestVips = recordMethod('plqGetVipList')
export const plqGetVipList = (type: unknown, param: object = {}) =>
  requestVips(Object.assign(param, { type }))
export const getPointDetail = recordMethod('getPointDetail')
export const plqCustomerVerify = recordMethod('plqCustomerVerify')
