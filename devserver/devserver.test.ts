// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import type { Basic, BasicListParam, ListData, ListParam } from '@/server/contract'
import { handle } from './handle'
import { stockByWare, stockTotals, turnoverSince } from './ledger'
import { companyOf, type World } from './world'
import { createWorld } from './worlds'

/**
 * Built anew before each test, so what one test saves, renames or deletes is gone in the next.
 */
let world: World
/**
 * The sign-in that `send` puts into each request by default. Tests assign it again to go on as
 * another member of staff.
 */
let token: string

/**
 * Calls `handle` directly, without HTTP, and parses the body it returns. `more` is spread last, so
 * it can add fields beside `data` or replace the token; `token: null` acts as a request without a
 * sign-in.
 */
const send = (method: string, data: unknown = {}, more: object = {}) =>
  JSON.parse(handle(world, { method, token, data, ...more }).body)

/**
 * Name, password and app travel beside `data`, not inside it, which is why `data` is left to its
 * default. `more` wins over the values here.
 */
const login = (name: string, more: object = {}) =>
  send('login', undefined, { name, password: '123456', app_id: 23, tenant_app_id: 0, ...more })

/**
 * Returns one component's data. A refused request has no `result`, so this throws then; a test
 * that expects a refusal must call `send` itself and read `msg`.
 */
const list = (
  param: Partial<BasicListParam & ListParam>,
): ListData<{ id: number; name: string }> => {
  // `c1` is a free name: the answer comes back under the same key.
  const components = { c1: { servermethod: 'basicList', ...param } }
  return send('getPageData', { pageid: 0, components }).result.components.c1.data
}

beforeEach(() => {
  world = createWorld()
  // Needs the new world, because a token is known only to the world that issued it.
  token = login('13900139000').result.token
})

test.each([
  ['a wrong password', { name: '13900139000', password: 'x' }, -1],
  ['a staff member of several companies', { name: '13800138000' }, -101005],
  ['an app that the company does not use', { name: '13900139000', app_id: 22 }, -101004],
  ['a company that the person does not work for', { name: '13900139000@8' }, -1],
])('signing in with %s is refused', (_, param, code) => {
  // `param` is spread over the defaults of `login`, so a row lists just the fields in which it
  // differs from a good sign-in.
  expect(login(param.name, param).error_code).toBe(code)
})

test('the company number in the name wins over the company of an earlier sign-in', () => {
  expect(login('13800138000@8', { tenant_app_id: 57 }).result.tenant_app_id).toBe(58)
})

test('an unknown token counts as an expired sign-in, a missing one as no sign-in', () => {
  // `checkUser` also answers people who have not signed in, and then leaves out the operator. An
  // unknown token is still an error, and `getParams` refuses both.
  expect(send('checkUser', {}, { token: null }).result.tenant_operator).toBeUndefined()
  expect(send('checkUser', {}, { token: 'x' }).error_code).toBe(-901001)
  expect(send('getParams', [], { token: null }).error_code).toBe(-901001)
  // Every object inherits a `constructor`, so a plain lookup would find a function here. The name
  // must count as unknown because no method table has it as its own.
  expect(send('constructor').msg).toContain('没有此功能')
})

test('goods are listed in pages and can be searched', () => {
  const first = list({ basictype: 308, pageid: 0, pagesize: 30 })
  // One page large enough for all goods, to compare the small page with.
  const all = list({ basictype: 308, pagesize: 1000 }).list.detail
  expect(all.length).toBeGreaterThan(250)
  expect(first.list.detail).toEqual(all.slice(0, 30))
  // A started page counts as a whole one: 251 goods at 30 a page make 9 pages.
  expect(first.list.foot.totalpage).toBe(Math.ceil(all.length / 30))
  // The initials of the pinyin for 矿泉水, kuang quan shui.
  const found = list({ basictype: 308, searchstr: 'kqs' }).list.detail
  expect(found.length).toBeGreaterThan(0)
  expect(found.every(({ name }) => name.includes('矿泉水'))).toBe(true)
})

test('a new partner is listed only among partners of its kind', () => {
  const { basicid } = send('saveBasic', { basictype: 1003, name: '新到供应商' }).result
  const found = (basictype: number) => list({ basictype, searchstr: '新到' }).list.detail
  expect(found(1003)).toMatchObject([{ id: basicid }])
  // 1004 lists partners of every kind, so the supplier appears there as well, but not under 1002.
  expect([found(1002), found(1004)].map((rows) => rows.length)).toEqual([0, 1])
})

test('partners can be filtered by their kind, and 0 means all kinds', () => {
  const ids = (param: object) => list({ pagesize: 999, ...param }).list.detail.map(({ id }) => id)
  const [suppliers, carriers] = [ids({ basictype: 1003 }), ids({ basictype: 2010 })]
  const paid = ids({ basictype: 1004, clienttype: [2, 3] })
  // `sort()` compares the ids as text. That does no harm, since both sides are sorted the same way
  // and only their members matter.
  expect(paid.sort()).toEqual([...suppliers, ...carriers].sort())
  // Not sorted, so the order of the two lists must agree too.
  expect(ids({ basictype: 1004, clienttype: 0 })).toEqual(ids({ basictype: 1004 }))
})

test('staff see only what their rights allow, and no records of other companies', () => {
  // The token belongs to company 57. A ware of company 58 must look as if it did not exist, even
  // to staff who may delete goods.
  const [foreign] = companyOf(world, 58).records[308]
  expect(send('deleteBasic', { basictype: 308, basicid: foreign.id }).msg).toBe('记录不存在！')
  token = login('13700137000').result.token
  expect(list({ basictype: 308 }).list.detail.length).toBeGreaterThan(0)
  const components = { c1: { servermethod: 'basicList', basictype: 1003 } }
  expect(send('getPageData', { components }).msg).toContain('没有使用此功能的权限')
  // With `select`, the same list serves for picking a partner, which is allowed without the right
  // to browse suppliers.
  expect(list({ basictype: 1003, select: true }).list.detail.length).toBeGreaterThan(0)
})

test('the figures on the home page match the stock and the bills', () => {
  const company = companyOf(world, 57)
  const { salecenter, stockcenter, salereport } = send('getParams', [
    'salecenter',
    'stockcenter',
    'salereport',
  ]).result
  const held = [...stockByWare(company).values()]
  expect(Math.min(...held)).toBeGreaterThanOrEqual(0)
  // Added up here from the single wares, so that the check does not rest on `stockTotals` alone.
  expect(stockcenter.quantity).toBe(held.reduce((a, b) => a + b, 0))
  expect(stockcenter).toEqual(stockTotals(company))
  // The report runs from the oldest day to today, so its last entry must agree with today's sales.
  expect(salereport.at(-1)).toMatchObject(salecenter)
  const week = turnoverSince(company, 'sale', salereport[0].date)
  const sum = salereport.reduce((all: number, day: { sumto: number }) => all + day.sumto, 0)
  // Adding decimal amounts in a different order can leave tiny differences, hence no exact
  // comparison.
  expect(sum).toBeCloseTo(week.sumto)
  const ware = list({ basictype: 308, pagesize: 1 }).list.detail[0] as {
    id: number
    stockquantity?: number
  }
  expect(ware.stockquantity).toBe(stockByWare(company).get(ware.id))
})

test('a new ware is found by its pinyin initials, and is not listed under a tag it does not have', () => {
  const { basicid } = send('saveBasic', { basictype: 308, name: '桂花糕' }).result
  // The initials of gui hua gao. They must come from the name, as the request sends no pinyin.
  expect(list({ basictype: 308, searchstr: 'ghg', isstop: 0 }).list.detail).toMatchObject([
    { id: basicid },
  ])
  const [tag] = companyOf(world, 57).records[2013]
  const tagged = list({ basictype: 308, tag_id: tag.id }).list.detail
  // Without this check, a tag that finds nothing at all would let the next one pass.
  expect(tagged.length).toBeGreaterThan(0)
  expect(tagged.map(({ id }) => id)).not.toContain(basicid)
})

test('a barcode finds a ware, one of its units or one of its SKUs', () => {
  const wares = companyOf(world, 57).records[308] as unknown as {
    id: number
    barcode: string
    unit: { barcode: string }[]
    sku: { barcode: string; prop_value_id: string }[]
  }[]
  const search = (searchstr: string) =>
    send('searchBasic', { basictype: 308, searchtype: 2, searchstr }).result
  // Needs both an additional unit and an SKU, so that one ware can show all three kinds of match.
  const ware = wares.find(({ unit, sku }) => unit.length && sku.length)!
  // `toEqual` allows no further keys: the ware's own barcode gives neither `unitno` nor
  // `prop_value_id`.
  expect(search(ware.barcode)).toEqual({ basic: expect.objectContaining({ id: ware.id }) })
  expect(search(ware.unit[0].barcode)).toMatchObject({ basic: { id: ware.id }, unitno: 1 })
  const [{ barcode, prop_value_id }] = ware.sku
  expect(search(barcode)).toMatchObject({ basic: { id: ware.id }, prop_value_id })
  const codes = wares.flatMap(({ barcode, unit, sku }) => [{ barcode }, ...unit, ...sku])
  // Codes must be unique across wares, units and SKUs alike, or a scan could find the wrong one.
  expect(new Set(codes.map(({ barcode }) => barcode)).size).toBe(codes.length)
})

test('a test can order faulty responses for a number of calls', () => {
  world.faultOrders = [{ method: 'getParams', times: 1, status: 502, body: '<html>', delay: 5 }]
  expect(handle(world, { method: 'getParams', token, data: [] })).toEqual({
    status: 502,
    body: '<html>',
    delay: 5,
  })
  // `times` was 1, so the order is used up and the same call gets a normal answer.
  expect(send('getParams', []).error_code).toBe(0)
  // With `job`, the call returns a key at once, and each poll then takes one step from the list.
  world.faultOrders = [{ method: 'getParams', times: 1, job: [-102004, 1] }]
  const { key } = send('getParams', []).result
  // A poll without the right sign-in must not use up a step: the three polls below still see the
  // first one.
  expect(send('checkAsyncAction', { key }, { token: null }).msg).toBe('任务不存在！')
  const states = [1, 2, 3].map(() => send('checkAsyncAction', { key }))
  // The two ordered steps come first, then state 2, which means finished. An error step has no
  // `state`.
  expect(states.map(({ error_code, state }) => [error_code, state])).toEqual([
    [-102004, undefined],
    [0, 1],
    [0, 2],
  ])
  // The result is the whole answer of the original call, with its own `error_code` and `msg`.
  expect(states[2].result).toEqual({ error_code: 0, msg: '', result: {} })
})

test('a class is moved with everything below it, and cannot be moved below itself', () => {
  const classes = companyOf(world, 57).records[1001]
  const named = (name: string) => classes.find((entry) => entry.name === name)!
  const [drinks, oils] = [named('饮料'), named('粮油调味')]
  // Returns the message, which is empty if the move succeeded.
  const move = (moved: { id: number; name: string }, parent_id: number) =>
    send('saveBasic', { basictype: 1001, basicid: moved.id, name: moved.name, parent_id }).msg
  // Counts the goods in a class and in all classes below it.
  const under = (parentid: number) =>
    list({ basictype: 308, parentid, pagesize: 1000 }).list.detail.length

  const [before, moved] = [under(drinks.id), under(oils.id)]
  expect(move(oils, drinks.id)).toBe('')
  expect(under(drinks.id)).toBe(before + moved)
  // `oils` is now below `drinks`, so this move would close a circle and cut both off from the
  // tree.
  expect(move(drinks, oils.id)).toBe('父类不能是本身')
  expect(under(drinks.id)).toBe(before + moved)
})

test('the edit form shows the current names of the records that a record refers to', () => {
  const [area] = companyOf(world, 57).records[301]
  const { basicid } = send('saveBasic', { basictype: 1003, name: 'P', area_id: area.id }).result
  // Renamed after the partner was saved: the form must look the name up by `area_id` and not show
  // one stored with the partner.
  send('saveBasic', { basictype: 301, basicid: area.id, name: '新城区' })
  const components = { c1: { servermethod: 'basicEdit', basictype: 1003, basicid } }
  const { basic } = send('getPageData', { components }).result.components.c1.data
  expect(basic).toMatchObject({ name: 'P', area_id: area.id, area_name: '新城区' })
  // The partner still refers to the area, so it has to stay.
  expect(send('deleteBasic', { basictype: 301, basicid: area.id }).msg).toContain('不能删除')
})

test('deleted records are neither offered as classes nor listed in statistics', () => {
  const { basicid } = send('saveBasic', { basictype: 1001, subtype: 308, name: '新分类' }).result
  const { basicid: partner } = send('saveBasic', { basictype: 1003, name: '新供应商' }).result
  const shown = () => {
    const components = {
      goods: { servermethod: 'basicList', basictype: 308, class: true },
      figures: { servermethod: 'buyList', basictype: 1003, showall: 1, pagesize: 1000 },
    }
    const { goods, figures } = send('getPageData', { components }).result.components
    const ids = [...goods.data.class, ...figures.data.list.detail].map(({ id }: Basic) => id)
    // Filters the two new ids instead of the answer, so the result does not depend on the order of
    // the lists.
    return [basicid, partner].filter((id) => ids.includes(id))
  }
  expect(shown()).toEqual([basicid, partner])
  send('deleteBasic', { basictype: 1001, basicid })
  send('deleteBasic', { basictype: 1003, basicid: partner })
  expect(shown()).toEqual([])
})

test('adding a value to a property needs the right to edit goods', () => {
  const property = companyOf(world, 57).records[2007].find(({ name }) => name === '颜色')!
  const value = { basictype: 2008, prop_id: property.id, name: '紫', orderno: 1000 }
  const { basicid } = send('saveBasic', value).result
  const found = send('searchBasic', { basictype: 2008, searchtype: 1, searchstr: '紫' }).result
  expect(found.basic).toMatchObject({ id: basicid, prop_id: property.id })

  // This clerk may list goods but not edit them, and a property's values count as part of the
  // goods.
  token = login('13700137000').result.token
  expect(send('saveBasic', { ...value, name: '灰' }).msg).toBe('您没有使用此功能的权限！')
})

test('a saved price list replaces the old one: existing rows keep their ids, new rows get one', () => {
  const ware = companyOf(world, 57).records[308].find(({ unit }) => (unit as Basic[]).length === 1)!
  const row = { prop_value_id: '', unitno: 0, basic_id: 0, pricetype: 2, price: 9.5 }
  // The first row has an id and must keep it; the second has none and must be given one.
  const price = [
    { ...row, id: 7 },
    { ...row, unitno: 1, price: 99 },
  ]
  const unit = [{ unitno: 1, unitname: '箱', unitrate: 12 }]
  send('saveBasic', { basictype: 308, basicid: ware.id, name: ware.name, unit, price })

  const components = { c1: { servermethod: 'basicEdit', basictype: 308, basicid: ware.id } }
  const { basic, plug } = send('getPageData', { components }).result.components.c1.data
  expect(basic.price).toEqual([price[0], { ...price[1], id: expect.any(Number) }])
  // The list has no row for a purchase price, so `buyprice` falls to 0 instead of keeping its old
  // value.
  expect(basic).toMatchObject({ retailprice: 9.5, retailpriceid: 7, buyprice: 0 })
  // Each unit takes its price from the row with its `unitno`: 99 for unit 1, while the ware itself
  // shows 9.5 from unit 0.
  expect(basic.unit[0]).toMatchObject({ retailprice: 99, retailpriceid: basic.price[1].id })
  // An empty object matches any entry, but the array must have exactly three.
  expect(plug).toMatchObject({ pricetype: 4, client_kind: [{ name: '普通客户' }, {}, {}] })
})
