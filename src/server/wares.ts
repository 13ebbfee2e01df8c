import { lxapp } from '@/core/lxapp'
import { command, positional, record } from './catalogue'
import type { DataOf } from './contract'

const askWare = record('getWareSelect')
/** Who is not signed in says whose goods they look at. */
export const getWareSelect = (param: DataOf<'getWareSelect'>) =>
  askWare(lxapp.isLogin ? param : { ...param, tenant_app_id: lxapp.tenant_app_id })
export const getWareUnit = positional('getWareUnit', 'ware_id')
export const getWareBarCodeList = positional('getWareBarCodeList', 'ware_ids')

const askSkus = positional('getWareSkuList', 'ware_id', 'stock_id', 'position_id')
/** Of all stores and positions unless one is given. */
export const getWareSkuList = (ware_id: number, stock_id?: number, position_id?: number) =>
  askSkus(ware_id, stock_id || undefined, position_id || undefined)

const askPrice = record('getWarePriceData')
export const getWarePriceData = (
  ware_id: number,
  prop_value_id: string,
  unitno: number,
  stock_id?: number,
  position_id?: number,
) => askPrice({ ware_id, prop_value_id, unitno, stock_id, position_id })
export const setWarePriceData = command.positional('setWarePriceData', 'basics', 'value')
export const setWarePriceBatch = command.positional(
  'setWarePriceBatch',
  'basics',
  'list_param',
  'price',
)
export const getWarePriceList = record('getWarePriceList')

export const getWareInitList = positional('getWareInitList', 'ware_id')
export const updateWareInit = command.positional('updateWareInit', 'ware_id', 'stockware')

export const getWareWarnList = record('getWareWarnList')
export const getWarnWareList = record('getWarnWareList')
export const setWareWarn = command.positional(
  'setWareWarn',
  'ware_id',
  'prop_value_id',
  'stock_id',
  'warnup',
  'warndown',
)
