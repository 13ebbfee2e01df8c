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

/** A company with two of its customers and one of its staff signed in. */
export function testShop() {
  const world = createWorld()
  const [company] = world.companies
  const tokens: Record<string, string> = {}
  const appOf = (mobile: string) => (mobile === STAFF ? APP_KVS_ZRN_B_W : APP_ZRN_C_M)

  const answer = <Name extends MethodName | 'login'>(body: LoggedRequest['body']) =>
    JSON.parse(handle(world, body).body) as Reply<Name>
  const signIn = (name: string) => {
    const body = { method: 'login', name, password: '123456', app_id: appOf(name) }
    tokens[name] = answer<'login'>(body).result.token
  }
  for (const name of [REGULAR, NEWCOMER, STAFF]) signIn(name)

  /** Without `who` nobody is signed in. */
  const send = <Name extends MethodName>(method: Name, data: object, mobile = '') =>
    answer<Name>({ method, data, app_id: appOf(mobile), token: tokens[mobile] })

  const ask = (source: string, param: object = {}, mobile?: string) => {
    const components = { c: { servermethod: source, ...param } }
    return send('getPageData', { tenant_app_id: company.id, components }, mobile)
  }
  const read = <Name extends SourceName>(
    source: Name,
    param: Partial<ShopSources[Name]['param']> = {},
    mobile?: string,
  ) => ask(source, param, mobile).result.components.c.data as SourceData<Name>

  return { world, company, signIn, answer, send, ask, read }
}
