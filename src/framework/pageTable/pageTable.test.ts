/*
 * Checks the page descriptions through the two lookup functions of `index.ts`, so the conversion
 * of numeric parameters is tested along with the rows. The helpers rely on the order of the
 * components: the header comes first, the page's own component last. The goods list depends on the
 * global `lxapp.app_id`, which therefore has to be reset after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { APP_ZRN_C_M } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { getExtraPageDescription, getPageDescription } from '.'

const headerOf = (name: string, param = {}) => getPageDescription(name, param)!.components[0].param
const captionOf = (name: string, param = {}) => headerOf(name, param).title.param.caption
/**
 * Returns everything the component gets, so an exact comparison must also list `type` and, if set,
 * `serverMethod`.
 */
const keysOf = (name: string, param = {}) =>
  getPageDescription(name, param)!.components.at(-1)!.param

// '15004' is given as text on purpose of the conversion, and `basicid` 0 has to count as a new
// record.
test.each([
  ['simpleSelect', {}, '选择'],
  ['simpleSelect', { caption: '性别' }, '性别选择'],
  ['basicList', { basictype: 308, select: true }, '商品选择'],
  ['basicList', { basictype: 309, accounttype: [101] }, '银行管理'],
  ['basicEdit', { basictype: 308, basicid: 0 }, '商品新增'],
  ['basicEdit', { basictype: 308, basicid: 5 }, '商品编辑'],
  ['billList', { billtype: '15004', billstate: 1002 }, '销售单列表'],
  ['billList', { billstate: 2 }, '草稿单据'],
  ['billList', {}, ''],
  ['billSale', { billtype: 15004 }, '销售单'],
])('the page %s, opened with %o, has the title "%s"', (name, param, caption) => {
  expect(captionOf(name, param)).toBe(caption)
})

test('a list of bills shows posted ones, drafts or both, and orders have another list', () => {
  const states = (param: object) => keysOf('billList', param).billstates
  // `toEqual` compares the order too, so this list must match the order of `postedStates`.
  expect(states({ billstate: 1002 })).toEqual([3, 4, 5, 6, 7, 1001, 1002, 1003])
  expect(states({ billstate: 2 })).toEqual([2])
  expect(states({})).toHaveLength(9)
  // The order list gets no `billstates`, and its type arrives as a number although it was given as
  // text.
  expect(keysOf('billList', { billtype: '10001', client_id: 3 })).toEqual({
    type: 'lx-order-list',
    billtype: 10001,
    client_id: 3,
  })
})

test("the component gets the opener's parameters; missing ones are left out or have a default", () => {
  const cart = {}
  // `toBe` demands the same object, not a copy: the component works on the cart of its opener.
  expect(keysOf('wareView', { cart }).cart).toBe(cart)
  // `wareid` is absent from the result because the row does not list it, and `cart` because it was
  // not given. The other parameters get their defaults.
  expect(keysOf('wareView', { wareid: 3 })).toEqual({
    type: 'lx-ware-view',
    serverMethod: 'wareselect',
    mode: '',
    billtype: 0,
    orientation: 0,
    stock_id: 0,
    client_id: 0,
  })
})

test('a header only has the buttons that its page needs', () => {
  expect(headerOf('basicList', { basictype: 308 }).right2).toMatchObject({ action: 'param' })
  expect(headerOf('basicList', { basictype: 306 })).toMatchObject({ right: { action: 'add' } })
  expect(headerOf('basicList', { basictype: 306 })).not.toHaveProperty('right2')
  const accounts = (...accounttype: number[]) =>
    headerOf('basicList', { basictype: 309, accounttype }).right
  // Only the first account type decides about the add button, so the order of 100 and 101 matters.
  expect([accounts(100, 101), accounts(101)]).toEqual([undefined, { icon: 'add', action: 'add' }])
  expect(headerOf('simpleSelect')).not.toHaveProperty('right')
  expect(headerOf('search', { mode: 'select' }).right).toMatchObject({ action: 'confirm' })
  expect(headerOf('search').right).toMatchObject({ action: 'cart' })
})

test('there is no page for an unknown name', () => {
  expect(getPageDescription('billselect')).toBeUndefined()
  // Every object inherits `constructor`. Without `Object.hasOwn` in the lookup, this name would
  // find a function and call it as a row.
  expect(getPageDescription('constructor')).toBeUndefined()
})

// `void` discards the assigned value, so that the hook returns nothing.
afterEach(() => void (lxapp.app_id = 0))

test('customers have another list of goods than staff', () => {
  expect(keysOf('search')).toMatchObject({ type: 'lx-table-ware-class' })
  lxapp.app_id = APP_ZRN_C_M
  // The app is checked each time a description is made, so changing `app_id` between two calls is
  // enough.
  expect(keysOf('search')).toMatchObject({ type: 'lx-ware-list' })
})

test.each([
  [1, '会员卡', 'lx-card-view', 'card_id'],
  ['3', '代金券', 'lx-cash-coupon-view', 'cash_coupon_id'],
])('a card or coupon of kind %s has a page of its own', (consumer_type, caption, type, key) => {
  // The kind is given once as a number and once as text; both must find their entry.
  const [header, face] = getExtraPageDescription('cardView', {
    consumer_type,
    consumer_id: 7,
  })!.components
  expect(header.param.title.param.caption).toBe(caption)
  expect(face.param).toEqual({ type, [key]: 7 })
})
