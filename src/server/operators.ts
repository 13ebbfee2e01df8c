import { command, positional, record } from './catalogue'

export const checkOperator = positional('checkOperator')
export const getOperatorList = positional('getOperatorList')
export const getOperatorSelect = positional('getOperatorSelect')
export const setOperatorStore = command.record('setOperatorStore')
export const setOperatorName = command.positional('setOperatorName', 'name')
export const operatorDelete = command.positional('operatorDelete', 'delete_operator_id')
export const operatorSelect = command.positional('operatorSelect', 'select_operator_id')

export const getLimits = positional('getLimits', 'operator_id')
export const setLimits = command.positional('setLimits', 'operator_id', 'data')
export const copyLimit = command.positional('copyLimit', 'source_operator_id', 'dest_operator_id')

export const tenantCreateInvite = command.positional('tenantCreateInvite')
export const loadTenantAppList = positional('loadTenantAppList', 'app_id', 'app_no', 'all')
export const getOperatorNoticeList = record('getOperatorNoticeList')
export const getOperatorNoticeView = positional('getOperatorNoticeView', 'notice_id')
