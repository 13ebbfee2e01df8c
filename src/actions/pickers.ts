import { ask } from '@/core/appDriver'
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
 * Lets the operator choose records in the list that an action opens. Whichever way that is left, refused
 * or missing, the answer is an empty list for no choice.
 */
export async function pickFrom<Basic = { id: number; name: string }>(
  action: number,
  param: PageParam = {},
): Promise<Basic[]> {
  const result = await runAction(action, { ...param, modal: true, select: true })
  return (result?.success && result.data) || []
}

const listPicker =
  (action: number, multiSelect = false) =>
  <Basic = { id: number; name: string }>(selectMode = BASIC_SELECT_NEW, param: PageParam = {}) =>
    pickFrom<Basic>(action, { ...param, multiSelect, selectMode })

export const selectProvider = listPicker(ACTION_PROVIDER_LIST)
export const selectShop = listPicker(ACTION_SHOP_LIST)
export const selectJoin = listPicker(ACTION_JOIN_LIST)
export const selectClient = listPicker(ACTION_CLIENT_LIST)
export const selectPosition = listPicker(ACTION_POSITION_LIST)
export const selectExpress = listPicker(ACTION_EXPRESS_LIST)
export const selectStock = listPicker(ACTION_STOCK_LIST)
export const selectAccount = listPicker(ACTION_ACCOUNT_LIST, true)

/** Lets the operator choose a record of any basic type, of classes those of `subtype`. */
export async function pickRecord(basictype: number, subtype?: number) {
  return (await ask('basicList', { select: true, basictype, subtype }))?.data[0]
}

/** Lets the operator choose one of a few fixed values. */
export async function pickValue(
  items: { id: number; name: string }[],
  value: number,
  caption = '',
): Promise<number | undefined> {
  const chosen = await ask('simpleSelect', { caption, items, value })
  return chosen && S2I(chosen.value)
}

export const selectWareUnit = async (ware_id: number, ware_name: string) =>
  (await ask('selectUnit', { ware_id, ware_name }))?.data
export const selectWareBatch = async (param: ParamOf<'selectBatch'>) =>
  (await ask('selectBatch', param))?.data
export const selectWarePrice = async (param: PageParam) =>
  (await pickFrom<{ price: number }>(ACTION_SELECT_PRICE, param))[0]

/** Lets the operator put goods into a cart and answers its lines; their records are still to be looked up. */
export const selectWare = async (_selectMode = BASIC_SELECT_NEW, param: ParamOf<'search'> = {}) =>
  (await ask('search', { ...param, mode: 'select' }))?.value.data ?? []
