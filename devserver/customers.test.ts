// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import { handle } from './handle'
import type { World } from './world'
import { createWorld } from './worlds'

let world: World
beforeEach(() => (world = createWorld()))

const SHOP = 101
const cart = { data: [], quantity: 0, sumto: 0, retailsumto: 0, time: 1, version: '1.01' }

/**
 * Calls `handle` directly, without a network. If `token` is left out, the request is that of a
 * visitor who is not signed in.
 */
const send = (method: string, data: unknown, token?: string, app_id = SHOP) =>
  JSON.parse(handle(world, { method, data, token, app_id }).body)

const signIn = (name: string, app_id = SHOP) =>
  JSON.parse(handle(world, { method: 'login', name, password: '123456', app_id }).body)

test.each([
  ['a customer', '13500135000', 101, 0],
  ['a customer, in the card app', '13500135000', 102, 0],
  ['a customer of several companies', '13300133000', 101, -101005],
  ['a customer of several companies who chooses one', '13300133000@8', 101, 0],
  ['a customer in the app of the staff', '13500135000', 23, -101004],
  ['a staff member in the app of the customers', '13900139000', 101, -101004],
])('signing in as %s returns the right error code', (_, name, app_id, code) => {
  expect(signIn(name, app_id).error_code).toBe(code)
})

test('`checkUser` returns the company to everybody, and customers also get their own data', () => {
  const { token } = signIn('13500135000').result
  // The request names app 58, but the answer contains 57: for a signed-in customer the session
  // decides, not the id that was sent. The visitor below does get 58.
  const user = send('checkUser', { tenant_app_id: 58 }, token).result
  expect(user).toMatchObject({
    tenant_operator: { storename: '阳光小区便利店', linker: [{ ismain: 1 }, { ismain: 0 }] },
    tenant_app: { id: 57 },
  })
  const visitor = send('checkUser', { tenant_app_id: 58 }).result
  expect(visitor).toMatchObject({ tenant: { name: '河西日用品批发' }, tenant_app: { id: 58 } })
  expect(visitor.tenant_operator).toBeUndefined()
  expect(send('checkUser', {}).result).toEqual({})
})

test('a sign-in to a customer app does not count in a staff app, and the other way round', () => {
  const customer = signIn('13500135000').result.token
  const staff = signIn('13900139000', 23).result.token
  // In the wrong app a token counts as no sign-in: `checkUser` still succeeds with an empty
  // result, while `getSystem` is refused with an error code.
  expect(send('checkUser', {}, customer, 23).result).toEqual({})
  expect(send('getSystem', { name: 'x' }, customer, 23).error_code).toBe(-901001)
  expect(send('checkUser', { tenant_app_id: 57 }, staff).result.tenant_operator).toBeUndefined()
  expect(send('getSystem', { name: 'x' }, customer).msg).toContain('没有此功能')
})

test('only the owner of a cart can read and change it', () => {
  const one = signIn('13500135000').result.token
  const other = signIn('13400134000').result.token
  const store = (id: string, token?: string) => send('setCart', { id, cart }, token).error_code
  const read = (cart_key: string, token?: string) =>
    send('checkUser', { cart_key }, token).result.cartdata

  // `k1` is first stored by a signed-in customer and `k2` without a sign-in. That first call
  // settles the owner, so later even the signed-in customer may not touch `k2`.
  expect([store('k1', one), store('k2')]).toEqual([0, 0])
  expect([store('k1', other), store('k1'), store('k2', one)]).toEqual([-1, -1, -1])
  expect([read('k1', one), read('k2')]).toEqual([cart, cart])
  // Reading a cart of somebody else is not an error. `cartdata` is just missing from the answer.
  expect([read('k1', other), read('k1'), read('k2', one)]).toEqual([
    undefined,
    undefined,
    undefined,
  ])
  // A second sign-in must still find the cart, as it belongs to the customer and not to one
  // session.
  const again = signIn('13500135000').result.token
  expect(read('k1', again)).toEqual(cart)
})
