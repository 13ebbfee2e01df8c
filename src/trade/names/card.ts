/*
 * Turns the codes in the logs of cards, stored values and coupons into Chinese names, and
 * describes card actions in a short text. Each kind of log has its own table of action names, all
 * read through `nameOf`. The `get…Log` functions write the names into the log entry they receive
 * and return this same entry. Unknown codes give empty strings.
 */
import { S2I, formatTimeStamp } from '@/core/comDriver'
import {
  CARD_ACTION_ACTIVE,
  CARD_ACTION_ADD,
  CARD_ACTION_ADD_SERVICE,
  CARD_ACTION_CHANGE_NAME,
  CARD_ACTION_CONSUME,
  CARD_ACTION_CONSUME_GROOM_POINT,
  CARD_ACTION_CONSUME_GROOM_TWO_POINT,
  CARD_ACTION_DEC_SERVICE,
  CARD_ACTION_DELAY,
  CARD_ACTION_DELETE,
  CARD_ACTION_GROOM_POINT,
  CARD_ACTION_GROOM_TWO_POINT,
  CARD_ACTION_LOSE,
  CARD_ACTION_PASSWORD,
  CARD_ACTION_POINT_CHANGE,
  CARD_ACTION_POINT_INIT,
  CARD_ACTION_POINT_SAVE,
  CARD_ACTION_RECHARGE,
  CARD_ACTION_SERVICE,
  CARD_ACTION_SERVICE_DELAY,
  CARD_ACTION_STOP,
  CARD_ACTION_UNLOSE,
  CARD_ACTION_UNSTOP,
  CARD_ACTION_UPGRADE,
  CARD_STATE_ACTIVE,
  CARD_STATE_DELETE,
  CARD_STATE_EXPIRE,
  CARD_STATE_LOSE,
  CARD_STATE_STOP,
  CASH_COUPON_ACTION_ADD,
  CASH_COUPON_ACTION_CONSUME,
  CASH_COUPON_ACTION_RECHARGE,
  CREATE_TYPE_CLIENT,
  CREATE_TYPE_PERSON,
  PREFER_COUPON_ACTION_ADD,
  PREFER_COUPON_ACTION_CONSUME,
  PREFER_COUPON_ACTION_RECHARGE,
  SAVE_ACTION_ADD,
  SAVE_ACTION_CONSUME,
  SAVE_ACTION_PASSWORD,
  SAVE_ACTION_RECHARGE,
} from '@/core/constants'

type Names = Record<number, string | undefined>
/**
 * The fields are `unknown`, so codes and time stamps are converted with `S2I` before use.
 */
type Log = Record<string, unknown>

/**
 * `names[…]` can be undefined for a code that is not in the table. The empty string keeps
 * "undefined" out of the page.
 */
const nameOf = (names: Names, code: unknown) => names[S2I(code)] ?? ''

const cardActions: Names = {
  [CARD_ACTION_ADD]: '开卡',
  [CARD_ACTION_RECHARGE]: '充值',
  [CARD_ACTION_ADD_SERVICE]: '充次',
  [CARD_ACTION_DEC_SERVICE]: '退次',
  [CARD_ACTION_DELAY]: '延期',
  [CARD_ACTION_SERVICE_DELAY]: '项目延期',
  [CARD_ACTION_PASSWORD]: '更改密码',
  [CARD_ACTION_UPGRADE]: '升级',
  [CARD_ACTION_STOP]: '停用',
  [CARD_ACTION_UNSTOP]: '启用',
  [CARD_ACTION_LOSE]: '挂失',
  [CARD_ACTION_UNLOSE]: '补挂',
  [CARD_ACTION_DELETE]: '消户',
  [CARD_ACTION_ACTIVE]: '激活',
  [CARD_ACTION_CHANGE_NAME]: '补卡',
  [CARD_ACTION_CONSUME]: '消费',
  [CARD_ACTION_POINT_SAVE]: '积分转储值',
  [CARD_ACTION_POINT_CHANGE]: '积分兑换',
  [CARD_ACTION_SERVICE]: '扣次',
  [CARD_ACTION_POINT_INIT]: '期初积分',
  [CARD_ACTION_GROOM_POINT]: '推荐积分',
  [CARD_ACTION_GROOM_TWO_POINT]: '推荐二级积分',
  [CARD_ACTION_CONSUME_GROOM_POINT]: '消费推荐积分',
  [CARD_ACTION_CONSUME_GROOM_TWO_POINT]: '消费二级推荐积分',
}

const cardStates: Names = {
  [CARD_STATE_ACTIVE]: '启用',
  [CARD_STATE_STOP]: '停用',
  [CARD_STATE_LOSE]: '丢失',
  [CARD_STATE_EXPIRE]: '过期',
  [CARD_STATE_DELETE]: '销户',
}

const saveActions: Names = {
  [SAVE_ACTION_ADD]: '开卡',
  [SAVE_ACTION_RECHARGE]: '充值',
  [SAVE_ACTION_PASSWORD]: '修改密码',
  [SAVE_ACTION_CONSUME]: '消费',
}

/**
 * The tables must stay separate because the same kind of action is named differently: the ADD
 * action is "发放" for these coupons, "创建" for those in `preferCouponActions` and "开卡" for stored
 * values.
 */
const cashCouponActions: Names = {
  [CASH_COUPON_ACTION_ADD]: '发放',
  [CASH_COUPON_ACTION_RECHARGE]: '充值',
  [CASH_COUPON_ACTION_CONSUME]: '消费',
}

const preferCouponActions: Names = {
  [PREFER_COUPON_ACTION_ADD]: '创建',
  [PREFER_COUPON_ACTION_RECHARGE]: '充值',
  [PREFER_COUPON_ACTION_CONSUME]: '消费',
}

/** The name of the state of a member card or stored-value card. A missing code means that the card is active. */
export const getCardStateName = (code: unknown) => nameOf(cardStates, code)
export const getCardActionName = (code: unknown) => nameOf(cardActions, code)
export const getSaveActionName = (code: unknown) => nameOf(saveActions, code)
export const getCashCouponActionName = (code: unknown) => nameOf(cashCouponActions, code)
export const getPreferCouponActionName = (code: unknown) => nameOf(preferCouponActions, code)

/**
 * Unlike `nameOf`, this uses the code without `S2I`. Object keys are strings, so 1 and "1" find
 * the same entry, but a missing code finds none and gives an empty string instead of being
 * converted to a number first.
 */
export const getCreatorTypeName = (code: unknown) =>
  ({ [CREATE_TYPE_PERSON]: '操作员', [CREATE_TYPE_CLIENT]: '客户' })[code as number] ?? ''

const formatDay = (stamp: unknown) => formatTimeStamp(S2I(stamp), 'yyyy-MM-dd')

/**
 * Each action shows only the log fields that matter to it. Actions without an entry, such as a
 * change of password or an upgrade, have no text. The values are inserted as they are, except for
 * `expiredate`, which becomes a day such as 2024-05-31.
 */
const logContents: Record<number, ((log: Log) => string) | undefined> = {
  [CARD_ACTION_ADD]: (log) => `期初金额:${log.sumto} 积分:${log.point}`,
  [CARD_ACTION_RECHARGE]: (log) => `充值金额:${log.sumto} 积分:${log.point}`,
  [CARD_ACTION_ADD_SERVICE]: (log) => `项目:${log.warename} 次数:${log.quantity}`,
  [CARD_ACTION_DEC_SERVICE]: (log) => `项目:${log.warename} 次数:${log.quantity}`,
  [CARD_ACTION_DELAY]: (log) => `日期:${formatDay(log.expiredate)}`,
  [CARD_ACTION_SERVICE_DELAY]: (log) => `项目:${log.warename} 日期:${formatDay(log.expiredate)}`,
  [CARD_ACTION_CHANGE_NAME]: (log) => `卡号:${log.name}`,
  [CARD_ACTION_CONSUME]: (log) => `金额:${log.sumto} 积分:${log.point}`,
  [CARD_ACTION_POINT_SAVE]: (log) => `金额:${log.sumto} 积分:${log.point}`,
  [CARD_ACTION_POINT_CHANGE]: (log) => `积分:${log.point}`,
  [CARD_ACTION_SERVICE]: (log) => `项目:${log.warename} 次数:${log.quantity}`,
  [CARD_ACTION_POINT_INIT]: (log) => `积分:${log.point}`,
  [CARD_ACTION_GROOM_POINT]: (log) => `积分:${log.point}`,
  [CARD_ACTION_GROOM_TWO_POINT]: (log) => `积分:${log.point}`,
  [CARD_ACTION_CONSUME_GROOM_POINT]: (log) => `积分:${log.point}`,
  [CARD_ACTION_CONSUME_GROOM_TWO_POINT]: (log) => `积分:${log.point}`,
}

/**
 * The first `?.` covers actions that have no function in `logContents`. The `??` then turns the
 * undefined result into an empty string.
 */
export const getCardLogContent = (log: Log) => logContents[S2I(log.actiontype)]?.(log) ?? ''

/** Creates a function that adds the names of the action and of the creator type to a log entry. */
const createNameAdder =
  (actionName: (code: unknown) => string) =>
  <T extends Log>(log: T) =>
    Object.assign(log, {
      creatortypename: getCreatorTypeName(log.creatortype),
      actiontypename: actionName(log.actiontype),
    })

/**
 * `createNameAdder` receives the name function itself while the module loads, so the
 * `get…ActionName` constants have to be defined above these lines.
 */
const addCardNames = createNameAdder(getCardActionName)
/**
 * `addCardNames` returns the entry it was given, so all three new fields end up in `log` itself.
 * The text is built from the original codes and values, not from the added names, so a second call
 * gives the same result.
 */
export const getCardLog = <T extends Log>(log: T) =>
  Object.assign(addCardNames(log), { content: getCardLogContent(log) })
/**
 * The other logs get the two names but no `content`, since `logContents` is keyed by card actions
 * only.
 */
export const getSaveLog = createNameAdder(getSaveActionName)
export const getCashCouponLog = createNameAdder(getCashCouponActionName)
export const getPreferCouponLog = createNameAdder(getPreferCouponActionName)
