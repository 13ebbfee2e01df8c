import { APP_ID } from '@/core/constants'
import { checkResult, request } from '@/core/request'
import { SERVER } from '@/core/settings'
import { command, positionalMethod, methodBuilders } from './methodBuilders'

/** Methods for users without a sign-in. Their requests contain neither a token nor the device. */
const methodWithoutSignIn = methodBuilders(async <Result>(method: string, data: unknown) =>
  checkResult<Result>(await request(SERVER.url, { app_id: APP_ID, method, data }), null),
).positional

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
