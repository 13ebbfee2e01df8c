// @vitest-environment node
import { expect, test } from 'vitest'
import { NEWCOMER, REGULAR, testShop } from './testShop'

/**
 * The tests share this one company and some change it, so later tests see the new prices and
 * favourites.
 */
const { company, send, requestSource, loadSource } = testShop()

const wares = () => company.records[308]

test('customers do not get confidential fields of goods', () => {
  // This matches anywhere in a name, so fields such as `minorder` match too and have to be listed
  // in the expected result.
  const own = /buy|limit|order|sale\d|cost|provider|price1|price2/
  // Collects names at every depth, through arrays as well. The truth check keeps null out, as its
  // type is also 'object'.
  const names = (record: object) =>
    Object.entries(record).flatMap(([name, value]): string[] => [
      name,
      ...(value && typeof value === 'object' ? names(value as object) : []),
    ])
  const [row] = loadSource('warelist', { pagesize: 1 }, REGULAR).list.detail
  for (const told of [row, loadSource('wareselect', { basicid: row.id }, REGULAR)])
    expect(names(told).filter((name) => own.test(name))).toEqual([
      'minorder',
      'handorder',
      'orderlimit',
    ])
})

test('customers get their own prices, and visitors the retail price', () => {
  const special = wares().find(
    ({ price, isstop }) =>
      !isstop && (price as { pricetype: number }[]).some(({ pricetype }) => pricetype === 4),
  )!
  // Without `who`, the request is a visitor's.
  const priceFor = (who?: string) => {
    const [ware] = loadSource('warearray', { wareids: [special.id] }, who)
    return ware.price.find(({ unitno }) => unitno === 0)!
  }
  const { retailprice } = special
  expect(priceFor()).toMatchObject({ clientprice: retailprice, retailprice, pricetype: 2 })
  expect(priceFor(REGULAR)).toMatchObject({ retailprice, pricetype: 4 })
  // Price, quantity, price, quantity, price, as the seed writes step prices.
  expect(priceFor(REGULAR).pricedetail.split(',')).toHaveLength(5)
})

test('a SKU without its own quantity prices has those of its ware', () => {
  const ware = wares().find(({ usepropprice, isstop }) => usepropprice && !isstop)!
  const [own, other] = (ware.sku as { prop_value_id: string }[]).map((sku) => sku.prop_value_id)
  const steps = { unitno: 0, pricetype: 4, basic_id: 0 }
  // The empty key stands for the whole ware. Only the first SKU has a row of its own, so the
  // second must fall back to 30.
  ware.price = [
    { ...steps, prop_value_id: '', price: '30,10,28,0,0' },
    { ...steps, prop_value_id: own, price: '20,10,18,0,0' },
  ]
  const { price } = loadSource('wareselect', { basicid: ware.id }, REGULAR)
  const stepsOf = (key: string) =>
    price.find(({ prop_value_id, unitno }) => prop_value_id === key && !unitno)
  expect(stepsOf(own)).toMatchObject({ clientprice: 20, pricedetail: '20,10,18,0,0' })
  expect(stepsOf(other)).toMatchObject({ clientprice: 30, pricedetail: '30,10,28,0,0' })
})

test.each(['isstop', 'isactive'])('goods with %s are not for sale', (mark) => {
  const stopped = wares().find((ware) => ware[mark])!
  expect(loadSource('warelist', { searchstr: stopped.code }).list.detail).toEqual([])
  expect(loadSource('warearray', { wareids: [stopped.id, 1] })).toEqual([])
  // A request for a single stopped ware is refused with a message, whereas the lists above just
  // leave it out.
  expect(requestSource('wareselect', { basicid: stopped.id }).msg).toBe('商品已下架！')
})

test('the front page shows twenty goods with a tag', () => {
  const shown = loadSource('waretagged')
  expect(shown).toHaveLength(20)
  expect(shown.every(({ basic }) => basic.tag.length)).toBe(true)
})

test("a customer's favourites do not affect those of others, and can be removed", () => {
  const [ware] = wares()
  const followed = (who: string) =>
    loadSource('followlist', {}, who).list.detail.map((row) => row.ware_id)
  const others = followed(REGULAR)
  expect(new Set(others).size).toBe(others.length)
  expect(followed(NEWCOMER)).toEqual([])
  send('plqWareFollow', { ware_id: ware.id, follow: 1 }, NEWCOMER)
  // Sent twice to show that following again adds no second row.
  send('plqWareFollow', { ware_id: ware.id, follow: 1 }, NEWCOMER)
  expect(followed(NEWCOMER)).toEqual([ware.id])
  send('plqWareFollow', { ware_id: ware.id, follow: 0 }, NEWCOMER)
  // `others` was read at the start, so this also shows that the newcomer's changes left the
  // regular customer's list as it was.
  expect([followed(NEWCOMER), followed(REGULAR)]).toEqual([[], others])
  // A visitor has no favourites, so the request without a customer is refused.
  expect(requestSource('followlist').error_code).toBe(-901001)
})
