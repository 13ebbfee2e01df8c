/*
 * Checks the cart, the goods of quick entry and the record cache against a mocked server, so no
 * test needs a connection. Most tests of the record cache queue a response, call the cache, and
 * then look at the returned record, the cached one or the number of requests. The clock is faked
 * before each test, which lets a test make a record old or run out a waiting time at once.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { getBasicList, searchBasic } from '@/server'
import { BasicCache } from './basicCache'
import { BillCache } from './billCache'
import { createCaches, forgetRecord } from './caches'
import { Cart, type CartChange } from './cart'

// Vitest moves this call above the imports, so the caches already get the mocks when they import
// the server module.
vi.mock('@/server', () => ({ getBasicList: vi.fn(), searchBasic: vi.fn(), setCart: vi.fn() }))

/**
 * `prop` is spread last, so a test can override the quantity and both prices. Otherwise the price
 * is 10, which gives the expected sums: 1.23 pieces cost 12.3.
 */
const change = (id: number, quantity: number, prop: object = {}): CartChange => ({
  ware: { id },
  prop: { quantity, price: 10, retailprice: 12, ...prop },
})

// Only `searchBasic` is reset here. The calls of `getBasicList` are counted in the refresh test,
// so a test that uses it earlier could change that count.
beforeEach(() => {
  vi.useFakeTimers()
  vi.mocked(searchBasic).mockReset()
  lxapp.showError = vi.fn(async () => {})
})

// Each row ends with the expected quantity and sum. A line whose quantity drops to 0 must also
// disappear from `propCount`. In the row with price steps, five pieces cost 9 each, so the sum is
// 45 and not the 50 that the flat price would give.
test.each([
  [
    '`add` changes a quantity by one, whatever the given quantity',
    (cart: Cart) => cart.add([change(1, 5)]),
    [1, 10],
  ],
  [
    '`set` rounds a quantity to two decimals',
    (cart: Cart) => cart.set([change(1, 1.234)]),
    [1.23, 12.3],
  ],
  ['a quantity does not become negative', (cart: Cart) => cart.add([change(1, -1)]), [0, 0]],
  [
    'a line keeps its quantity and gets the new unit',
    (cart: Cart) => {
      // The second change brings its own price of 10, which then applies to the whole line: 3 × 10
      // = 30, not 2 × 100 + 10.
      cart.set([change(1, 2, { unitno: 1, unitrate: 12, price: 100 })])
      cart.add([change(1, 1)])
    },
    [3, 30],
  ],
  [
    'a price with steps depends on the quantity',
    (cart: Cart) => cart.set([change(1, 5, { pricetype: 4, pricedetail: '10,5,9,20,8' })]),
    [5, 45],
  ],
])('cart: %s', (_, act, [quantity, sumto]) => {
  const cart = new Cart()
  act(cart)
  expect(cart.quantity).toBe(quantity)
  // Sums are floating-point numbers, so they are compared with a tolerance.
  expect(cart.sumto).toBeCloseTo(sumto)
  expect(cart.propCount()).toBe(quantity ? 1 : 0)
})

test('lines can be selected, and selected lines removed', () => {
  const cart = new Cart()
  cart.set([
    change(1, 1, { prop_value_id: '3' }),
    change(1, 2, { prop_value_id: '4' }),
    change(2, 4),
  ])
  // Deselects everything first, so that `doDelSelected` removes only what the test selects
  // afterwards, and the second ware stays with its quantity of 4.
  cart.select(null, false)
  cart.select({ ware: { id: '1' }, prop: { prop_value_id: '3' } }, true)
  expect(cart.data[0].selected).toBe(0)
  // Without a `prop`, the whole ware is selected. Its own flag was still 0 when only one of its
  // two lines had been asked for.
  cart.select({ ware: { id: 1 } }, true)
  expect(cart.data[0].selected).toBe(1)
  cart.doDelSelected()
  expect(cart.data.map(({ ware, quantity }) => [ware.id, quantity])).toEqual([[2, 4]])
})

test('quick entry adds to a line or replaces its quantity, and removes empty lines', () => {
  const cache = new BillCache(15004)
  const heard = vi.fn()
  cache.addOnChange('c1', heard)
  cache.addDetail([change(1, 2, { prop_value_id: '3' }), change(1, 1, { prop_value_id: '4' })])
  // Without the second argument, quantities are added up: 2 + 1 + 3 = 6 pieces at 10 make 60. With
  // `true`, the given quantity replaces the old one, and 0 removes the line.
  cache.addDetail([change(1, 3, { prop_value_id: '3' })])
  expect(cache.detail[0]).toMatchObject({ quantity: 6, sumto: 60 })
  cache.addDetail([change(1, 0, { prop_value_id: '3' })], true)
  expect(cache.propCount()).toBe(1)
  cache.delDetail(1)
  expect(cache.detail).toEqual([])
  // Listeners run once for each call that changes the goods, not for each line: the first
  // `addDetail` passes two lines but counts once.
  expect(heard).toHaveBeenCalledTimes(4)
})

test('the goods of quick entry are stored for each user and bill type', () => {
  // A new instance shares no memory with the previous one, so whatever it contains after `load`
  // must come from storage.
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

test('a record is loaded once, and a short version again when the full one is needed', async () => {
  const cache = new BasicCache({ id: 308 })
  vi.mocked(searchBasic).mockResolvedValue({ basic: { id: 7, name: '矿泉水', unit: [1] } })
  cache.setData(7, { id: 7, name: '矿泉水', simplemode: 1 })
  expect(await cache.getData(7)).not.toHaveProperty('unit')
  expect(searchBasic).not.toHaveBeenCalled()
  // The short version does not satisfy a request for the full record, so this call asks the
  // server. The id is a string here and a number in the next call, yet both must reach the same
  // entry, or there would be a second request.
  expect(await cache.getData('7', true)).toMatchObject({ unit: [1] })
  await cache.getData(7, true)
  expect(searchBasic).toHaveBeenCalledTimes(1)
})

test('changing a returned record does not change the cached one', async () => {
  const cache = new BasicCache({ id: 308 })
  vi.mocked(searchBasic).mockResolvedValue({
    basic: { id: 7, name: '可乐', unit: [{ unitno: 1 }] },
  })
  // The test changes an array inside the record. A shallow copy would still share that array with
  // the cache, so nested values must be copied too.
  const ware = await cache.getData(7, true)
  ;(ware.unit as unknown[]).unshift({ unitno: 0 })
  expect(await cache.getData(7, true)).toMatchObject({ unit: [{ unitno: 1 }] })
})

test('an old record is reloaded, or used if there is no response', async () => {
  vi.useFakeTimers()
  const cache = new BasicCache({ id: 308 })
  const priced = (price: number) => ({ basic: { id: 7, name: '可乐', price } })
  vi.mocked(searchBasic).mockResolvedValue(priced(3))
  await cache.getData(7, true)
  vi.mocked(searchBasic).mockResolvedValue(priced(4))
  // The record has just been loaded, so `renew` keeps the price of 3 although the server would now
  // answer 4.
  await cache.renew([7])
  expect(cache.value(7)).toMatchObject({ price: 3 })

  cache.markOutdated([7])
  await cache.renew([7])
  expect(cache.value(7)).toMatchObject({ price: 4 })

  vi.advanceTimersByTime(5 * 60_000 + 1)
  vi.mocked(searchBasic).mockReturnValue(new Promise(() => {}))
  // Not awaited yet: the server never answers, so `renew` can only end by a timeout, and that
  // needs the faked clock to move on first.
  const renewed = cache.renew([7])
  await vi.advanceTimersByTimeAsync(3000)
  await renewed
  expect(await cache.getData(7, true)).toMatchObject({ price: 4 })
  vi.useRealTimers()
})

test('a record is reloaded after the clock of the phone was set back', async () => {
  const cache = new BasicCache({ id: 308 })
  vi.mocked(searchBasic).mockResolvedValueOnce({ basic: { id: 7, name: '可乐', price: 3 } })
  await cache.getData(7)
  // The record now seems to have been loaded a day in the future. Its age is negative, so a check
  // for a maximum age alone would keep it until the clock catches up.
  vi.setSystemTime(Date.now() - 86_400_000)
  vi.mocked(searchBasic).mockResolvedValueOnce({ basic: { id: 7, name: '可乐', price: 4 } })
  await cache.renew([7])
  expect(cache.value(7)).toMatchObject({ price: 4 })
})

test.each<[string, (cache: BasicCache) => void]>([
  ['somebody else signs in', (cache) => cache.clear()],
  ['the record is saved', (cache) => cache.delete(7)],
  ['the record is marked as outdated', (cache) => cache.markOutdated([7])],
])('a request that is running when %s is neither awaited nor cached', async (_, change) => {
  const cache = new BasicCache({ id: 308 })
  let answer = (_: object) => {}
  const late = new Promise<object>((resolve) => (answer = resolve))
  vi.mocked(searchBasic).mockReturnValueOnce(late)
  const asked = cache.getData(7)
  change(cache)
  vi.mocked(searchBasic).mockResolvedValueOnce({ basic: { id: 7, name: '新名' } })
  // This must send a new request. If it joined the one that is still running, it would wait
  // forever, because `answer` is called only afterwards.
  expect(await cache.getData(7)).toMatchObject({ name: '新名' })
  // The old response arrives last. Its own caller still gets it, but it must not overwrite the
  // newer record in the cache.
  answer({ basic: { id: 7, name: '旧名' } })
  expect(await asked).toMatchObject({ name: '旧名' })
  expect(cache.value(7)).toMatchObject({ name: '新名' })
})

test('an unknown id is requested again each time', async () => {
  const cache = new BasicCache({ id: 308 })
  vi.mocked(searchBasic).mockResolvedValue({})
  expect(await cache.getData(9)).toEqual({})
  await cache.getData(9)
  expect(searchBasic).toHaveBeenCalledTimes(2)
})

test('a refresh loads all pages of changed records, and nothing if the flag is unchanged', async () => {
  const cache = new BasicCache({ id: 1002 })
  const page = (id: number, updateflag: number) => ({
    detail: [{ id, name: `${id}`, updateflag }],
    foot: { totalpage: 2 },
  })
  vi.mocked(getBasicList).mockResolvedValueOnce(page(1, 5)).mockResolvedValueOnce(page(2, 3))
  await cache.refresh()
  // The highest flag of all pages is kept, 5 from the first page, not the 3 of the page loaded
  // last.
  expect(cache.param.updateflag).toBe(5)
  expect(vi.mocked(getBasicList).mock.calls.map(([, , param]) => param?.pageid)).toEqual([0, 1])
  await cache.refresh(5)
  expect(getBasicList).toHaveBeenCalledTimes(2)
})

test('a search finds partners by name or pinyin, and can be limited to one kind', () => {
  const cache = new BasicCache({ id: 1004 })
  const partner = (id: number, name: string, pinyin: string, clienttype: number, isstop = 0) =>
    cache.setData(id, { id, name, pinyin, clienttype, isstop })
  partner(1, '福来便利店', 'FLBLD', 1)
  partner(2, '福建茶厂', 'fjcc', 2)
  partner(3, '福州超市', 'fzcs', 1, 1)
  // The third partner has a matching name too, but is left out because of `isstop`.
  expect(cache.search('福').map(({ id }) => id)).toEqual([1, 2])
  expect(cache.search('fl', { basictype: 1002 }).map(({ id }) => id)).toEqual([1])
  expect(cache.search('', {})).toEqual([])
})

test('an edited customer is reloaded into the cache of partners', async () => {
  createCaches()
  const named = async () => (await lxapp.cache[1004]?.getData(7))?.name
  vi.mocked(searchBasic).mockResolvedValueOnce({ basic: { id: 7, name: '旧名' } })
  expect([await named(), await named()]).toEqual(['旧名', '旧名'])
  // The record is forgotten under 1002 but was read from the cache 1004, so `forgetRecord` has to
  // find the cache that partners share.
  forgetRecord(1002, 7)
  vi.mocked(searchBasic).mockResolvedValueOnce({ basic: { id: 7, name: '新名' } })
  expect(await named()).toBe('新名')
})
