/*
 * Tests which data the client holds for the signed-in user, and when the server's cart may replace
 * the one on this device. The server module is mocked, so a test decides what `checkUser` and
 * `setCart` answer, while the data layer itself runs for real on the shared `lxapp` object. Most
 * tests let `work` sign a user in and fill the caches and the cart, then change the user, the
 * clock or the answer and look at what is left.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { getCookie } from '@/core/comDriver'
import { EVENT_NEW_DAY } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { checkUser, setCart } from '@/server'
import type { StoredCart } from '@/server/contract'
import { askUser, checkout, createData, enter, getBillCache, leave, signIn } from '.'

vi.mock('@/server', () => ({
  checkUser: vi.fn(),
  getBasicList: vi.fn(),
  searchBasic: vi.fn(),
  setCart: vi.fn(),
}))

const user = (id: number, company: number) => ({
  tenant_operator: { id, longname: `操作员${id}`, isadmin: 1 },
  tenant: { id: company, name: `公司${company}` },
  tenant_app: { id: company },
  system: { bill_must_select_person: 1 },
  promote: [{ id: 1, promoteweek: 127, rangemode: 0, promotemode: 1, promotevalue: 90 }],
  limit: [15004],
  bank: [1],
  m_main_config: '[20011,"31001"]',
})

/**
 * Two pieces of one ware. `lxapp.cart.quantity` is expected to be 1 after adding them, not 2.
 */
const goods = [{ ware: { id: 7 }, prop: { quantity: 2, price: 10 } }]

/** Signs in and fills everything that the client keeps for a user. */
async function work(id: number, company: number) {
  // Must come first, because `signIn` clears the user's data. `enter` then loads the bill cache of
  // the new user, so the goods can only be added after it.
  await signIn(`1390000000${id}`, 'secret', { token: `t${id}`, tenant_app_id: company })
  enter(user(id, company))
  lxapp.cache[308]!.setData(7, { id: 7, name: '矿泉水' })
  getBillCache(15004)!.addDetail(goods)
  lxapp.cart.add(goods)
}

const held = () => ({
  isLogin: lxapp.isLogin,
  operator: lxapp.operator?.id,
  company: lxapp.tenant?.name,
  app: lxapp.tenant_app?.id,
  rights: lxapp.limit?.length,
  settings: Object.keys(lxapp.system ?? {}).length,
  promotions: lxapp.promote?.length,
  banks: lxapp.bank?.length,
  records: lxapp.cache[308]!.datas.size,
  picked: getBillCache(15004)!.detail.length,
  cart: lxapp.cart.quantity,
})
/**
 * `toEqual` ignores keys whose value is undefined. So the keys of `held` that are absent here must
 * be undefined: an empty `limit`, for example, would give `rights: 0` and fail.
 */
const nothing = { isLogin: false, settings: 0, records: 0, picked: 0, cart: 0 }

beforeEach(() => {
  localStorage.clear()
  // `leave` does not reset the account name.
  lxapp.account = ''
  createData()
  leave()
})

test.each([
  ['a sign-out', () => leave()],
  ['another sign-in', () => signIn('b', 'p', { token: 't', tenant_app_id: 58 })],
])('%s clears all data of the previous user', async (_, end) => {
  await work(1, 57)
  expect(held()).toMatchObject({ isLogin: true, operator: 1, records: 1, picked: 1, cart: 1 })
  await end()
  expect(held()).toEqual(nothing)
})

test('each user finds only their own quick-entry goods', async () => {
  await work(1, 57)
  // Keeps the first user's cache, because `getBillCache` returns another one after the next
  // sign-in.
  const first = getBillCache(15004)!
  await signIn('b', 'p', { token: 't2', tenant_app_id: 57 })
  enter(user(2, 57))
  expect(getBillCache(15004)!.detail).toEqual([])
  getBillCache(15004)!.addDetail([...goods, { ware: { id: 8 }, prop: { quantity: 1 } }])
  // A bill of the first user is still being saved.
  first.clear()
  expect(getBillCache(15004)!.detail).toHaveLength(2)
  leave()
  // The second user still has two entries at this point, so an empty list shows that the first
  // user got their own cache back, as `clear` left it.
  enter(user(1, 57))
  expect(getBillCache(15004)!.detail).toEqual([])
})

test('the regular check updates promotions and rights', async () => {
  await work(1, 57)
  vi.mocked(checkUser).mockResolvedValue({ ...user(1, 57), promote: [], limit: [15004, 15001] })
  await lxapp.operatorService.check()
  expect(held()).toMatchObject({ promotions: 0, rights: 2, operator: 1, picked: 1, cart: 1 })
  // An answer without a user must not reach `applySettings`, which would replace the two rights
  // with an empty list.
  vi.mocked(checkUser).mockResolvedValue({})
  await lxapp.operatorService.check()
  expect(held()).toMatchObject({ rights: 2 })
})

test('the regular check notices a new administrator', async () => {
  await work(1, 57)
  // Changes only the copy in memory. The answer still says `isadmin: 1`, and the check must take
  // that over.
  lxapp.operator!.isadmin = 0
  vi.mocked(checkUser).mockResolvedValue({ ...user(1, 57), limit: [] })
  await lxapp.operatorService.check()
  expect(lxapp.operator).toMatchObject({ id: 1, isadmin: 1 })
})

test('a new day is announced once, after the first successful check in a visible client', async () => {
  // Only `Date` is faked, so promises and timers still run normally.
  vi.useFakeTimers({ now: new Date(2026, 2, 2, 20), toFake: ['Date'] })
  // `beforeEach` has created the data under the real clock, so it is created again under the fake
  // one.
  createData()
  await work(1, 57)
  const run = vi.fn()
  lxapp.event = { run } as never
  const hidden = vi.spyOn(document, 'hidden', 'get')
  const service = lxapp.operatorService
  vi.mocked(checkUser).mockResolvedValue(user(1, 57))
  await service.check()

  // Only about four hours later, but on the next calendar day.
  vi.setSystemTime(new Date(2026, 2, 3, 0, 1))
  hidden.mockReturnValue(true)
  await service.check()
  hidden.mockReturnValue(false)
  // Fails a single call. Later calls get the user from `mockResolvedValue` again.
  vi.mocked(checkUser).mockRejectedValueOnce(new Error('x'))
  await service.checkIfOverdue()
  expect(run).not.toHaveBeenCalled()
  // The first round announces the day, and the second must stay silent.
  for (let time = 0; time < 2; time++) await service.checkIfOverdue()
  expect(run.mock.calls).toEqual([[EVENT_NEW_DAY]])
  vi.useRealTimers()
})

test.each([
  ['a list', [20011], [20011]],
  ['JSON text', '[20011,"31001"]', [20011, 31001]],
  ['invalid text', '{', null],
  ['nothing', undefined, null],
])('the server sends the chosen tiles as %s', (_, m_main_config, tiles) => {
  enter({ ...user(1, 57), m_main_config })
  // The key starts with the company and the user, here 57 and 1.
  expect(getCookie('57_1main_actions')).toEqual(tiles)
})

test("the server's cart is used only if the cart has not changed since its upload", async () => {
  const cartdata = { data: [] as unknown[] } as StoredCart
  vi.mocked(checkUser).mockResolvedValue({ ...user(1, 57), cartdata })
  await work(1, 57)
  expect(await askUser()).toMatchObject({ cartdata: undefined })
  await checkout()
  // Not awaited yet: `askUser` notes the state of the cart before its request, so the goods added
  // next count as a newer change.
  const asked = askUser()
  lxapp.cart.add(goods)
  expect(await asked).toMatchObject({ cartdata: undefined })
  await checkout()
  expect(await askUser()).toMatchObject({ cartdata })
})

test('ordered goods do not return after a new sign-in', async () => {
  await work(1, 57)
  await checkout()
  const [key] = vi.mocked(setCart).mock.lastCall!
  // Returns the emptied cart only for the user's own key. `askUser` first asks with the key from
  // before the sign-in and must then ask again with this one.
  vi.mocked(checkUser).mockImplementation(async ({ cart_key }) => ({
    ...user(1, 57),
    cartdata: cart_key === key ? ({ data: [] as unknown[] } as StoredCart) : undefined,
  }))
  await signIn('a', 'p', { token: 't2', tenant_app_id: 57 })
  lxapp.cart.set([{ ware: { id: 8 }, prop: { quantity: 3, price: 10 } }])
  // Ware 8 was added while nobody was signed in and moves into the user's cart. Ware 7 must not
  // come back from the copy on this device.
  enter(await askUser())
  expect(lxapp.cart.data.map(({ ware, quantity }) => [ware.id, quantity])).toEqual([[8, 3]])
  await checkout()
  expect(vi.mocked(setCart).mock.lastCall).toMatchObject([key, { quantity: 3 }])
})

/** What the user does on the sign-in page. */
const signsIn = async () => {
  await signIn('a', 'p', { token: 't1', tenant_app_id: 57 })
  enter(user(1, 57))
}

// The columns after the title are what happens on the sign-in page, the error of `setCart`, the
// result of `checkout`, and whether the cart was sent.
test.each([
  ['continues after the sign-in', signsIn, undefined, true, true],
  ['stops if the user leaves the sign-in page', async () => {}, undefined, false, false],
  ['stops if the server refuses the cart', signsIn, new Error('x'), false, true],
])(
  'an order from a cart that was filled before the sign-in %s',
  async (_, page, failure, goesOn, sent) => {
    Object.assign(lxapp, { view: { main: { pages: ['main'] } }, showError: vi.fn() })
    lxapp.openPage = vi.fn(async () => void (await page()))
    // Also drops the calls of earlier tests, which would distort the count below.
    vi.mocked(setCart).mockReset()
    if (failure) vi.mocked(setCart).mockRejectedValue(failure)
    lxapp.cart.add(goods)
    expect(await checkout()).toBe(goesOn)
    expect(vi.mocked(setCart).mock.calls.length > 0).toBe(sent)
    // The goods must survive in every case, neither lost nor doubled by the sign-in.
    expect(lxapp.cart.quantity).toBe(1)
  },
)
