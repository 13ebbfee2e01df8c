import { openPage } from '@/core/appDriver'
import { S2I } from '@/core/comDriver'
import {
  ACTION_ACCOUNT_LIST,
  ACTION_CLIENT_LIST,
  ACTION_EXPRESS_LIST,
  ACTION_JOIN_LIST,
  ACTION_POSITION_LIST,
  ACTION_PROVIDER_LIST,
  ACTION_SELECT_PRICE,
  ACTION_SHOP_LIST,
  ACTION_STOCK_LIST,
  BASIC_SELECT_NEW,
} from '@/core/constants'
import type { PageParam, ParamOf } from '@/core/pages'
import { runAction } from './runAction'

/**
 * Lets the user choose records from the list that `action` opens, e.g. the customers. Returns an empty array if the
 * user goes back or may not open the list.
 */
export async function pickFromList<Basic = { id: number; name: string }>(
  action: number,
  param: PageParam = {},
): Promise<Basic[]> {
  const result = await runAction(action, { ...param, modal: true, select: true })
  return (result?.success && result.data) || []
}

/** Creates a function that lets the user choose records from one list, e.g. the suppliers. */
const createListPicker =
  (action: number, multiSelect = false) =>
  <Basic = { id: number; name: string }>(selectMode = BASIC_SELECT_NEW, param: PageParam = {}) =>
    pickFromList<Basic>(action, { ...param, multiSelect, selectMode })

export const selectProvider = createListPicker(ACTION_PROVIDER_LIST)
export const selectShop = createListPicker(ACTION_SHOP_LIST)
export const selectJoin = createListPicker(ACTION_JOIN_LIST)
export const selectClient = createListPicker(ACTION_CLIENT_LIST)
export const selectPosition = createListPicker(ACTION_POSITION_LIST)
export const selectExpress = createListPicker(ACTION_EXPRESS_LIST)
export const selectStock = createListPicker(ACTION_STOCK_LIST)
export const selectAccount = createListPicker(ACTION_ACCOUNT_LIST, true)

/**
 * Lets the user choose a record of the type `basictype`. For categories, `subtype` is the type of the records in them,
 * e.g. goods.
 */
export async function pickRecord(basictype: number, subtype?: number) {
  const result = await openPage('basicList', { select: true, basictype, subtype })
  return result?.data[0]
}

/** Lets the user choose one of a few items. Returns the id of the item, or undefined if the user goes back. */
export async function pickItemId(
  items: { id: number; name: string }[],
  value: number,
  caption = '',
): Promise<number | undefined> {
  const chosen = await openPage('simpleSelect', { caption, items, value })
  return chosen ? S2I(chosen.value) : undefined
}

export const selectWareUnit = async (ware_id: number, ware_name: string) =>
  (await openPage('selectUnit', { ware_id, ware_name }))?.data
export const selectWareBatch = async (param: ParamOf<'selectBatch'>) =>
  (await openPage('selectBatch', param))?.data
export const selectWarePrice = async (param: PageParam) =>
  (await pickFromList<{ price: number }>(ACTION_SELECT_PRICE, param))[0]

/**
 * Lets the user collect goods in a cart and returns the lines of the cart, without the full records of the goods.
 * `_selectMode` has no effect: it only matches the signature of `selectStock` and similar functions.
 */
export async function selectWare(_selectMode = BASIC_SELECT_NEW, param: ParamOf<'search'> = {}) {
  const result = await openPage('search', { ...param, mode: 'select' })
  return result?.value.data ?? []
}
