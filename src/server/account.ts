import { APP_ID } from '@/core/constants'
import { checkResult, request } from '@/core/request'
import { SERVER } from '@/core/settings'
import { command, positionalMethod, createServerMethodBuilders } from './methodBuilders'

/** Sends a request without the stored sign-in token and without the id of the device. */
async function sendWithoutToken<Result>(method: string, data: unknown) {
  const response = await request<Result>(SERVER.url, { app_id: APP_ID, method, data })
  // The request was sent without the stored token, which `checkResult` would assume by default.
  return checkResult<Result>(response, null)
}

/** Defines a method for users who are not signed in. */
const methodWithoutSignIn = createServerMethodBuilders(sendWithoutToken).positional

export const sendSmsCode = command.positional('sendSmsCode', 'mobile')
export const tenantOperatorCheck = methodWithoutSignIn('tenantOperatorCheck', 'mobile', 'code')
export const tenantOperatorReg = methodWithoutSignIn(
  'tenantOperatorReg',
  'mobile',
  'code',
  'username',
  'password',
)
export const tenantOperatorTenantList = positionalMethod(
  'tenantOperatorTenantList',
  'token',
  'tenant_operator_id',
)
export const tenantOperatorInvite = methodWithoutSignIn('tenantOperatorInvite', 'token', 'inviteno')
export const tenantOperatorCreateApp = methodWithoutSignIn(
  'tenantOperatorCreateApp',
  'token',
  'tenant_operator_id',
  'app_id',
  'tenant_id',
  'tenantname',
  'tradeid',
  'provinceid',
  'cityid',
  'areaid',
)
export const tenantOperatorTenantReg = methodWithoutSignIn(
  'tenantOperatorTenantReg',
  'token',
  'tenantname',
  'tradeid',
  'provinceid',
  'cityid',
  'areaid',
)
export const tenantOperatorForgetPwd = methodWithoutSignIn(
  'tenantOperatorForgetPwd',
  'mobile',
  'code',
  'password',
)
