/*
 * Assembles what a signed-in staff member gets from `checkUser`, and stores the open ids of users.
 * The person carries the identity and the list of companies, while admin status, limits and
 * settings belong to the membership in the current company. The same person can therefore have
 * different ones in another company.
 */
import type { Operator } from '@/core/session'
import type { CheckUserResult, DataOf } from '@/server/contract'
import { appRow } from '../sessions'
import { companyOf, membershipOf, type Person } from '../world'
import type { Caller } from './caller'

/** The signed-in staff member, as `checkUser` returns them. */
const operatorOf = ({ world, person, company }: Caller): Operator => ({
  id: person.id,
  name: person.mobile,
  longname: person.name,
  isadmin: membershipOf({ person, company }).isadmin ? 1 : 0,
  wx_open_id: person.wx_open_id,
  mn_open_id: person.mn_open_id,
  tenant_app: person.memberships.map(({ companyId }) => appRow(companyOf(world, companyId))),
  linker: [],
})

/** The response to `checkUser` for staff. */
export function staffUser(caller: Caller): CheckUserResult {
  // `tenant_app` here is the app of the current company; the list of the same name inside the
  // operator has one entry per membership.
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

/** Methods for both staff and customers. */
export const sessionMethods = {
  wxThirdBand({ person }: { person: Person }, { mini, open_id }: DataOf<'wxThirdBand'>) {
    // `mini` selects the field, so the two open ids are kept side by side and do not overwrite
    // each other.
    person[mini ? 'mn_open_id' : 'wx_open_id'] = open_id
  },
}
