/*
 * Looks up member cards, stored-value records and coupons, loads their logs and sends the changes
 * made to them. Lookups and changes pass straight through to the server. Six of the logs go
 * through `createLogLoader`, which completes the entries after loading.
 */
import { getCardLog, getCashCouponLog, getPreferCouponLog, getSaveLog } from '@/trade'
import { command, positionalMethod, recordMethod } from './methodBuilders'
import type { DataOf } from './contract'

/**
 * `getCardData` takes the search text first but sends a record, so its argument order is
 * independent of the server's names. `getCardData('138')` sends `searchstr` '138' and `checkstate`
 * 0, with `card_id` and `name` undefined.
 */
const requestCards = recordMethod('getCardData')
/** Finds member cards by number or phone, or one card by its id. `checkstate` 1 finds only active cards. */
export const getCardData = (
  searchstr: string,
  card_id?: number | null,
  name?: string | null,
  checkstate = 0,
) => requestCards({ card_id, searchstr, name, checkstate })
export const getSaveData = positionalMethod('getSaveData', 'searchstr', 'save_id')
export const getCashCouponData = positionalMethod(
  'getCashCouponData',
  'searchstr',
  'cash_coupon_id',
)
export const getPreferCouponData = positionalMethod(
  'getPreferCouponData',
  'searchstr',
  'prefer_coupon_id',
)

export const cardSaveRecharge = command.record('cardSaveRecharge')
export const cardSaveCardRecharge = command.record('cardSaveCardRecharge')

type LogEntry = Record<string, unknown>
/**
 * The logs whose entries need names added. A new log must be listed here before `createLogLoader`
 * accepts it.
 */
type LogName =
  | 'getCardLogList'
  | 'getCardPointChangeList'
  | 'getCardSaveChangeList'
  | 'getSaveLogList'
  | 'getCashCouponLogList'
  | 'getPreferCouponLogList'

/**
 * Defines a function that loads a log of cards or coupons. `addNames` completes an entry, e.g. with the name of the
 * action.
 */
function createLogLoader(method: LogName, addNames: (entry: LogEntry) => LogEntry) {
  // The sender is built once per log, when the module loads, and reused by later calls.
  const request = recordMethod(method)
  return async (param: DataOf<LogName>) => {
    const log = await request(param)
    // `forEach` discards what `addNames` returns, so only what it writes into the entry itself
    // reaches the caller. A missing log or one without `detail` is returned unchanged.
    log?.detail?.forEach(addNames)
    return log
  }
}
/**
 * The three card logs share `getCardLog`, so a change to that function affects all of them.
 */
export const getCardLogList = createLogLoader('getCardLogList', getCardLog)
export const getCardPointChangeList = createLogLoader('getCardPointChangeList', getCardLog)
export const getCardSaveChangeList = createLogLoader('getCardSaveChangeList', getCardLog)
export const getSaveLogList = createLogLoader('getSaveLogList', getSaveLog)
export const getCashCouponLogList = createLogLoader('getCashCouponLogList', getCashCouponLog)
export const getPreferCouponLogList = createLogLoader('getPreferCouponLogList', getPreferCouponLog)
/**
 * This list skips `createLogLoader`, so its entries arrive as the server sent them.
 */
export const getCardAddList = recordMethod('getCardAddList')

export const searchSave = positionalMethod('searchSave', 'name', 'password')
export const searchCashCoupon = positionalMethod('searchCashCoupon', 'name')
export const searchPreferCoupon = positionalMethod('searchPreferCoupon', 'name')
export const getCardServices = positionalMethod('getCardServices', 'card_id', 'client_id')
/**
 * Values are matched to these names by position: the first argument becomes `card_id` and the
 * fourth `expiredate`.
 */
export const cardDelay = command.positional(
  'cardDelay',
  'card_id',
  'service_id',
  'ware_id',
  'expiredate',
)
/**
 * From here to `savePassword`, the caller passes one record that already carries the server's
 * member names.
 */
export const cardAddService = command.record('cardAddService')
export const cardDecService = command.record('cardDecService')
export const cardService = command.record('cardService')
export const cardPassword = command.record('cardPassword')
export const cardUpgrade = command.record('cardUpgrade')
export const cardState = command.record('cardState')
export const cardChangeName = command.record('cardChangeName')
export const cardPointSave = command.record('cardPointSave')
export const cardPointChange = command.record('cardPointChange')
export const gatherMoney = command.record('gatherMoney')
export const saveRecharge = command.record('saveRecharge')
export const savePassword = command.record('savePassword')

export const getVisitPreferCouponType = positionalMethod('getVisitPreferCouponType')
/**
 * Takes no arguments, but is sent as a command because receiving a coupon changes data on the
 * server.
 */
export const receiveVisitPreferCoupon = command.positional('receiveVisitPreferCoupon')
export const getMemberList = positionalMethod('getMemberList')
export const getCouponList = positionalMethod('getCouponList')
