import type { Done, Method } from '@/core/protocol'

/** A user who is registering. The token is valid for the registration only. */
export interface Registrant {
  tenant_operator_id?: number
  token?: string
}

/** A company created at the registration. Trade and region may be empty. */
interface NewCompany {
  token: string
  tenantname: string
  tradeid: string
  provinceid: string
  cityid: string
  areaid: string
}

export interface AccountMethods {
  sendSmsCode: Method<{ mobile: string }, Done>
  /** Returns an empty record if no user has this phone number. */
  tenantOperatorCheck: Method<{ mobile: string; code: string }, Registrant>
  tenantOperatorReg: Method<
    { mobile: string; code: string; username: string; password: string },
    Registrant
  >
  tenantOperatorTenantList: Method<Registrant, unknown[] | null>
  tenantOperatorInvite: Method<{ token: string; inviteno: string }, Done>
  tenantOperatorCreateApp: Method<
    NewCompany & { tenant_id: number; tenant_operator_id: number; app_id: number },
    Done
  >
  tenantOperatorTenantReg: Method<NewCompany, Done>
  tenantOperatorForgetPwd: Method<{ mobile: string; code: string; password: string }, Done>
}
