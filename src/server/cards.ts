import { getCardLog, getCashCouponLog, getPreferCouponLog, getSaveLog } from '@/trade'
import { command, positional, record } from './catalogue'
import type { DataOf } from './contract'

const askCards = record('getCardData')
/** The member cards of a number or phone, or the one with an id; a bill takes only cards in use. */
export const getCardData = (
  searchstr: string,
  card_id?: number | null,
  name?: string | null,
  checkstate = 0,
) => askCards({ card_id, searchstr, name, checkstate })
export const getSaveData = positional('getSaveData', 'searchstr', 'save_id')
export const getCashCouponData = positional('getCashCouponData', 'searchstr', 'cash_coupon_id')
export const getPreferCouponData = positional(
  'getPreferCouponData',
  'searchstr',
  'prefer_coupon_id',
)

export const cardSaveRecharge = command.record('cardSaveRecharge')
export const cardSaveCardRecharge = command.record('cardSaveCardRecharge')

type LogName =
  | 'getCardLogList'
  | 'getCardPointChangeList'
  | 'getCardSaveChangeList'
  | 'getSaveLogList'
  | 'getCashCouponLogList'
  | 'getPreferCouponLogList'

/** A log whose entries are named here. */
const named = (method: LogName, name: typeof getSaveLog) => {
  const ask = record(method)
  return async (param: DataOf<LogName>) => {
    const log = await ask(param)
    log?.detail?.forEach(name)
    return log
  }
}
export const getCardLogList = named('getCardLogList', getCardLog)
export const getCardPointChangeList = named('getCardPointChangeList', getCardLog)
export const getCardSaveChangeList = named('getCardSaveChangeList', getCardLog)
export const getSaveLogList = named('getSaveLogList', getSaveLog)
export const getCashCouponLogList = named('getCashCouponLogList', getCashCouponLog)
export const getPreferCouponLogList = named('getPreferCouponLogList', getPreferCouponLog)
export const getCardAddList = record('getCardAddList')

export const searchSave = positional('searchSave', 'name', 'password')
export const searchCashCoupon = positional('searchCashCoupon', 'name')
export const searchPreferCoupon = positional('searchPreferCoupon', 'name')
export const getCardServices = positional('getCardServices', 'card_id', 'client_id')
export const cardDelay = command.positional(
  'cardDelay',
  'card_id',
  'service_id',
  'ware_id',
  'expiredate',
)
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

export const getVisitPreferCouponType = positional('getVisitPreferCouponType')
export const receiveVisitPreferCoupon = command.positional('receiveVisitPreferCoupon')
export const getMemberList = positional('getMemberList')
export const getCouponList = positional('getCouponList')
