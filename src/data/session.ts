import { getCookieKey, isCustomerApp } from '@/core/appDriver'
import { S2I, secretsSaved, setCookie, urlParam } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import type { CheckUserResult, SignIn } from '@/server/contract'
import { clearCaches, loadBillCache } from './caches'
import { cartKeeping } from './cartKeeping'
import { checkSignIn } from './checkSignIn'

/**
 * Who is signed in, and all that the client holds for them. Nothing else writes it: what one place forgets the next
 * person finds.
 */

/** The account and its company: tells one person from another before the server has answered who it is. */
export const currentAccountKey = () => `${lxapp.account.split('@')[0]}@${lxapp.tenant_app_id}`

/** Keeps a sign-in on this device. Nobody counts as signed in until the user check has told who it is. */
export async function signIn(name: string, password: string, { token, tenant_app_id }: SignIn) {
  if (isOtherCompany(tenant_app_id)) throw new Error(APP_NOT_ENABLED)
  setCookie('name', name)
  setCookie('password', password)
  setCookie('token', token)
  setCookie('tenant_app_id', tenant_app_id)
  Object.assign(lxapp, { account: name, tenant_app_id })
  clearSession()
  await secretsSaved()
}

/** Asks the server who is signed in. Its copy of their cart counts only where this one has stayed as the server had it. */
export async function askUser(): Promise<CheckUserResult> {
  const { serverKey: key, isUploaded: held, changeId: change } = cartKeeping
  const user = (await checkSignIn(key)) ?? {}
  // The sign-in may have been kept by an older client, or answered without a company.
  if (user.tenant_operator && isOtherCompany(user.tenant_app?.id)) {
    leave()
    throw new Error(APP_NOT_ENABLED)
  }
  const ownCart = cartKeeping.loadKept(...cartOwnerOf(user))
  // Who has just signed in may have ordered since they were last here.
  if (ownCart?.held && ownCart.key !== key)
    return { ...user, cartdata: (await checkSignIn(ownCart.key))?.cartdata }
  return held && ownCart?.change === change ? user : { ...user, cartdata: undefined }
}

/** The company and the operator that a user check tells of. */
const cartOwnerOf = ({ tenant_app, tenant_operator }: CheckUserResult) =>
  [tenant_app?.id || lxapp.tenant_app_id, tenant_operator?.id ?? 0] as const

/** Takes over what the user check tells; it names nobody where nobody is signed in. */
export function enter(user: CheckUserResult) {
  const { tenant_operator: operator, tenant_app } = user
  lxapp.operator = { ...operator, name: operator?.longname }
  lxapp.isLogin = !!operator?.id
  lxapp.tenant = user.tenant ?? {}
  lxapp.tenant_app = tenant_app ?? {}
  if (tenant_app?.id) lxapp.tenant_app_id = tenant_app.id
  applySettings(user)
  setCookie(getCookieKey() + 'main_actions', parseTileIds(user.m_main_config))
  loadBillCache()
  cartKeeping.openUserCart(...cartOwnerOf(user), user.cartdata)
}

/** Takes over what the company has set, and what the operator may do there. It can change while they work. */
export function applySettings(user: CheckUserResult) {
  const { system, bank, promote, limit, tenant_operator: operator } = user
  lxapp.system = system ?? {}
  lxapp.bank = bank ?? []
  // A straight discount is 0, which a server may leave out.
  lxapp.promote = Object.values(promote ?? {}).map((each) => ({
    ...each,
    promotemode: S2I(each.promotemode),
  }))
  lxapp.limit = limit ?? []
  // An administrator has no list of rights, but all of them.
  if (operator && lxapp.operator) lxapp.operator.isadmin = operator.isadmin
}

/** The company that the address asks for; 0 where it leaves that open. */
const companyInUrl = () => S2I(urlParam().tenant_app_id)

const APP_NOT_ENABLED = '该账号没有开通此应用'

/** Whether the sign-in of a customer is for another company than the address asks for. */
const isOtherCompany = (company?: number) =>
  isCustomerApp() && !!companyInUrl() && !!company && S2I(company) !== companyInUrl()

/** Ends the sign-in on this device. */
export function leave() {
  setCookie('token', null)
  setCookie('tenant_app_id', null)
  lxapp.tenant_app_id = companyInUrl()
  clearSession()
}

/** Another company of theirs may take whom this one refuses: the next sign-in names none. */
export function forgetCompany() {
  lxapp.tenant_app_id = companyInUrl()
  lxapp.account = lxapp.account.split('@')[0]
}

function clearSession() {
  lxapp.isLogin = false
  lxapp.operator = lxapp.tenant = lxapp.tenant_app = undefined
  lxapp.system = lxapp.bank = lxapp.promote = lxapp.limit = undefined
  clearCaches()
  loadBillCache()
  cartKeeping.closeUserCart()
}

/** The server keeps the chosen tiles as a list or as its JSON text. */
function parseTileIds(config: CheckUserResult['m_main_config']): number[] | null {
  if (typeof config !== 'string') return config ?? null
  try {
    const list: unknown = JSON.parse(config)
    return Array.isArray(list) ? list.map(S2I) : null
  } catch {
    return null
  }
}
