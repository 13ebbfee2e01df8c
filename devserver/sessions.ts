import { CUSTOMER_APPS, KVS_BASICTYPE_CLIENT } from '@/core/constants'
import { OTHER_APP_KIND, SEVERAL_APPS } from '@/core/protocol'
import type { LoginParam, SignIn } from '@/server/contract'
import { requireRecord } from './records'
import { Refusal, SignInNeeded } from './refusal'
import {
  companyOf,
  type Company,
  type LoggedRequest,
  type Person,
  type Session,
  type World,
} from './world'

/** Whether an app is made for customers; all others are for staff. */
export const isCustomerApp = (app_id: unknown) => CUSTOMER_APPS.includes(Number(app_id))

/** The companies that a person may sign in to with an app. */
export function companiesFor(world: World, person: Person, app_id: unknown): Company[] {
  if (isCustomerApp(app_id))
    return person.customerOf.map(({ companyId }) => companyOf(world, companyId))
  const all = person.memberships.map(({ companyId }) => companyOf(world, companyId))
  return all.filter((company) => company.app_id === app_id)
}

/**
 * Signs a person in. In `mobile@number`, the number chooses the company. It wins over `tenant_app_id`, which
 * may be left from an earlier sign-in.
 */
export function login(world: World, param: LoginParam): SignIn {
  const { app_id, tenant_app_id } = param
  const [mobile, number] = param.name.split('@')
  const person = world.people.find((entry) => entry.mobile === mobile)
  if (!person || person.password !== param.password) throw new Refusal('账号或密码错误！')

  const companies = companiesFor(world, person, app_id)
  if (!companies.length) throw new Refusal('该账号没有开通此应用', OTHER_APP_KIND)

  const onlyCompany = companies.length === 1 ? companies[0] : undefined
  const company = number
    ? companies.find(({ app }) => app.app_no === number)
    : (companies.find(({ id }) => id === tenant_app_id) ?? onlyCompany)
  if (!company && number) throw new Refusal('账号或密码错误！')
  if (!company) throw new Refusal(companies.map(appRow), SEVERAL_APPS)

  const token = crypto.randomUUID()
  world.tokens.set(
    token,
    isCustomerApp(app_id)
      ? { kind: 'customer', token, person, company, client: clientOf(person, company) }
      : { kind: 'staff', token, person, company },
  )
  return { token, tenant_app_id: company.id }
}

/** The company's record of a person who is its customer. */
function clientOf({ customerOf }: Person, company: Company) {
  const { client_id } = customerOf.find(({ companyId }) => companyId === company.id)!
  return requireRecord(company, KVS_BASICTYPE_CLIENT, client_id)
}

/** The session of a request, if any. A customer's session does not count in a staff app, and the other way round. */
export function sessionOf(
  world: World,
  { token, app_id }: LoggedRequest['body'],
): Session | undefined {
  if (!token) return undefined
  const session = world.tokens.get(token)
  if (!session) throw new SignInNeeded()
  return (session.kind === 'customer') === isCustomerApp(app_id) ? session : undefined
}

export const appRow = ({ id, tenant, app }: Company) => ({
  id,
  tenant_name: tenant.name,
  app_name: app.app_name ?? '',
  app_no: app.app_no,
})
