import { userStorageKey, isCustomerApp } from '@/core/appDriver'
import { S2I, waitUntilSecretsSaved, setCookie, urlParam } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import type { CheckUserResult, SignIn } from '@/server/contract'
import { clearCaches, loadBillCache } from './caches'
import { cartKeeping } from './cartKeeping'
import { checkSignIn } from './checkSignIn'

/**
 * This file keeps the signed-in user and their data in memory. A sign-out must clear all of this data
 * (`clearPreviousUserData`), otherwise the next user would see it.
 */

/**
 * Identifies the user by account name and company, e.g. to notice that another user has signed in. Unlike
 * `currentUserKey`, this also works before the server has confirmed the sign-in.
 */
export const currentAccountKey = () => `${lxapp.account.split('@')[0]}@${lxapp.tenant_app_id}`

/**
 * Stores a new sign-in on this device. The user counts as signed in only when the server has confirmed it (`enter`).
 */
export async function signIn(name: string, password: string, { token, tenant_app_id }: SignIn) {
  if (isOtherCompany(tenant_app_id)) throw new Error(APP_NOT_ENABLED)
  setCookie('name', name)
  setCookie('password', password)
  setCookie('token', token)
  setCookie('tenant_app_id', tenant_app_id)
  Object.assign(lxapp, { account: name, tenant_app_id })
  clearPreviousUserData()
  await waitUntilSecretsSaved()
}

/** Asks the server who is signed in. The result can contain the server's copy of the user's cart as `cartdata`. */
export async function askUser(): Promise<CheckUserResult> {
  const { serverKey, isUploaded, changeId } = cartKeeping
  const user = (await checkSignIn(serverKey)) ?? {}
  rejectUserOfOtherCompany(user)
  return withOwnCart(user, { serverKey, isUploaded, changeId })
}

/**
 * Returns `user` with the server's copy of their own cart as `cartdata`. Leaves out `cartdata` if this device has a
 * newer version of the cart.
 */
async function withOwnCart(
  user: CheckUserResult,
  requestedCart: Pick<typeof cartKeeping, 'serverKey' | 'isUploaded' | 'changeId'>,
): Promise<CheckUserResult> {
  const ownCart = cartKeeping.loadDeviceCart(...cartOwnerOf(user))
  const isOwnCartOnServer = ownCart?.held
  // Right after a sign-in, the first request has asked for the cart from before the sign-in, not for the user's own.
  const mustRequestOwnCart = isOwnCartOnServer && ownCart.key !== requestedCart.serverKey
  if (mustRequestOwnCart) {
    const response = await checkSignIn(ownCart.key)
    return { ...user, cartdata: response?.cartdata }
  }
  // If this device has a newer version of the cart, the server's copy must not replace it.
  const hasNewerCart = !requestedCart.isUploaded || ownCart?.change !== requestedCart.changeId
  return hasNewerCart ? { ...user, cartdata: undefined } : user
}

/**
 * Signs the user out if the URL names another company than theirs. `signIn` checks this too, but the server may name
 * the company only later, and older versions of the client have stored sign-ins without this check.
 */
function rejectUserOfOtherCompany({ tenant_operator, tenant_app }: CheckUserResult) {
  const isSignedIn = !!tenant_operator
  if (!isSignedIn || !isOtherCompany(tenant_app?.id)) return
  leave()
  throw new Error(APP_NOT_ENABLED)
}

/** The company and the user to whom the cart belongs. If nobody is signed in, the user is 0. */
const cartOwnerOf = ({ tenant_app, tenant_operator }: CheckUserResult) =>
  [tenant_app?.id || lxapp.tenant_app_id, tenant_operator?.id ?? 0] as const

/**
 * Stores who is signed in, with their company, settings and cart. `user` is the result of `askUser`, even if nobody is
 * signed in.
 */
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

/** Applies the company's settings and the user's rights. Both can change while the client is open. */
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
  // Administrators have all rights, although their list of rights (`limit`) is empty.
  if (operator && lxapp.operator) lxapp.operator.isadmin = operator.isadmin
}

const companyInUrl = () => S2I(urlParam().tenant_app_id)

const APP_NOT_ENABLED = '该账号没有开通此应用'

/** Whether `company` is another one than in the URL. Always false in apps for staff. */
function isOtherCompany(company?: number) {
  const wantedCompany = companyInUrl()
  if (!isCustomerApp() || !wantedCompany || !company) return false
  return S2I(company) !== wantedCompany
}

export function leave() {
  setCookie('token', null)
  setCookie('tenant_app_id', null)
  lxapp.tenant_app_id = companyInUrl()
  clearPreviousUserData()
}

/**
 * Forgets the company of the last sign-in. From then on, only a company in the URL counts. Call after the server has
 * refused the user, because they may belong to another company now.
 */
export function forgetCompany() {
  lxapp.tenant_app_id = companyInUrl()
  const [nameWithoutCompany] = lxapp.account.split('@')
  lxapp.account = nameWithoutCompany
}

/** Removes the previous user's data from memory. Then opens the cart that is used while nobody is signed in. */
function clearPreviousUserData() {
  lxapp.isLogin = false
  lxapp.operator = lxapp.tenant = lxapp.tenant_app = undefined
  lxapp.system = lxapp.bank = lxapp.promote = lxapp.limit = undefined
  clearCaches()
  // Nobody is signed in now, so this opens empty caches.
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
