import { afterEach, expect, test } from 'vitest'
import { APP_ZRN_C_M } from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import { getExtraPage, getPageDescription } from '.'

const headerOf = (name: string, param = {}) => getPageDescription(name, param)!.components[0].param
const captionOf = (name: string, param = {}) => headerOf(name, param).title.param.caption
const keysOf = (name: string, param = {}) =>
  getPageDescription(name, param)!.components.at(-1)!.param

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
])('%s opened with %o is called "%s"', (name, param, caption) => {
  expect(captionOf(name, param)).toBe(caption)
})

test('bill lists show posted bills, drafts, or both; orders have a list of their own', () => {
  const states = (param: object) => keysOf('billList', param).billstates
  expect(states({ billstate: 1002 })).toEqual([3, 4, 5, 6, 7, 1001, 1002, 1003])
  expect(states({ billstate: 2 })).toEqual([2])
  expect(states({})).toHaveLength(9)
  expect(keysOf('billList', { billtype: '10001', client_id: 3 })).toEqual({
    type: 'lx-order-list',
    billtype: 10001,
    client_id: 3,
  })
})

test('what the opener gave reaches the component itself; what is missing stays out or has its default', () => {
  const cart = {}
  expect(keysOf('wareView', { cart }).cart).toBe(cart)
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

test('buttons come where they are of use', () => {
  expect(headerOf('basicList', { basictype: 308 }).right2).toMatchObject({ action: 'param' })
  expect(headerOf('basicList', { basictype: 306 })).toMatchObject({ right: { action: 'add' } })
  expect(headerOf('basicList', { basictype: 306 })).not.toHaveProperty('right2')
  const accounts = (...accounttype: number[]) =>
    headerOf('basicList', { basictype: 309, accounttype }).right
  expect([accounts(100, 101), accounts(101)]).toEqual([undefined, { icon: 'add', action: 'add' }])
  expect(headerOf('simpleSelect')).not.toHaveProperty('right')
  expect(headerOf('search', { mode: 'select' }).right).toMatchObject({ action: 'confirm' })
  expect(headerOf('search').right).toMatchObject({ action: 'cart' })
})

test('an unknown name has no page', () => {
  expect(getPageDescription('billselect')).toBeUndefined()
  expect(getPageDescription('constructor')).toBeUndefined()
})

afterEach(() => void (lxapp.app_id = 0))

test('customers search goods in a list of their own', () => {
  expect(keysOf('search')).toMatchObject({ type: 'lx-table-ware-class' })
  lxapp.app_id = APP_ZRN_C_M
  expect(keysOf('search')).toMatchObject({ type: 'lx-ware-list' })
})

test.each([
  [1, '会员卡', 'lx-card-view', 'card_id'],
  ['3', '代金券', 'lx-cash-coupon-view', 'cash_coupon_id'],
])('a holding of kind %s shows its face', (consumer_type, caption, type, key) => {
  const [header, face] = getExtraPage('cardView', { consumer_type, consumer_id: 7 })!.components
  expect(header.param.title.param.caption).toBe(caption)
  expect(face.param).toEqual({ type, [key]: 7 })
})
