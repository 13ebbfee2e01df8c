/*
 * Runs the cart keeper against a mocked `setCart` and fake timers, and checks which goods it
 * shows, stores and uploads. `load` plays a page load: each call builds a new `CartKeeping` that
 * knows only what earlier ones stored on the device. `signIn` and `signOut` change the token and
 * the operator before they tell the keeper, in the order its ownership check relies on. The tests
 * then compare the cart's lines with the calls that reached `setCart`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { setCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { setCart } from '@/server'
import type { StoredCart } from '@/server/contract'
import type { CartProp } from './cart'
import { CartKeeping } from './cartKeeping'

vi.mock('@/server', () => ({ setCart: vi.fn() }))

const COMPANY = 57
/**
 * `quantity` comes last, so the argument wins over a quantity given in `prop`.
 */
const change = (id: number, quantity = 1, prop: Partial<CartProp> = {}) => ({
  ware: { id },
  prop: { price: 10, retailprice: 12, ...prop, quantity },
})
/** The lines of a cart, as pairs of ware id and quantity. */
const linesOf = (data: unknown) =>
  (data as StoredCart['data'] as { ware: { id: number }; quantity: number }[]).map(
    ({ ware, quantity }) => [ware.id, quantity],
  )
/**
 * Reduces each upload to its server key and its lines, for example `['k', [[1, 2]]]` for two
 * pieces of ware 1.
 */
const sent = () => vi.mocked(setCart).mock.calls.map(([key, { data }]) => [key, linesOf(data)])

/** The cart after a page load, as the device has stored it. */
function load() {
  const keeping = new CartKeeping()
  // Without a stored owner, this opens the signed-out cart of `lxapp.tenant_app_id`, here company
  // 57.
  keeping.openLastCart()
  return keeping
}

function signIn(keeping: CartKeeping, operator: number, stored?: StoredCart, company = COMPANY) {
  setCookie('token', `t${operator}`)
  // Must be set before `openUserCart`, which may start an upload at once. That upload ends with
  // `SilentStop` unless the operator matches the cart's owner.
  lxapp.operator = { id: operator }
  keeping.openUserCart(company, operator, stored)
}

function signOut(keeping: CartKeeping) {
  // While a token exists, the signed-out cart belongs to nobody who may upload it, so the token
  // has to go too.
  setCookie('token', null)
  lxapp.operator = undefined
  keeping.closeUserCart()
}

beforeEach(() => {
  vi.useFakeTimers()
  // The reset also drops one-time answers that an earlier test left unused. After it, uploads
  // succeed unless a test says otherwise.
  vi.mocked(setCart).mockReset().mockResolvedValue(undefined)
  localStorage.clear()
  setCookie('token', null)
  lxapp.operator = undefined
  lxapp.tenant_app_id = COMPANY
  lxapp.showError = vi.fn(async () => {})
})

test('the cart is uploaded once, two seconds after its last change', async () => {
  const { cart } = load()
  cart.add([change(1)])
  await vi.advanceTimersByTimeAsync(1500)
  cart.add([change(1)])
  // The second change restarted the delay at 1500 ms, so the upload is due at 3500 ms. This step
  // ends at 3499 ms.
  await vi.advanceTimersByTimeAsync(1999)
  expect(setCart).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(setCart).toHaveBeenCalledTimes(1)
  expect(vi.mocked(setCart).mock.calls[0][1]).toMatchObject({ quantity: 2, version: '1.01' })
})

test('an upload waits for the previous one, so that the server keeps the newer cart', async () => {
  let end = () => {}
  // The first upload hangs until the test calls `end`.
  vi.mocked(setCart).mockImplementationOnce(() => new Promise<void>((resolve) => (end = resolve)))
  const keeping = load()
  keeping.cart.add([change(1)])
  await vi.advanceTimersByTimeAsync(2000)
  keeping.cart.add([change(2)])
  const flushed = keeping.uploadCart()
  // Lets pending promises run without moving the clock. The second upload now had its chance to
  // start, so a single call proves that it waits for the lock.
  await vi.advanceTimersByTimeAsync(0)
  expect(setCart).toHaveBeenCalledTimes(1)
  end()
  expect(await flushed).toBe(true)
  expect(vi.mocked(setCart).mock.calls[1][1]).toMatchObject({ quantity: 2 })
  expect(keeping.isUploaded).toBe(true)
})

test('a failed upload is shown, and repeated after the next page load', async () => {
  vi.mocked(setCart).mockRejectedValueOnce(new Error('网络连接失败'))
  const keeping = load()
  signIn(keeping, 1)
  keeping.cart.add([change(1)])
  expect(await keeping.uploadCart()).toBe(false)
  expect(lxapp.showError).toHaveBeenCalledWith('网络连接失败')
  const later = load()
  expect(linesOf(later.cart.data)).toEqual([[1, 1]])
  // The stored cart has `held: false`, so signing in starts a background upload. The server key
  // was stored with the cart and is therefore the same as before the page load.
  signIn(later, 1)
  await vi.advanceTimersByTimeAsync(0)
  expect(later.isUploaded).toBe(true)
  expect(sent().at(-1)).toEqual([keeping.serverKey, [[1, 1]]])
})

test('each user has a cart of their own, which also gets the goods that were added signed out', async () => {
  const keeping = load()
  const { cart } = keeping
  cart.add([change(1), change(2)])
  const nobodys = keeping.serverKey
  signIn(keeping, 1)
  await vi.advanceTimersByTimeAsync(5000)
  cart.add([change(3)])
  // Ware 3 has not been uploaded yet: opening another cart clears the upload timer. It survives
  // only in the user's cart on the device.
  signOut(keeping)
  expect(cart.data).toEqual([])
  signIn(keeping, 2)
  // The first sign-in deleted the signed-out cart after merging it, so nothing is left for user 2.
  expect(cart.data).toEqual([])
  await vi.advanceTimersByTimeAsync(5000)
  // The server assigns a key to the first user who uploads a cart with it.
  expect(sent().map(([key]) => key)).not.toContain(nobodys)

  signOut(keeping)
  cart.add([change(2), change(4)])
  signIn(keeping, 1)
  // User 1 had wares 1, 2 and 3. Wares 2 and 4 join them, so ware 2 goes from 1 to 2.
  expect(linesOf(cart.data)).toEqual([
    [1, 1],
    [2, 2],
    [3, 1],
    [4, 1],
  ])
  await vi.advanceTimersByTimeAsync(0)
  expect(sent().at(-1)![1]).toHaveLength(4)
})

test('goods that were deselected before the sign-in stay deselected', () => {
  const keeping = load()
  const { cart } = keeping
  signIn(keeping, 1)
  cart.add([change(3)])
  signOut(keeping)
  cart.add([
    change(1),
    change(2, 1, { prop_value_id: 'red' }),
    change(2, 1, { prop_value_id: 'blue' }),
  ])
  cart.select({ ware: { id: 1 } }, false)
  // Only one of the two lines of ware 2 is deselected, which shows that the merge restores the
  // selection by line and not by ware.
  cart.select({ ware: { id: 2 }, prop: { prop_value_id: 'red' } }, false)
  signIn(keeping, 1)
  const isSelected = (id: number, sku?: string) => !!cart.findLine(id, sku)!.selected
  expect(isSelected(1)).toBe(false)
  expect(isSelected(2, 'red')).toBe(false)
  expect(isSelected(2, 'blue')).toBe(true)
  expect(isSelected(3)).toBe(true)
})

test('goods of one company are not taken into the cart of another', () => {
  const keeping = load()
  keeping.cart.add([change(1)])
  // Company 58 differs from the cart's company 57, so the goods are neither merged nor deleted
  // from the device.
  signIn(keeping, 1, undefined, 58)
  expect(keeping.cart.data).toEqual([])
  signOut(keeping)
  expect(linesOf(keeping.cart.data)).toEqual([[1, 1]])
})

test('a page load opens the cart of the current company', () => {
  const keeping = load()
  signIn(keeping, 1)
  keeping.cart.add([change(1)])
  signIn(keeping, 1, undefined, 58)
  expect(load().cart.data).toEqual([])
  // Signing in to 57 again makes it the stored owner, and the next page load follows that entry.
  signIn(keeping, 1)
  expect(linesOf(load().cart.data)).toEqual([[1, 1]])
})

test('nothing is uploaded between a sign-in and the user check', async () => {
  const keeping = load()
  keeping.cart.add([change(1)])
  // There is a token but no operator yet, so the upload that is due after two seconds stops at the
  // ownership check.
  setCookie('token', 'new')
  await vi.advanceTimersByTimeAsync(5000)
  expect(setCart).not.toHaveBeenCalled()
})

test('a new sign-in uploads the cart again, since the server makes orders of the cart of that sign-in', async () => {
  const keeping = load()
  signIn(keeping, 1)
  keeping.cart.add([change(1)])
  await keeping.uploadCart()
  const { serverKey } = keeping
  signOut(keeping)
  // The restored cart is marked as uploaded, but changing from the signed-out cart to the user's
  // clears that mark.
  signIn(keeping, 1)
  await vi.advanceTimersByTimeAsync(0)
  expect(sent()).toEqual([
    [serverKey, [[1, 1]]],
    [serverKey, [[1, 1]]],
  ])
})

const stored = (...data: unknown[]) => ({ data }) as StoredCart

test.each([
  ["goods that are missing in the server's cart are removed", stored(), []],
  ['a response without a cart changes nothing', undefined, [[1, 1]]],
  ['an invalid cart changes nothing', { data: 'x' } as unknown as StoredCart, [[1, 1]]],
])('%s', async (_, copy, lines) => {
  const keeping = load()
  signIn(keeping, 1)
  keeping.cart.add([change(1)])
  // The cart must count as uploaded here. Otherwise the server's copy would be taken for outdated,
  // and the first case would keep its goods.
  await keeping.uploadCart()
  signIn(keeping, 1, copy)
  expect(linesOf(keeping.cart.data)).toEqual(lines)
  expect(linesOf(load().cart.data)).toEqual(lines)
})

test.each([
  ['an invalid entry', [null]],
  ['a ware with an invalid line', [{ ware: { id: 1 }, props: [null] }]],
])('the client starts with an empty cart if it has stored %s', (_, data) => {
  vi.spyOn(console, 'log').mockReturnValue()
  const { storageKey } = load()
  // Writes the broken data directly under the key of the signed-out cart, `57_cart`.
  setCookie(storageKey, { key: 'k', data, held: true, change: 'c' })
  const { cart } = load()
  expect(cart.data).toEqual([])
  cart.add([change(2)])
  expect(linesOf(load().cart.data)).toEqual([[2, 1]])
})

test('a cart that an earlier version of the client has stored still has to be uploaded', () => {
  // `held` decides even for an empty cart. Only a cart that is not stored at all counts as
  // uploaded from the start.
  setCookie(load().storageKey, { key: 'k', data: [], held: false, change: 'c' })
  expect(load().isUploaded).toBe(false)
})

const pieces = (quantity: number) => change(1, quantity)
/**
 * A box holds 12 pieces, so two boxes and three pieces make 2 × 12 + 3 = 27 pieces.
 */
const boxes = (quantity: number) => change(1, quantity, { unitno: 1, unitrate: 12, price: 100 })

test.each([
  ['in the same unit', pieces(2), pieces(3), 5],
  ['pieces to boxes', boxes(2), pieces(3), 27],
  ['boxes to pieces', pieces(3), boxes(2), 27],
])('the same goods in both carts are added up: %s', (_, own, picked, quantity) => {
  const keeping = load()
  signIn(keeping, 1)
  keeping.cart.set([own])
  signOut(keeping)
  keeping.cart.set([picked])
  signIn(keeping, 1)
  // Mixed units end up in one line, counted in pieces and at the price of a piece.
  expect(keeping.cart.data[0].props).toMatchObject([{ quantity, unitno: 0, price: 10 }])
})
