import { positional, record } from './catalogue'

export const checkOperator = positional('checkOperator')
export const getOperatorList = positional('getOperatorList')
export const getOperatorSelect = positional('getOperatorSelect')
export const setOperatorStore = record('setOperatorStore')
export const setOperatorName = positional('setOperatorName', 'name')
export const operatorDelete = positional('operatorDelete', 'delete_operator_id')
export const operatorSelect = positional('operatorSelect', 'select_operator_id')

export const getLimits = positional('getLimits', 'operator_id')
export const setLimits = positional('setLimits', 'operator_id', 'data')
export const copyLimit = positional('copyLimit', 'source_operator_id', 'dest_operator_id')

export const tenantCreateInvite = positional('tenantCreateInvite')
export const loadTenantAppList = positional('loadTenantAppList', 'app_id', 'app_no', 'all')
export const getOperatorNoticeList = record('getOperatorNoticeList')
export const getOperatorNoticeView = positional('getOperatorNoticeView', 'notice_id')
