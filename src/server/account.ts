import { APP_ID } from '@/core/constants'
import { checkResult, request } from '@/core/request'
import { SERVER } from '@/core/settings'
import { record } from './catalogue'
import type { DataOf, MethodName, ResultOf } from './contract'

/** Methods for people without a sign-in travel in a smaller envelope, without token or device. */
const open =
  <Name extends MethodName>(method: Name) =>
  async (data: DataOf<Name>) =>
    checkResult<ResultOf<Name>>(await request(SERVER.url, { app_id: APP_ID, method, data }), null)

export const sendSmsCode = record('sendSmsCode')
export const tenantOperatorCheck = open('tenantOperatorCheck')
export const tenantOperatorReg = open('tenantOperatorReg')
export const tenantOperatorTenantList = record('tenantOperatorTenantList')
export const tenantOperatorInvite = open('tenantOperatorInvite')
export const tenantOperatorCreateApp = open('tenantOperatorCreateApp')
export const tenantOperatorForgetPwd = open('tenantOperatorForgetPwd')
