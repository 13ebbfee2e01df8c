import { ask } from '@/core/appDriver'
import { S2I, S2S } from '@/core/comDriver'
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
  KVS_BASICTYPE_WARE,
} from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { PageParam, ParamOf } from '@/core/pages'
import { getWarePropValueName, type Ware } from '@/trade'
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
  (await pickFrom(ACTION_SELECT_PRICE, param))[0]

/** A chosen goods line with the full record of its ware. */
export interface WareSelectRow {
  ware: Ware
  unitno: number
  unitrate: number
  unitname: string
  barcode: string
  prop_value_id: string
  prop_value_name: string
  quantity: number
}

type PickedLine = Omit<WareSelectRow, 'ware' | 'barcode'>

/** Lets the operator put goods into a cart; answers its lines up to the first whose ware cannot be had. */
export async function selectWare(
  _selectMode = BASIC_SELECT_NEW,
  param: ParamOf<'search'> = {},
): Promise<WareSelectRow[]> {
  const picked = await ask('search', { ...param, mode: 'select' })
  const lines = picked?.value.data ?? []
  // What is new in a bill costs what it costs now.
  await lxapp.cache[KVS_BASICTYPE_WARE]?.renew(lines.map(({ ware }) => ware.id))
  const rows: WareSelectRow[] = []
  for (const { ware: listed, props } of lines) {
    const ware = listed.id && (await loadWare(listed.id))
    if (!ware) break
    rows.push(...props.map((line) => completeLine(ware, line)))
  }
  return rows
}

async function loadWare(id: number | string): Promise<Ware | undefined> {
  try {
    const ware = (await lxapp.cache[KVS_BASICTYPE_WARE]?.getData(id, true)) as Ware | undefined
    return ware?.id ? ware : undefined
  } catch {
    return undefined
  }
}

function completeLine(ware: Ware, line: PickedLine): WareSelectRow {
  const { unitno, unitrate, unitname, prop_value_id, prop_value_name, quantity } = line
  const unit = Number(unitno)
    ? ware.unit?.find((entry) => Number(entry.unitno) === Number(unitno))
    : ware
  return {
    ware,
    unitno,
    unitrate,
    unitname: unit?.unitname || unitname,
    barcode: S2S(ware.barcode),
    prop_value_id,
    prop_value_name: getWarePropValueName(ware, prop_value_id) || prop_value_name,
    quantity,
  }
}
