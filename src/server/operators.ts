/*
 * Creates the calls for operators, their limits and notices. Reading goes through `sendQuery` and
 * changing through `sendCommand`. The field names given here set the order of the arguments, so
 * reordering them changes what existing callers send.
 */
import { command, positionalMethod, recordMethod } from './methodBuilders'

/**
 * Without field names, the function takes no arguments and sends `{}`.
 */
export const checkOperator = positionalMethod('checkOperator')
export const getOperatorList = positionalMethod('getOperatorList')
export const getOperatorSelect = positionalMethod('getOperatorSelect')
export const setOperatorStore = command.record('setOperatorStore')
export const setOperatorName = command.positional('setOperatorName', 'name')
export const operatorDelete = command.positional('operatorDelete', 'delete_operator_id')
export const operatorSelect = command.positional('operatorSelect', 'select_operator_id')

export const getLimits = positionalMethod('getLimits', 'operator_id')
export const setLimits = command.positional('setLimits', 'operator_id', 'data')
/**
 * `copyLimit(3, 8)` sends 3 as `source_operator_id` and 8 as `dest_operator_id`.
 */
export const copyLimit = command.positional('copyLimit', 'source_operator_id', 'dest_operator_id')

export const tenantCreateInvite = command.positional('tenantCreateInvite')
export const loadTenantAppList = positionalMethod('loadTenantAppList', 'app_id', 'app_no', 'all')
export const getOperatorNoticeList = recordMethod('getOperatorNoticeList')
export const getOperatorNoticeView = positionalMethod('getOperatorNoticeView', 'notice_id')
