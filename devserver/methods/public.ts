/*
 * Collects the methods that can be called without a sign-in. Each receives the world, its own data
 * and the whole request body, since the token and the app id are in the body rather than in the
 * data. Where a session matters, it is looked up from that body and may be missing.
 */
import type { CheckUserParam, CheckUserResult, LoginParam, StoredCart } from '@/server/contract'
import { findCart, storeCart } from '../carts'
import { payPage } from '../customers/payments'
import { customerUser, visitorUser } from '../customers/user'
import { Refusal } from '../refusal'
import { isCustomerApp, login, sessionOf } from '../sessions'
import { uploadPolicy } from '../storage'
import type { LoggedRequest, World } from '../world'
import { accountMethods } from './account'
import type { PublicMethod } from './caller'
import { staffUser } from './session'

/**
 * Returns the signed-in user with their company and stored cart. Without a sign-in, only the cart and, in
 * customer apps, the company.
 */
function checkUser(
  world: World,
  { cart_key, tenant_app_id }: CheckUserParam,
  body: LoggedRequest['body'],
): CheckUserResult {
  // The order of the checks narrows the session: staff first, then any other session as a
  // customer, and last the visitors without one. The cart is added in each case.
  const session = sessionOf(world, body)
  const cartdata = findCart(world, cart_key, session)
  if (session?.kind === 'staff') return { ...staffUser({ world, ...session }), cartdata }
  if (session) return { ...customerUser({ world, ...session }), cartdata }
  return isCustomerApp(body.app_id)
    ? { ...visitorUser(world, tenant_app_id), cartdata }
    : { cartdata }
}

/** Methods that need no sign-in, in staff apps and customer apps. */
export const publicMethods: Record<string, PublicMethod> = {
  ...accountMethods,
  // The login data is in the body itself, so the data argument is skipped.
  login: (world, _, body) => login(world, body as unknown as LoginParam),
  // `void` discards the boolean from `delete`, so the result is the same whether or not the token
  // was known.
  logout: (world, _, { token }) => void world.tokens.delete(token ?? ''),
  checkUser: (world, data, body) => checkUser(world, data as CheckUserParam, body),
  setCart(world, data, body) {
    const { id, cart } = data as { id: string; cart: StoredCart }
    storeCart(world, id, cart, sessionOf(world, body))
  },
  getWXThirdCode(_, data) {
    const { code, wx_app_id } = data as { code: string; wx_app_id: string }
    // Accepts any code that starts with "code"; "code7" for the app "a" gives "a-code7".
    if (!code.startsWith('code')) throw new Refusal('微信授权码无效！')
    return `${wx_app_id}-${code}`
  },
  getOssParam: () => uploadPolicy,
  payPage: (world, data) => payPage(world, data as Parameters<typeof payPage>[1]),
  // Fixed values with a signature that depends only on the length of the URL: 20 characters give
  // "demo-20".
  kvsGetWxSign: (_, data) => ({
    appId: 'wxdemo',
    timestamp: 1,
    nonceStr: 'demo',
    signature: `demo-${(data as { url: string }).url.length}`,
  }),
}
