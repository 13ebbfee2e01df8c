// @vitest-environment node
import { beforeEach, expect, test } from 'vitest'
import * as c from '@/core/constants'
import { NEWCOMER, REGULAR, STAFF, testShop } from './testShop'

/**
 * New for each test, so a coupon claimed in one is not yet claimed in another.
 */
let shop: ReturnType<typeof testShop>
beforeEach(() => (shop = testShop()))

test('only their owner can see and open cards and coupons', () => {
  // For each type of card or coupon, the method that opens it and the field that takes its id.
  const faces = {
    [c.CONSUMER_TYPE_CARD]: ['getCardData', 'card_id'],
    [c.CONSUMER_TYPE_SAVE]: ['getSaveData', 'save_id'],
    [c.CONSUMER_TYPE_CASH_COUPON]: ['getCashCouponData', 'cash_coupon_id'],
    [c.CONSUMER_TYPE_PREFER_COUPON]: ['getPreferCouponData', 'prefer_coupon_id'],
  } as const
  const { detail } = shop.loadSource('cardpackage', {}, REGULAR)
  // The regular customer has all four types, so the loop tries each method at least once.
  expect(new Set(detail.map(({ type }) => type)).size).toBe(4)
  for (const { type, data } of detail) {
    // The cast is only for the compiler; at run time the real `type` selects the entry.
    const [method, key] = faces[type as 1]
    const open = (who: string) => shop.send(method, { searchstr: '', [key]: data.id }, who).result
    expect(open(REGULAR)).toMatchObject([{ id: data.id }])
    // Somebody else's card gives an empty list, not an error.
    expect(open(NEWCOMER)).toEqual([])
  }
  for (const who of [NEWCOMER, undefined])
    expect(shop.loadSource('cardpackage', {}, who)).toEqual({ detail: [] })
  expect(shop.loadSource('clientbalance').client.balancesumto).toBe(0)
})

test('the changes of a card add up to its points', () => {
  const card_id = 5_790_010
  const points = shop.loadSource('getcardpointchangelist', { card_id, pagesize: 30 }, REGULAR).list
  const sum = points.detail.reduce((total, { point }) => total + point, 0)
  const [card] = shop.send('getCardData', { card_id, searchstr: '' }, REGULAR).result
  const [atTill] = shop.send('getCardData', { card_id, searchstr: '' }, STAFF).result
  // The foot of the list, the customer's view and the view of the staff must all show the sum of
  // the changes.
  const told = [points.foot, card, atTill].map(({ currentpoint }) => currentpoint)
  expect(told).toEqual([sum, sum, sum])
  const first = shop.loadSource('getcardpointchangelist', { card_id, pagesize: 2 }, REGULAR).list
  // With 2 rows a page, the foot still tells the points of the whole list.
  expect(first.foot).toMatchObject({
    totalpage: Math.ceil(points.detail.length / 2),
    currentpoint: sum,
  })
  expect(shop.requestSource('getcardpointchangelist', { card_id }, NEWCOMER).msg).toBe(
    '会员卡未找到！',
  )
})

test('a coupon can be claimed up to its limit, and the message says why others cannot be claimed', () => {
  const kinds = shop.loadSource('prefercouponcenter', { pagesize: 30 }, NEWCOMER).list
  expect(kinds.foot.totalpage).toBeGreaterThan(1)
  // Loads the list again on each call, so that `state` and the counts are those after the latest
  // claim.
  const named = (name: string) =>
    shop
      .loadSource('prefercouponcenter', { pagesize: 30 }, NEWCOMER)
      .list.detail.find((kind) => kind.name === name)!
  const claim = (name: string) =>
    shop.send('webGetPreferCoupon', { prefer_coupon_type_id: named(name).id }, NEWCOMER).msg

  // The claims run from left to right, so the second one already meets the limit of 1.
  expect([claim('新客立减'), claim('新客立减')]).toEqual(['', '您已领取过该优惠券！'])
  expect(named('新客立减')).toMatchObject({ state: 0, getcount: 1, maxget: 1, getover: 1 })
  // Each type fails for a different reason, and the messages must come in the same order.
  expect(['停发的券', '上月活动券', '限量抢购券', '收银台赠券'].map(claim)).toEqual([
    '该优惠券已停用！',
    '该优惠券已结束！',
    '该优惠券已领光！',
    '该优惠券不能领取！',
  ])
  const shown = shop.send('plqGetPreferTypeList', { state: 0, tenant_app_id: 57 }).result.detail
  expect(shown.map(({ name }) => name)).toEqual([
    '新客立减',
    '满100减10',
    '满300减40',
    '月底才能用的券',
  ])
})

test("designed pages link to each other and show goods at the customer's prices", () => {
  const page = (page_id: number) => shop.send('getWebPage', { page_id }, REGULAR).result
  for (const page_id of [1, 2]) {
    const [, notice, chart] = page(page_id)!.content!.controls!
    // The two pages point at each other: 3 - 1 = 2 and 3 - 2 = 1.
    expect(notice.link).toEqual({ type: 'page', id: 3 - page_id })
    const [ware] = chart.wares as { id: number; clientprice: number }[]
    // Fetches the same ware as the same customer by another way; both must arrive at one price.
    const [today] = shop.loadSource('warearray', { wareids: [ware.id] }, REGULAR)
    expect(today.price[0].clientprice).toBe(ware.clientprice)
  }
  // A page that does not exist gives null, not an error.
  expect(page(3)).toBeNull()
})
