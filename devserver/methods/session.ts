import { OTHER_APP_KIND, SEVERAL_APPS, SIGN_IN_EXPIRED } from '@/core/protocol'
import type {
  CheckUserParam,
  CheckUserResult,
  LoginParam,
  SignIn,
  StoredCart,
} from '@/server/contract'
import { Refusal } from '../refusal'
import { appRow, companyOf, membershipOf, operatorOf, type World } from '../world'
import type { CallerMethods, OpenMethod } from './caller'

/** `name@number` names one company and wins over `tenant_app_id`, which may be of an earlier sign-in. */
function login(world: World, param: LoginParam): SignIn {
  const [mobile, number] = param.name.split('@')
  const person = world.people.find((entry) => entry.mobile === mobile)
  if (!person || person.password !== param.password) throw new Refusal('账号或密码错误！')

  const all = person.memberships.map(({ app }) => companyOf(world, app))
  const companies = all.filter(({ app_id }) => app_id === param.app_id)
  if (!companies.length) throw new Refusal('该账号没有开通此应用', OTHER_APP_KIND)

  const company = number
    ? companies.find(({ app }) => app.app_no === number)
    : (companies.find(({ id }) => id === param.tenant_app_id) ??
      (companies.length === 1 ? companies[0] : undefined))
  if (!company && number) throw new Refusal('账号或密码错误！')
  if (!company) throw new Refusal(companies.map(appRow), SEVERAL_APPS)

  const token = crypto.randomUUID()
  world.tokens.set(token, { person, company })
  return { token, tenant_app_id: company.id }
}

function checkUser(world: World, data: CheckUserParam, token?: string | null): CheckUserResult {
  const cartdata = data.cart_key ? world.carts.get(data.cart_key) : undefined
  if (!token) return { cartdata }
  const session = world.tokens.get(token)
  if (!session) throw new Refusal('登录已过期，请重新登录！', SIGN_IN_EXPIRED)

  const { company } = session
  const { limit, settings } = membershipOf(session)
  return {
    tenant_operator: operatorOf(session, world),
    tenant: company.tenant,
    tenant_app: company.app,
    system: company.system,
    bank: [],
    promote: company.promotions,
    limit,
    m_main_config: settings.m_main_config,
    cartdata,
  }
}

function setCart(world: World, { id, cart }: { id: string; cart: StoredCart }) {
  world.carts.set(id, cart)
}

export const openSessionMethods: Record<string, OpenMethod> = {
  login: (world, _, body) => login(world, body as unknown as LoginParam),
  checkUser: (world, data, { token }) => checkUser(world, data as CheckUserParam, token),
  setCart: (world, data) => setCart(world, data as { id: string; cart: StoredCart }),
  getWXThirdCode(_, data) {
    const { code, wx_app_id } = data as { code: string; wx_app_id: string }
    if (!code.startsWith('code')) throw new Refusal('微信授权码无效！')
    return `${wx_app_id}-${code}`
  },
}

export const sessionMethods: CallerMethods = {
  wxThirdBand(caller, { mini, open_id }) {
    caller.person[mini ? 'mn_open_id' : 'wx_open_id'] = open_id
  },
}
