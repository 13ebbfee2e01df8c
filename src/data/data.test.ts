import { beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { getBasicList, searchBasic } from '@/server'
import { BasicCache } from './basicCache'
import { BillCache } from './billCache'
import { createCaches, forgetRecord } from './caches'
import { Cart, type CartChange } from './cart'

vi.mock('@/server', () => ({ getBasicList: vi.fn(), searchBasic: vi.fn(), setCart: vi.fn() }))

const change = (id: number, quantity: number, prop: object = {}): CartChange => ({
  ware: { id },
  prop: { quantity, price: 10, retailprice: 12, ...prop },
})

beforeEach(() => {
  vi.useFakeTimers()
  vi.mocked(searchBasic).mockReset()
  lxapp.showError = vi.fn(async () => {})
})

test.each([
  ['a step is one unit, whatever the amount', (cart: Cart) => cart.add([change(1, 5)]), [1, 10]],
  ['a quantity is set to two decimals', (cart: Cart) => cart.set([change(1, 1.234)]), [1.23, 12.3]],
  ['stepping down from nothing changes nothing', (cart: Cart) => cart.add([change(1, -1)]), [0, 0]],
  [
    'a line keeps its number and takes the new unit',
    (cart: Cart) => {
      cart.set([change(1, 2, { unitno: 1, unitrate: 12, price: 100 })])
      cart.add([change(1, 1)])
    },
    [3, 30],
  ],
  [
    'steps in the price follow the quantity',
    (cart: Cart) => cart.set([change(1, 5, { pricetype: 4, pricedetail: '10,5,9,20,8' })]),
    [5, 45],
  ],
])('cart: %s', (_, act, [quantity, sumto]) => {
  const cart = new Cart()
  act(cart)
  expect(cart.quantity).toBe(quantity)
  expect(cart.sumto).toBeCloseTo(sumto)
  expect(cart.propCount()).toBe(quantity ? 1 : 0)
})

test('chosen lines are marked, and go with the order', () => {
  const cart = new Cart()
  cart.set([
    change(1, 1, { prop_value_id: '3' }),
    change(1, 2, { prop_value_id: '4' }),
    change(2, 4),
  ])
  cart.select(null, false)
  cart.select({ ware: { id: '1' }, prop: { prop_value_id: '3' } }, true)
  expect(cart.data[0].selected).toBe(0)
  cart.select({ ware: { id: 1 } }, true)
  expect(cart.data[0].selected).toBe(1)
  cart.doDelSelected()
  expect(cart.data.map(({ ware, quantity }) => [ware.id, quantity])).toEqual([[2, 4]])
})

test('quick entry adds to a line, or sets it; cleared SKUs leave', () => {
  const cache = new BillCache(15004)
  const heard = vi.fn()
  cache.addOnChange('c1', heard)
  cache.addDetail([change(1, 2, { prop_value_id: '3' }), change(1, 1, { prop_value_id: '4' })])
  cache.addDetail([change(1, 3, { prop_value_id: '3' })])
  expect(cache.detail[0]).toMatchObject({ quantity: 6, sumto: 60 })
  cache.addDetail([change(1, 0, { prop_value_id: '3' })], true)
  expect(cache.propCount()).toBe(1)
  cache.delDetail(1)
  expect(cache.detail).toEqual([])
  expect(heard).toHaveBeenCalledTimes(4)
})

test('goods picked in quick entry are there again for the operator who picked them', () => {
  const reopen = (owner: string, billtype = 15004) => {
    const cache = new BillCache(billtype, owner)
    cache.load()
    return cache
  }
  reopen('57_1').addDetail([change(1, 2)])
  expect(reopen('57_1').detail).toMatchObject([{ ware: { id: 1 }, quantity: 2, sumto: 20 }])
  expect(reopen('57_1', 15001).detail).toEqual([])
  expect(reopen('57_2').detail).toEqual([])
  reopen('57_1').clear()
  expect(reopen('57_1').detail).toEqual([])
})

test('a record is fetched once; a short one again when all of it is needed', async () => {
  const cache = new BasicCache({ id: 308 })
  vi.mocked(searchBasic).mockResolvedValue({ basic: { id: 7, name: '矿泉水', unit: [1] } })
  cache.setData(7, { id: 7, name: '矿泉水', simplemode: 1 })
  expect(await cache.getData(7)).not.toHaveProperty('unit')
  expect(searchBasic).not.toHaveBeenCalled()
  expect(await cache.getData('7', true)).toMatchObject({ unit: [1] })
  await cache.getData(7, true)
  expect(searchBasic).toHaveBeenCalledTimes(1)
})

test('what a caller does to a record stays with the caller', async () => {
  const cache = new BasicCache({ id: 308 })
  vi.mocked(searchBasic).mockResolvedValue({
    basic: { id: 7, name: '可乐', unit: [{ unitno: 1 }] },
  })
  const ware = await cache.getData(7, true)
  ;(ware.unit as unknown[]).unshift({ unitno: 0 })
  expect(await cache.getData(7, true)).toMatchObject({ unit: [{ unitno: 1 }] })
})

test('a record held for long is read anew, and serves where no answer comes', async () => {
  vi.useFakeTimers()
  const cache = new BasicCache({ id: 308 })
  const priced = (price: number) => ({ basic: { id: 7, name: '可乐', price } })
  vi.mocked(searchBasic).mockResolvedValue(priced(3))
  await cache.getData(7, true)
  vi.mocked(searchBasic).mockResolvedValue(priced(4))
  await cache.renew([7])
  expect(cache.value(7)).toMatchObject({ price: 3 })

  cache.markOutdated([7])
  await cache.renew([7])
  expect(cache.value(7)).toMatchObject({ price: 4 })

  vi.advanceTimersByTime(5 * 60_000 + 1)
  vi.mocked(searchBasic).mockReturnValue(new Promise(() => {}))
  const renewed = cache.renew([7])
  await vi.advanceTimersByTimeAsync(3000)
  await renewed
  expect(await cache.getData(7, true)).toMatchObject({ price: 4 })
  vi.useRealTimers()
})

test.each<[string, (cache: BasicCache) => void]>([
  ['somebody else has signed in', (cache) => cache.clear()],
  ['the record was saved', (cache) => cache.delete(7)],
  ['it has changed', (cache) => cache.markOutdated([7])],
])('an answer that was on its way when %s is not kept, nor waited for', async (_, change) => {
  const cache = new BasicCache({ id: 308 })
  let answer = (_: object) => {}
  const late = new Promise<object>((resolve) => (answer = resolve))
  vi.mocked(searchBasic).mockReturnValueOnce(late)
  const asked = cache.getData(7)
  change(cache)
  vi.mocked(searchBasic).mockResolvedValueOnce({ basic: { id: 7, name: '新名' } })
  expect(await cache.getData(7)).toMatchObject({ name: '新名' })
  answer({ basic: { id: 7, name: '旧名' } })
  expect(await asked).toMatchObject({ name: '旧名' })
  expect(cache.value(7)).toMatchObject({ name: '新名' })
})

test('an unknown id is asked for again', async () => {
  const cache = new BasicCache({ id: 308 })
  vi.mocked(searchBasic).mockResolvedValue({})
  expect(await cache.getData(9)).toEqual({})
  await cache.getData(9)
  expect(searchBasic).toHaveBeenCalledTimes(2)
})

test('a refresh reads page by page from the flag it has', async () => {
  const cache = new BasicCache({ id: 1002 })
  const page = (id: number, updateflag: number) => ({
    detail: [{ id, name: `${id}`, updateflag }],
    foot: { totalpage: 2 },
  })
  vi.mocked(getBasicList).mockResolvedValueOnce(page(1, 5)).mockResolvedValueOnce(page(2, 3))
  await cache.refresh()
  expect(cache.param.updateflag).toBe(5)
  expect(vi.mocked(getBasicList).mock.calls.map(([, , param]) => param?.pageid)).toEqual([0, 1])
  await cache.refresh(5)
  expect(getBasicList).toHaveBeenCalledTimes(2)
})

test('a search finds partners of one kind by name, code or pinyin', () => {
  const cache = new BasicCache({ id: 1004 })
  const partner = (id: number, name: string, pinyin: string, clienttype: number, isstop = 0) =>
    cache.setData(id, { id, name, pinyin, clienttype, isstop })
  partner(1, '福来便利店', 'FLBLD', 1)
  partner(2, '福建茶厂', 'fjcc', 2)
  partner(3, '福州超市', 'fzcs', 1, 1)
  expect(cache.search('福').map(({ id }) => id)).toEqual([1, 2])
  expect(cache.search('fl', { basictype: 1002 }).map(({ id }) => id)).toEqual([1])
  expect(cache.search('', {})).toEqual([])
})

test('a customer who was edited is read anew among the partners', async () => {
  createCaches()
  const named = async () => (await lxapp.cache[1004]?.getData(7))?.name
  vi.mocked(searchBasic).mockResolvedValueOnce({ basic: { id: 7, name: '旧名' } })
  expect([await named(), await named()]).toEqual(['旧名', '旧名'])
  forgetRecord(1002, 7)
  vi.mocked(searchBasic).mockResolvedValueOnce({ basic: { id: 7, name: '新名' } })
  expect(await named()).toBe('新名')
})
