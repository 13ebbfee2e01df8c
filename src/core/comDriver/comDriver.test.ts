import { beforeEach, expect, test, vi } from 'vitest'
import * as driver from '.'

const { S2I, S2F, I2S, F2S, F2F, S2S } = driver

test.each([
  [S2I, '12.9', 12],
  [S2I, '-3.7', -3],
  [S2I, ' 42abc', 42],
  [S2I, 'abc', 0],
  [S2I, undefined, 0],
  [S2I, 0.0000001, 0],
  [S2F, '12.50元', 12.5],
  [S2F, '.5', 0.5],
  [S2F, '', 0],
  [I2S, '', '0'],
  [I2S, 2.5, '3'],
  [I2S, -2.5, '-3'],
  [S2S, 0, ''],
  [S2S, 12, '12'],
  [driver.toString, 0, 0],
  [driver.toString, undefined, ''],
  [driver.add0, 5, '05'],
  [driver.I2B, 15000, '1.5万'],
  [driver.formatFileSize, 1536, '1.50K'],
] as [(value: never) => unknown, unknown, unknown][])(
  '%o of %o is %o',
  (convert, value, result) => {
    expect(convert(value as never)).toBe(result)
  },
)

test.each([
  [1.005, '1.01'],
  [-1.005, '-1.01'],
  [8.345, '8.35'],
  [5.5, '5.50'],
  [12345678901.235, '12345678901.24'],
  [1e-7, '0.00'],
  [-0.001, '0.00'],
  ['abc', '0.00'],
])('%o is rounded as its decimal text: %s', (value, text) => {
  expect(F2S(value, 2)).toBe(text)
  expect(F2F(value, 2)).toBe(Number(text))
})

test('dates are converted in local time, and no date becomes 0', () => {
  const noon = new Date(2024, 2, 5, 12, 30, 15)
  const midnight = new Date(2024, 2, 5).getTime() / 1000
  expect(driver.dateToStamp(noon)).toBe(midnight)
  expect(driver.stringToStamp('2024-03-05')).toBe(midnight)
  expect(driver.dateTimeToStamp('2024-03-05')).toBe(midnight)
  expect(driver.formatDate(noon, 'yyyy-MM-dd hh:mm:ss')).toBe('2024-03-05 12:30:15')
  expect(driver.formatDate('2024-03-05')).toBe('2024-03-05')
  expect(driver.createEndStame(midnight) - midnight).toBe(86399)
  expect(['', '2024-3-5'].map(driver.stringToStamp)).toEqual([0, 0])
  expect(driver.dateToStamp(null)).toBe(0)
})

test('time 0 still means no date after a conversion, also where local time is ahead of UTC', () => {
  expect(new Date(0).getHours()).toBe(8)
  expect(driver.dateToStamp(driver.stampToDateTime(0))).toBe(0)
})

test.each([
  [12, ['1', '12'], false, true],
  [0, [''], false, false],
  ['15004', [15004], true, true],
  ['', [0], true, true],
])('inArray(%o, %o, %o) is %o', (value, list, whole, result) => {
  expect(driver.inArray(value, list, whole)).toBe(result)
})

test('query parameters that cannot be decoded stay as they are', () => {
  vi.stubGlobal('location', { search: '?x=%&page=a%20b&next=k=v&empty=&=' })
  expect(driver.urlParam()).toMatchObject({ x: '%', page: 'a b', next: 'k=v', empty: '' })
})

test.each([
  ['https:', 'http://s/api', 'https://s/api'],
  ['http:', 'https://s/api', 'https://s/api'],
  ['file:', 'http://s/api', 'http://s/api'],
  ['https:', '/api', '/api'],
])('a page loaded over %s reaches the server %s at %s', (protocol, address, reached) => {
  vi.stubGlobal('location', { protocol })
  expect(driver.formatUrlProtocl(address)).toBe(reached)
})

test('parameters are added at the end of a query, before the fragment', () => {
  expect(driver.addUrlParam('p.html#a', 'x=1')).toBe('p.html?x=1#a')
  expect(driver.addUrlParam('p.html?y=2', 'x=1')).toBe('p.html?y=2&x=1')
  expect(driver.parseParam({ a: 1, b: { c: 'x y' }, l: [5, 6] })).toBe(
    'a=1&b.c=x%20y&l[0]=5&l[1]=6',
  )
})

test('a name is converted to its pinyin initials', async () => {
  expect(await driver.getPinYin('矿泉水 550ml')).toMatch(/^kqs/)
})

beforeEach(() => {
  vi.unstubAllGlobals()
  localStorage.clear()
})

test('stored values are returned unchanged until they expire or are deleted', () => {
  vi.useFakeTimers()
  driver.setCookie('tiles', [1, 2])
  driver.setCookie('text', '[1]')
  driver.setCookie('short', 1, { seconds: 5 })
  expect(localStorage.getItem('kvsmtiles')).toBeTruthy()
  expect([driver.getCookie('tiles'), driver.getCookie('text')]).toEqual([[1, 2], '[1]'])
  vi.advanceTimersByTime(5000)
  expect(driver.getCookie('short')).toBeNull()
  driver.setCookie('tiles', null)
  expect(driver.getCookie('tiles')).toBeNull()
  expect(Object.keys(localStorage)).toEqual(['kvsmtext'])
  vi.useRealTimers()
})

test('a value that the device cannot store is kept in memory', () => {
  driver.setCookie('cart', [1])
  const device = localStorage
  const setItem = () => {
    throw new Error('full')
  }
  vi.stubGlobal('localStorage', { getItem: (key: string) => device.getItem(key), setItem })
  driver.setCookie('cart', [1, 2])
  expect(driver.getCookie('cart')).toEqual([1, 2])
  vi.unstubAllGlobals()
  driver.setCookie('cart', [3])
  expect(driver.getCookie('cart')).toEqual([3])
})

test('a county is searched in its own city, as other cities have counties of the same name', async () => {
  expect(await driver.getAreaID('江苏省', '徐州市', '鼓楼区')).toEqual([
    '320000',
    '320300',
    '320302',
  ])
  expect(await driver.getAreaID('江苏省', '无锡市', '鼓楼区')).toEqual(['320000', '320200'])
  expect(await driver.getAreaName(320000, '320300', 320106)).toEqual({
    province: '江苏省',
    city: '徐州市',
    county: '',
  })
  expect(await driver.getCountyArray([320302, '110101'])).toBe('鼓楼区,东城区')
})
