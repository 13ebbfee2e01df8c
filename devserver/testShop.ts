/*
 * Runs a shop in memory and passes requests straight to `handle`, with no HTTP in between.
 * `loadSource` goes through `requestSource`, `send` and `call`, which parses the reply text.
 * Signing in fills a table of tokens by mobile number, and `send` looks up the caller there, so a
 * number must be signed in before it is used. A staff number uses another app than the rest.
 */
import { APP_KVS_ZRN_B_W, APP_ZRN_C_M } from '@/core/constants'
import type {
  MethodName,
  ResultOf,
  ShopSources,
  SignIn,
  SourceData,
  SourceName,
} from '@/server/contract'
import { handle } from './handle'
import type { LoggedRequest } from './world'
import { createWorld } from './worlds'

export const REGULAR = '13500135000'
export const NEWCOMER = '13400134000'
export const STAFF = '13900139000'

interface Reply<Name extends MethodName | 'login'> {
  error_code: number
  msg: string
  result: Name extends MethodName ? ResultOf<Name> : SignIn
}

/** A new world, with two customers and one staff member of its first company signed in. */
export function testShop() {
  const world = createWorld()
  const [company] = world.companies
  const tokens: Record<string, string> = {}
  const appOf = (mobile: string) => (mobile === STAFF ? APP_KVS_ZRN_B_W : APP_ZRN_C_M)

  const call = <Name extends MethodName | 'login'>(body: LoggedRequest['body']) =>
    JSON.parse(handle(world, body).body) as Reply<Name>
  const signIn = (name: string) => {
    const body = { method: 'login', name, password: '123456', app_id: appOf(name) }
    // Signing in again overwrites the token, so later calls with this number use the new one.
    tokens[name] = call<'login'>(body).result.token
  }
  for (const name of [REGULAR, NEWCOMER, STAFF]) signIn(name)

  /** Calls a method as the person with this mobile number. Without a number, nobody is signed in. */
  const send = <Name extends MethodName>(method: Name, data: object, mobile = '') =>
    call<Name>({ method, data, app_id: appOf(mobile), token: tokens[mobile] })

  const requestSource = (source: string, param: object = {}, mobile?: string) => {
    // The request has a single component, `c`. `loadSource` reads its answer under the same key,
    // so the two must change together.
    const components = { c: { servermethod: source, ...param } }
    return send('getPageData', { tenant_app_id: company.id, components }, mobile)
  }
  const loadSource = <Name extends SourceName>(
    source: Name,
    param: Partial<ShopSources[Name]['param']> = {},
    mobile?: string,
  ) => requestSource(source, param, mobile).result.components.c.data as SourceData<Name>

  return { world, company, signIn, call, send, requestSource, loadSource }
}
