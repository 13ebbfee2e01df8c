/*
 * Decides whether the current user may run an action or open a bill. An action passes if it is
 * open to everyone, or else if the operator in lxapp is an administrator or has its id in
 * lxapp.limit. The check for bills first looks at who made the bill and falls back to the check
 * for actions. Both checks return the answer and, unless told otherwise, show a tip on refusal.
 */
import { S2I } from '@/core/comDriver'
import {
  ACTION_ACCOUNT_LIST,
  ACTION_BASIC_SETUP,
  ACTION_BILL_CARD_SHOW,
  ACTION_CARDNO_INPUT,
  ACTION_CLIENT_LINKER_EDIT,
  ACTION_CLIENT_LIST,
  ACTION_DISPLAY_OTHER_BILL,
  ACTION_FAST_BILL,
  ACTION_FAST_CHECK,
  ACTION_FAST_SEARCH,
  ACTION_GRID_CONFIG,
  ACTION_HOME_REPORT_CONFIG,
  ACTION_INPUT_SERIAL,
  ACTION_MAIN_CONFIG,
  ACTION_MULTI_PAY,
  ACTION_OPERATOR_EDIT,
  ACTION_ORDER_SEND,
  ACTION_ORDER_STOCK,
  ACTION_PRINT_DESIGN,
  ACTION_QUICK_BILL,
  ACTION_RETAIL_BACK_PAY,
  ACTION_RETAIL_CONFIG,
  ACTION_RETAIL_PAY,
  ACTION_SELECT_BATCH,
  ACTION_SELECT_CLIENT_LINKER,
  ACTION_SELECT_COMMON_AREA,
  ACTION_SELECT_OPERATOR,
  ACTION_SELECT_PRICE,
  ACTION_SELECT_PROMOTE_GIVE,
  ACTION_SELECT_SAVE,
  ACTION_SELECT_SERIAL,
  ACTION_SELECT_SKU,
  ACTION_SELECT_UNIT,
  ACTION_SELECT_WARE_RPICE,
  ACTION_TOOL_ERROR,
  ACTION_WARE_WARN_SET,
  CREATE_TYPE_PERSON,
} from '@/core/constants'
import { lxapp } from '@/core/lxapp'

const unrestrictedActions = new Set([
  ACTION_CLIENT_LIST,
  ACTION_ACCOUNT_LIST,
  ACTION_QUICK_BILL,
  ACTION_FAST_BILL,
  ACTION_FAST_SEARCH,
  ACTION_FAST_CHECK,
  ACTION_ORDER_STOCK,
  ACTION_ORDER_SEND,
  ACTION_SELECT_WARE_RPICE,
  ACTION_MULTI_PAY,
  ACTION_SELECT_SKU,
  ACTION_SELECT_BATCH,
  ACTION_SELECT_SERIAL,
  ACTION_INPUT_SERIAL,
  ACTION_SELECT_UNIT,
  ACTION_SELECT_OPERATOR,
  ACTION_GRID_CONFIG,
  ACTION_WARE_WARN_SET,
  ACTION_TOOL_ERROR,
  ACTION_PRINT_DESIGN,
  ACTION_RETAIL_PAY,
  ACTION_RETAIL_CONFIG,
  ACTION_CARDNO_INPUT,
  ACTION_SELECT_PRICE,
  ACTION_BILL_CARD_SHOW,
  ACTION_SELECT_PROMOTE_GIVE,
  ACTION_SELECT_SAVE,
  ACTION_SELECT_COMMON_AREA,
  ACTION_CLIENT_LINKER_EDIT,
  ACTION_SELECT_CLIENT_LINKER,
  ACTION_OPERATOR_EDIT,
  ACTION_RETAIL_BACK_PAY,
  ACTION_MAIN_CONFIG,
  ACTION_HOME_REPORT_CONFIG,
  ACTION_BASIC_SETUP,
])

/** Whether every user may run this action. */
export const getNoLimit = (action_id: number) => unrestrictedActions.has(S2I(action_id))

function hasRight(action_id: number) {
  const { operator, limit: allowedActions } = lxapp
  // Without a signed-in operator there are no rights, even if a list of allowed actions is
  // present.
  if (!operator?.id) return false
  const isAdmin = !!S2I(operator.isadmin)
  // Ids are compared as numbers, so "12" in the list allows action 12. A missing list allows
  // nothing, except to administrators.
  return isAdmin || !!allowedActions?.some((id) => Number(id) === Number(action_id))
}

/** Whether the signed-in user may run an action. */
export function checkLimit(action_id: number, showError = true): boolean {
  const isAllowed = getNoLimit(action_id) || hasRight(action_id)
  if (!isAllowed && showError) lxapp.showTip('您没有使用此功能的权限！')
  return isAllowed
}

/** Whether the signed-in user may open a bill. Bills of other staff need the right `ACTION_DISPLAY_OTHER_BILL`. */
export function checkLimitOtherBill(
  bill: { creatortype: unknown; creator_id: unknown },
  showError = true,
): boolean {
  // Any creator type other than CREATE_TYPE_PERSON counts as a customer, so such bills are open to
  // all staff.
  const isMadeByCustomer = S2I(bill.creatortype) !== CREATE_TYPE_PERSON
  const isOwnBill = S2I(bill.creator_id) === S2I(lxapp.operator?.id)
  // The inner check stays silent so that a refusal shows one tip, the one about other people's
  // bills.
  const isAllowed = isMadeByCustomer || isOwnBill || checkLimit(ACTION_DISPLAY_OTHER_BILL, false)
  if (!isAllowed && showError) lxapp.showTip('您没有查看他人单据权限！')
  return isAllowed
}
