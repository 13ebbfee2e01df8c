import { userStorageKey, isCustomerApp } from '@/core/appDriver'
import { S2I, waitUntilSecretsSaved, setCookie, urlParam } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import type { CheckUserResult, SignIn } from '@/server/contract'
import { clearCaches, loadBillCache } from './caches'
import { cartKeeping } from './cartKeeping'
import { checkSignIn } from './checkSignIn'

/**
 * The signed-in user and everything the client keeps for them in memory. Only this file changes it: data that is not
 * cleared here would be shown to the next user.
 */

/** Identifies account and company. Unlike `currentUserKey`, it is known before the server has confirmed the user. */
export const currentAccountKey = () => `${lxapp.account.split('@')[0]}@${lxapp.tenant_app_id}`

/** Stores a new sign-in on this device. `isLogin` stays false until the user check has confirmed the user. */
export async function signIn(name: string, password: string, { token, tenant_app_id }: SignIn) {
  if (isOtherCompany(tenant_app_id)) throw new Error(APP_NOT_ENABLED)
  setCookie('name', name)
  setCookie('password', password)
  setCookie('token', token)
  setCookie('tenant_app_id', tenant_app_id)
  Object.assign(lxapp, { account: name, tenant_app_id })
  clearSession()
  await waitUntilSecretsSaved()
}

/**
 * Asks the server who is signed in. The response contains the server's cart only if the cart on this device has not
 * changed since its last upload.
 */
export async function askUser(): Promise<CheckUserResult> {
  const { serverKey, isUploaded, changeId } = cartKeeping
  const user = (await checkSignIn(serverKey)) ?? {}
  // `signIn` has checked the company too. But the stored sign-in may come from an older version of the client, or from a
  // response that named no company.
  if (user.tenant_operator && isOtherCompany(user.tenant_app?.id)) {
    leave()
    throw new Error(APP_NOT_ENABLED)
  }
  const ownCart = cartKeeping.loadKept(...cartOwnerOf(user))
  // The first request has asked for the cart that was open at that time. After a sign-in, this is another one than the
  // user's own. The user's own cart must be requested too: they may have ordered from it on another device.
  const isOwnCartLoaded = ownCart?.key === serverKey
  if (ownCart?.held && !isOwnCartLoaded) {
    const response = await checkSignIn(ownCart.key)
    return { ...user, cartdata: response?.cartdata }
  }
  const isUnchanged = isUploaded && ownCart?.change === changeId
  return isUnchanged ? user : { ...user, cartdata: undefined }
}

/** The company and the user to whom a cart belongs, as arguments for `cartKeeping`. */
const cartOwnerOf = ({ tenant_app, tenant_operator }: CheckUserResult) =>
  [tenant_app?.id || lxapp.tenant_app_id, tenant_operator?.id ?? 0] as const

/** Takes over the response of the user check. It contains no user if nobody is signed in. */
export function enter(user: CheckUserResult) {
  const { tenant_operator: operator, tenant_app } = user
  lxapp.operator = { ...operator, name: operator?.longname }
  lxapp.isLogin = !!operator?.id
  lxapp.tenant = user.tenant ?? {}
  lxapp.tenant_app = tenant_app ?? {}
  if (tenant_app?.id) lxapp.tenant_app_id = tenant_app.id
  applySettings(user)
  setCookie(userStorageKey('main_actions'), parseTileIds(user.m_main_config))
  loadBillCache()
  cartKeeping.openUserCart(...cartOwnerOf(user), user.cartdata)
}

/** Takes over the company's settings and the user's rights. Both can change while the client is open. */
export function applySettings(user: CheckUserResult) {
  const { system, bank, promote, limit, tenant_operator: operator } = user
  lxapp.system = system ?? {}
  lxapp.bank = bank ?? []
  // The server may leave out a `promotemode` of 0, which stands for a plain discount.
  lxapp.promote = Object.values(promote ?? {}).map((each) => ({
    ...each,
    promotemode: S2I(each.promotemode),
  }))
  lxapp.limit = limit ?? []
  // `limit` lists the user's rights. For administrators it is empty, since `isadmin` stands for all rights.
  if (operator && lxapp.operator) lxapp.operator.isadmin = operator.isadmin
}

/** The company in the URL; 0 if there is none. */
const companyInUrl = () => S2I(urlParam().tenant_app_id)

const APP_NOT_ENABLED = '该账号没有开通此应用'

/** Whether a customer's sign-in is for another company than the URL. */
function isOtherCompany(company?: number) {
  const wantedCompany = companyInUrl()
  if (!isCustomerApp() || !wantedCompany || !company) return false
  return S2I(company) !== wantedCompany
}

/** Ends the sign-in on this device. */
export function leave() {
  setCookie('token', null)
  setCookie('tenant_app_id', null)
  lxapp.tenant_app_id = companyInUrl()
  clearSession()
}

/** Call after a company has refused the user. They may belong to another one, so the next sign-in names no company. */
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

/** The ids of the home-page tiles that the user has chosen. The server sends them as a list or as JSON text. */
function parseTileIds(config: CheckUserResult['m_main_config']): number[] | null {
  if (typeof config !== 'string') return config ?? null
  try {
    const list: unknown = JSON.parse(config)
    return Array.isArray(list) ? list.map(S2I) : null
  } catch {
    return null
  }
}
