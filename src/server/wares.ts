import { lxapp } from '@/core/lxapp'
import { command, positionalMethod, recordMethod } from './methodBuilders'
import type { DataOf } from './contract'

const requestWare = recordMethod('getWareSelect')
/** Loads a ware. While nobody is signed in, the request has to name the company. */
export const getWareSelect = (param: DataOf<'getWareSelect'>) =>
  requestWare(lxapp.isLogin ? param : { ...param, tenant_app_id: lxapp.tenant_app_id })
export const getWareUnit = positionalMethod('getWareUnit', 'ware_id')
export const getWareBarCodeList = positionalMethod('getWareBarCodeList', 'ware_ids')

const requestSkus = positionalMethod('getWareSkuList', 'ware_id', 'stock_id', 'position_id')
/**
 * Loads the SKUs of a ware. `stock_id` and `position_id` (a place in the store, such as a shelf) limit the result to
 * one place. 0 means any place.
 */
export const getWareSkuList = (ware_id: number, stock_id?: number, position_id?: number) =>
  requestSkus(ware_id, stock_id || undefined, position_id || undefined)

const requestPrice = recordMethod('getWarePriceData')
export const getWarePriceData = (
  ware_id: number,
  prop_value_id: string,
  unitno: number,
  stock_id?: number,
  position_id?: number,
) => requestPrice({ ware_id, prop_value_id, unitno, stock_id, position_id })
export const setWarePriceData = command.positional('setWarePriceData', 'basics', 'value')
export const setWarePriceBatch = command.positional(
  'setWarePriceBatch',
  'basics',
  'list_param',
  'price',
)
export const getWarePriceList = recordMethod('getWarePriceList')

export const getWareInitList = positionalMethod('getWareInitList', 'ware_id')
export const updateWareInit = command.positional('updateWareInit', 'ware_id', 'stockware')

export const getWareWarnList = recordMethod('getWareWarnList')
export const getWarnWareList = recordMethod('getWarnWareList')
export const setWareWarn = command.positional(
  'setWareWarn',
  'ware_id',
  'prop_value_id',
  'stock_id',
  'warnup',
  'warndown',
)
