import { showPage } from '@/core/appDriver'
import { S2I, S2S } from '@/core/comDriver'
import {
  ACTION_ACCOUNT_LIST,
  ACTION_CLIENT_LIST,
  ACTION_EXPRESS_LIST,
  ACTION_JOIN_LIST,
  ACTION_POSITION_LIST,
  ACTION_PROVIDER_LIST,
  ACTION_SELECT_BATCH,
  ACTION_SELECT_PRICE,
  ACTION_SELECT_UNIT,
  ACTION_SHOP_LIST,
  ACTION_STOCK_LIST,
  BASIC_SELECT_NEW,
  KVS_BASICTYPE_WARE,
} from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { PageParam } from '@/core/pages'
import { getWarePropValueName, type Ware } from '@/trade'
import { runAction } from './runAction'

/**
 * Pickers let the operator choose a record and answer it. Whichever way the page is left, refused or
 * missing, they answer: an empty list, or nothing, for no choice.
 */
const listPicker =
  (action: number, multiSelect = false) =>
  async <Basic = { id: number; name: string }>(
    selectMode = BASIC_SELECT_NEW,
    param: PageParam = {},
  ): Promise<Basic[]> => {
    const keys = { modal: true, select: true, multiSelect, selectMode }
    const result = await runAction(action, { ...param, ...keys })
    return (result?.success && (result.data as Basic[] | undefined)) || []
  }

export const selectProvider = listPicker(ACTION_PROVIDER_LIST)
export const selectShop = listPicker(ACTION_SHOP_LIST)
export const selectJoin = listPicker(ACTION_JOIN_LIST)
export const selectClient = listPicker(ACTION_CLIENT_LIST)
export const selectPosition = listPicker(ACTION_POSITION_LIST)
export const selectExpress = listPicker(ACTION_EXPRESS_LIST)
export const selectStock = listPicker(ACTION_STOCK_LIST)
export const selectAccount = listPicker(ACTION_ACCOUNT_LIST, true)

/** Lets the operator choose a record of any basic type, of classes those of `subtype`. */
export async function pickRecord<Basic = { id: number; name: string; path?: string }>(
  basictype: number,
  subtype?: number,
): Promise<Basic | undefined> {
  const param = { page: 'basicList', dyncMode: true, select: true, basictype, subtype }
  const result = await showPage(param)
  return result?.success ? (result.data as Basic[] | undefined)?.[0] : undefined
}

/** Lets the operator choose one of a few fixed values. */
export async function pickValue(
  items: { id: number; name: string }[],
  value: number,
  caption = '',
): Promise<number | undefined> {
  const result = await showPage({ page: 'simpleSelect', dyncMode: true, caption, items, value })
  return result?.success ? S2I(result.value) : undefined
}

async function pickRow<Row>(action: number, param: PageParam): Promise<Row | undefined> {
  const result = await runAction(action, { ...param })
  const row = result?.success ? (result.data as Row | []) : undefined
  return Array.isArray(row) && !row.length ? undefined : (row as Row)
}

export const selectWareUnit = <Row>(ware_id: number, ware_name: string) =>
  pickRow<Row>(ACTION_SELECT_UNIT, { ware_id, ware_name })
export const selectWareBatch = <Row>(param: PageParam) => pickRow<Row>(ACTION_SELECT_BATCH, param)
export const selectWarePrice = <Row>(param: PageParam) => pickRow<Row>(ACTION_SELECT_PRICE, param)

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

interface PickedCart {
  data: { ware: { id?: number | string }; props: PickedLine[] }[]
}

/** Lets the operator put goods into a cart; answers its lines up to the first whose ware cannot be had. */
export async function selectWare(
  _selectMode = BASIC_SELECT_NEW,
  param: PageParam = {},
): Promise<WareSelectRow[]> {
  const result = await showPage({ ...param, page: 'search', dyncMode: true, mode: 'select' })
  const cart = result?.success ? (result.value as PickedCart | undefined) : undefined
  const rows: WareSelectRow[] = []
  for (const { ware: picked, props } of cart?.data ?? []) {
    const ware = picked.id && (await loadWare(picked.id))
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
