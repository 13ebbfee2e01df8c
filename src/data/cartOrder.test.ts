/*
 * Plays orders against a small server in memory and checks that each purchase is made once,
 * whatever happens to its response. `setCart` fills `stored`, `make` turns `stored` into an entry
 * of `orders` and empties it, and `askSource` lets the client look those orders up. A test queues
 * the fate of the coming attempts with `goesOut`, opens a page with `open`, and reads the outcome
 * of each `tap` as a short text. The tests share the one `cartKeeping` object, so the setup has to
 * bring it back to a known cart each time.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { setCookie } from '@/core/comDriver'
import { Event } from '@/core/event'
import { NoAnswer } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import type { ClientLinker } from '@/core/session'
import { askSource, checkUser, plqClientSaveOrder, setCart } from '@/server'
import type { ClientOrder, OrderSettle, StoredCart } from '@/server/contract'
import type { CartItem } from './cart'
import { CartKeeping, cartKeeping } from './cartKeeping'
import { CartOrder } from './cartOrder'

vi.mock('@/server', () => ({
  askSource: vi.fn(),
  checkUser: vi.fn(),
  plqClientSaveOrder: vi.fn(),
  setCart: vi.fn(),
}))

/** The server's date, in seconds. */
const today = Date.now() / 1000
/** The server's copy of the cart, and the orders it has made. */
let stored: CartItem[]
let orders: { id: number; memo: string }[]
const address = { id: 1, linkman: '林晓梅' }

function make({ memo }: ClientOrder) {
  // A second attempt for the same cart fails here, because the first one has emptied `stored`.
  if (!stored.length) throw new Error('请选择要订购的商品！')
  // An order lists one entry per line, so a ware with two lines appears twice, each time with its
  // ware attached.
  const detail = stored.flatMap(({ ware, props }) => props.map((line) => ({ ...line, ware })))
  const id = orders.length + 1
  orders.push({ id, memo, receivelinkman: address.linkman, billsumto: 10, detail } as never)
  stored = []
  return id
}

const ways = {
  answered: make,
  // The order exists, but the client gets the same error as in `never there`. Only a lookup can
  // tell the two apart.
  lost(order: ClientOrder) {
    make(order)
    throw new NoAnswer('没有答复')
  },
  'never there': () => {
    throw new NoAnswer('没有答复')
  },
  // A plain `Error` is a definite answer from the server, unlike `NoAnswer`, which leaves the
  // result open.
  refused: () => {
    throw new Error('拒绝')
  },
  /** An earlier attempt arrives first, or the browser has sent this one twice. */
  overtaken(order: ClientOrder) {
    // The first call makes the order and the second throws for the empty cart. The client thus
    // sees a refusal although its order exists.
    make(order)
    return make(order)
  },
}
const goesOut = (...next: (keyof typeof ways)[]) => {
  // Each entry serves one attempt, in the given order.
  for (const way of next)
    vi.mocked(plqClientSaveOrder).mockImplementationOnce(async (order) => ways[way](order))
}

const put = (id: number, quantity = 1) =>
  cartKeeping.cart.add([{ ware: { id, name: `商品${id}` }, prop: { quantity, price: 10 } }])
const left = () => cartKeeping.cart.data.map(({ ware, quantity }) => [ware.id, quantity])

/**
 * With 0 seconds, only pending promises and timers that are already due run.
 */
const pass = (seconds = 0) => vi.advanceTimersByTimeAsync(seconds * 1000)

function signIn(operator: number) {
  setCookie('token', `t${operator}`)
  lxapp.operator = { id: operator }
  cartKeeping.openUserCart(57, operator)
}

function signOut() {
  setCookie('token', null)
  lxapp.operator = undefined
  cartKeeping.closeUserCart()
}

/** Opens an order page. `tap` sends the order and returns its outcome. */
async function open() {
  // Must come first: it fills `stored` and sets the `uploadedSelectionKey` that the page is built
  // with.
  await cartKeeping.uploadCart()
  const page = new CartOrder(cartKeeping.uploadedSelectionKey)
  // A copy, so that the page keeps the goods it has loaded whatever happens to the server's cart
  // later.
  const goods = structuredClone(stored) as unknown as OrderSettle['data']
  const tap = async (memo = '') => {
    const order = { memo, deliverymode: 0, sumto: 10 } as ClientOrder
    const end = page.send(order, goods, address)
    // Gives `1` for order 1, `1 late` if an earlier version of the order was the one made,
    // `unknown: …` if nobody knows the result, and `not done: …` for other errors.
    return end.then(
      ({ id, isEarlierVersion }) => `${id}${isEarlierVersion ? ' late' : ''}`,
      (error: Error) => `${error instanceof NoAnswer ? 'unknown' : 'not done'}: ${error.message}`,
    )
  }
  return { page, tap }
}

beforeEach(async () => {
  vi.useFakeTimers()
  localStorage.clear()
  stored = []
  orders = []
  vi.mocked(plqClientSaveOrder).mockReset()
  // Copies the data, so that later changes in the client reach the server's cart only through an
  // upload.
  vi.mocked(setCart).mockImplementation(async (_, { data }) => {
    stored = structuredClone(data) as CartItem[]
  })
  // Looks up one order by its id, or lists them with the newest first. The list is empty unless
  // the requested end lies after the server's date.
  vi.mocked(askSource).mockImplementation((async (
    source: string,
    { billid, enddate }: { billid: number; enddate: number },
  ) =>
    source === 'bill'
      ? orders.find(({ id }) => id === billid)
      : { list: { detail: enddate > today ? [...orders].reverse() : [] } }) as never)
  Object.assign(lxapp, {
    event: new Event(),
    tenant_app_id: 57,
    showTip: vi.fn(),
    showError: vi.fn(),
  })
  // The shared object may still hold the previous test's user. The company must already be set,
  // since closing that user's cart opens the signed-out cart of this company.
  signOut()
  cartKeeping.openLastCart()
  signIn(5)
  put(1)
})

const LOST = 'unknown: 没有答复'

// Each case gives the fate of the attempts, the outcome of each tap, and how many stored attempts
// still lack an order id at the end. After `never there`, an attempt can stay open even though a
// later one succeeded.
test.each<[(keyof typeof ways)[], taps: string[], stillLost: number]>([
  [['answered'], ['1'], 0],
  [['lost'], [LOST, '1'], 0],
  [['overtaken'], ['1'], 0],
  [['never there', 'answered'], [LOST, '1'], 1],
  [['refused', 'answered'], ['not done: 拒绝', '1'], 0],
  [['never there', 'overtaken'], [LOST, '1'], 0],
  [['never there', 'refused', 'answered'], [LOST, 'not done: 拒绝', '1'], 1],
])(
  'an order whose attempts are %o is made once, and its goods are removed from the cart',
  async (sent, taps, lost) => {
    goesOut(...sent)
    const { tap } = await open()
    for (const end of taps) {
      // Before each tap the goods are still in the cart, because no order is known to exist yet.
      expect(left()).toEqual([[1, 1]])
      expect(await tap()).toBe(end)
      await pass(1)
    }
    expect(orders).toHaveLength(1)
    // A tap that finds an earlier order sends nothing: with `lost`, two taps make one request.
    expect(plqClientSaveOrder).toHaveBeenCalledTimes(sent.length)
    expect(left()).toEqual([])
    expect(cartKeeping.orders.storedOrders.filter(({ id }) => !id)).toHaveLength(lost)
  },
)

test('a first order works with a server that leaves out empty fields', async () => {
  vi.mocked(askSource).mockResolvedValue({ list: {} } as never)
  vi.mocked(setCart).mockImplementation(async (_, { data }) => {
    // Zero, false, null and empty text become undefined, and `JSON.stringify` leaves such fields
    // out.
    const filled = (_: string, value: unknown) => value || undefined
    stored = JSON.parse(JSON.stringify(data, filled)) as CartItem[]
  })
  goesOut('answered')
  const { tap } = await open()
  expect(await tap()).toBe('1')
  expect(left()).toEqual([])
})

test('an unconfirmed order is found even if the clock of the phone is days behind', async () => {
  // `today` keeps the real date, so a search that ended at the phone's own date would get an empty
  // list.
  vi.setSystemTime(Date.now() - 5 * 86_400_000)
  goesOut('lost')
  const { tap } = await open()
  await tap()
  expect(await tap()).toBe('1')
})

/** The same goods are ordered on another phone before this page opens. */
async function orderElsewhere() {
  await cartKeeping.uploadCart()
  const copy = stored
  make({ memo: '' } as ClientOrder)
  // `make` has emptied the server's cart. The cart still counts as uploaded and is not sent again,
  // so without this line the page would open without goods.
  stored = copy
  return open()
}

/** The same goods are ordered from another page after this one has opened. */
async function orderTwice() {
  goesOut('answered')
  const early = await open()
  await (await open()).tap()
  // The cart again holds one piece of ware 1, so its `selectionKey` equals the one the early page
  // has loaded.
  put(1)
  return early
}

test.each([orderElsewhere, orderTwice])(
  'an older order is not taken for the unconfirmed one: %o',
  async (prepare) => {
    const { tap } = await prepare()
    goesOut('never there', 'answered')
    await pass(1)
    expect(await tap()).toBe(LOST)
    await pass(1)
    // Order 1 has the same goods but is older than this page's attempts. Taking it for the lost
    // one would give `1`.
    expect(await tap()).toBe('2')
  },
)

test('leaving the page while another tab uses the cart cancels the order', async () => {
  const { page, tap } = await open()
  let end = () => {}
  // Holds the cart's lock, so that the order has to wait until `end` is called.
  void cartKeeping.withCartLock(() => new Promise<void>((resolve) => (end = resolve)))
  const told = tap()
  await pass()
  page.leavePage()
  end()
  expect(await told).toBe('not done: 页面已关闭！')
  expect(plqClientSaveOrder).not.toHaveBeenCalled()
})

test("goods that are added again stay, even if the server's cart was empty", async () => {
  goesOut('lost')
  const { tap } = await open()
  await tap()
  // The lost order is still unconfirmed, so the empty server cart counts as outdated and is not
  // adopted.
  cartKeeping.openUserCart(57, 5, { data: [] as unknown[] } as StoredCart)
  put(1)
  await pass(5)
  // Ware 1 stood at 2 after the second `put`. The confirmed order takes away the 1 that was
  // ordered.
  expect(left()).toEqual([[1, 1]])
})

test('no order is sent while the lookup of the previous attempt fails', async () => {
  goesOut('lost')
  const { tap } = await open()
  await tap()
  vi.mocked(askSource).mockRejectedValueOnce(new Error('系统维护中！'))
  // The lookup failed with a plain error, but the order's fate is still open, so the outcome is
  // unknown and not a refusal.
  expect(await tap()).toBe('unknown: 系统维护中！')
  // The order that was made has an empty memo, not the one of this tap, so it is reported as an
  // earlier version.
  expect(await tap('急')).toBe('1 late')
  expect(orders).toHaveLength(1)
})

test.each<[string, (page: CartOrder) => unknown]>([
  ['its page is left', (page) => page.leavePage()],
  ['the client is restarted', () => (cartKeeping.openLastCart(), signIn(5))],
  ['more goods are added', () => put(3)],
  [
    'the customer is signed in again',
    async () => {
      signOut()
      signIn(6)
      // Sent orders are stored per company and user, so user 6 must not hear of the order of user
      // 5.
      await pass(20)
      expect(lxapp.showTip).not.toHaveBeenCalled()
      signOut()
      signIn(5)
    },
  ],
])(
  'an unconfirmed order is found when %s, and goods that were added since stay',
  async (_, act) => {
    goesOut('lost')
    const { page, tap } = await open()
    await tap()
    put(1)
    put(2)
    // The first lookup fails as well, so the background upload must try again by itself. The five
    // seconds below leave room for its delay of two.
    vi.mocked(askSource).mockRejectedValueOnce(new NoAnswer('没有答复'))
    await act(page)
    await pass(5)
    // Ware 1 goes from 2 to 1. The slice leaves out ware 3, which only one of the cases adds.
    expect(left().slice(0, 2)).toEqual([
      [1, 1],
      [2, 1],
    ])
    expect(stored).toEqual(cartKeeping.cart.rawItems())
    expect(vi.mocked(lxapp.showTip).mock.calls).toEqual([['上次提交已成功！']])
    // The page may still be open, with the same goods in the cart.
    expect(await tap()).toBe('1')
    expect(orders).toHaveLength(1)
  },
)

test('an order that ends after a sign-out is reported to its customer after the next sign-in, and to nobody else', async () => {
  let answer = () => {}
  vi.mocked(plqClientSaveOrder).mockImplementationOnce(async (order) => {
    const id = make(order)
    // The order is already made, but its answer is held back until the test calls `answer`.
    await new Promise<void>((resolve) => (answer = resolve))
    return id
  })
  const { tap } = await open()
  const end = tap()
  await pass()
  signOut()
  signIn(6)
  // User 6 has the same ware in the cart, so removing the ordered goods from the wrong cart would
  // show.
  put(1)
  answer()
  // The empty message means that the page ends silently, as another user's cart is open now.
  expect(await end).toBe('not done: ')
  await pass(5)
  expect(left()).toEqual([[1, 1]])
  signOut()
  signIn(5)
  await pass(5)
  expect(left()).toEqual([])
  expect(vi.mocked(lxapp.showTip).mock.calls).toEqual([['上次提交已成功！']])
})

test('an unconfirmed order is found even if its address was corrected on another phone', async () => {
  goesOut('lost')
  const { tap } = await open()
  await tap()
  const linkman = '林晓美'
  const linker = [{ ...address, linkman }] as ClientLinker[]
  // The order now carries a name that the page never sent. `checkUser` returns the same address id
  // with the new name.
  Object.assign(orders[0], { receivelinkman: linkman })
  vi.mocked(checkUser).mockResolvedValue({ tenant_operator: { linker } })
  expect(await tap()).toBe('1')
})

test('an order that arrives minutes later is found, even after a restart of the client', async () => {
  goesOut('never there')
  const { tap } = await open()
  await tap('急')
  cartKeeping.openLastCart()
  signIn(5)
  await pass(300)
  expect(left()).toEqual([[1, 1]])
  make({ memo: '急' } as ClientOrder)
  // Open orders are settled before the check whether anything needs an upload, so this finds the
  // late order even if the cart has not changed.
  await cartKeeping.uploadCart()
  expect(left()).toEqual([])
  expect(stored).toEqual([])
})

test('an order is not sent if another tab has changed the cart', async () => {
  goesOut('answered')
  const { tap } = await open()
  // A second keeper on the same stored cart acts as the other tab.
  const other = new CartKeeping()
  other.openLastCart()
  // Quantity 0 takes the ware `out` from the cart, while `id` comes in with one piece.
  const exchange = async (out: number, id: number) => {
    const line = (quantity: number) => ({ quantity, price: 10 })
    other.cart.set([
      { ware: { id: out }, prop: line(0) },
      { ware: { id, name: `商品${id}` }, prop: line(1) },
    ])
  }
  await exchange(1, 2)
  await other.uploadCart()
  expect(await tap()).toBe('not done: 购物车已变更，请重新确认！')
  // The server still has the changed cart.
  await exchange(2, 1)
  expect(await tap()).toBe('1')
  // The selection matches the page again, but the server's copy held ware 2. Ware 1 in the order
  // proves that the cart was uploaded first.
  expect(orders).toMatchObject([{ detail: [{ ware: { id: 1 } }] }])
})
