import type { Operator } from '@/core/session'
import type { CheckUserResult, DataOf } from '@/server/contract'
import { appRow } from '../sessions'
import { companyOf, membershipOf, type Person } from '../world'
import type { Caller } from './caller'

/** The operator record of the user check. */
const operatorOf = ({ world, person, company }: Caller): Operator => ({
  id: person.id,
  name: person.mobile,
  longname: person.name,
  isadmin: membershipOf({ person, company }).isadmin ? 1 : 0,
  wx_open_id: person.wx_open_id,
  mn_open_id: person.mn_open_id,
  tenant_app: person.memberships.map(({ companyId: app }) => appRow(companyOf(world, app))),
  linker: [],
})

/** What the user check tells somebody at work. */
export function staffUser(caller: Caller): CheckUserResult {
  const { company } = caller
  const { limit, settings } = membershipOf(caller)
  return {
    tenant_operator: operatorOf(caller),
    tenant: company.tenant,
    tenant_app: company.app,
    system: company.system,
    bank: [],
    promote: company.promotions,
    limit,
    m_main_config: settings.m_main_config,
  }
}

/** What staff and customers do alike. */
export const sessionMethods = {
  wxThirdBand({ person }: { person: Person }, { mini, open_id }: DataOf<'wxThirdBand'>) {
    person[mini ? 'mn_open_id' : 'wx_open_id'] = open_id
  },
}
