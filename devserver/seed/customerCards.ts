/*
 * Writes cards and coupons of one customer directly into the company's card records and shop
 * lists. The gold card type and the coupon kinds are looked up by name or total, so they must
 * exist before the call. Ids derive from the customer's id instead of a counter, which keeps them
 * the same whenever the data is built.
 */
import * as c from '@/core/constants'
import type { Basic } from '@/server/contract'
import { DAY, startOfToday } from '../ledger'
import { createRecord } from '../records'
import type { Company } from '../world'

/** Gives a customer a gold card with its history, a stored-value card and coupons. */
export function giveCards(company: Company, client: Basic, person: { name: string }) {
  const { records, shop } = company
  const gold = records[c.KVS_BASICTYPE_CARD_TYPE].find(({ name }) => name === '金卡')!
  const day = (days: number) => startOfToday() + days * DAY
  const cards = records[c.KVS_BASICTYPE_CARD]
  // Leaves ten ids per customer. The card takes the base, and so does the coupon of the other
  // customer, which is in a different list; the rest use offsets 1 to 6 and 9.
  const id = client.id * 10
  const client_id = client.id
  // The points add up to 200 + 86 + 0 + 240 - 300 + 57 = 283, which becomes currentpoint. In this
  // order the running total never drops below zero.
  const changes: [days: number, point: number, sumto: number][] = [
    [-300, 200, 500],
    [-210, 86, 0],
    [-150, 0, -128.5],
    [-90, 240, 300],
    [-45, -300, 0],
    [-12, 57, -66.2],
  ]
  cards.push({
    ...createRecord(c.KVS_BASICTYPE_CARD, id, '88010', cards.length),
    client_id,
    holdername: person.name,
    holdertel: client.tel,
    client_operator_name: client.tel,
    card_type_name: gold.name,
    cardtype: { id: gold.id, right: gold.right },
    currentpoint: changes.reduce((sum, [, point]) => sum + point, 0),
    startdate: day(-300),
    enddate: day(365),
    state: c.CARD_STATE_ACTIVE,
  })
  for (const [days, point, sumto] of changes)
    shop.cardChanges.push({ card_id: id, client_id, createtime: day(days) + 36_000, point, sumto })

  const shared = { client_id, createtime: day(-60), enddate: day(120), state: c.CARD_STATE_ACTIVE }
  shop.storedValueCards.push({
    ...shared,
    id: id + 1,
    name: 'CZ660018',
    username: person.name,
    sumto: 320,
  })
  shop.cashCoupons.push({ ...shared, id: id + 2, name: 'DJ500121', sumto: 20 })
  shop.cashCoupons.push({ ...shared, id: id + 9, name: '中秋礼券-0122', sumto: 50 })
  // The only coupon of this type went to another customer, so no more can be claimed.
  const gone = shop.couponKinds.find(({ total }) => total === 1)!
  // The first customer in the list is someone else, as this one was appended after the existing
  // ones.
  const [other] = records[c.KVS_BASICTYPE_CLIENT]
  shop.coupons.push({
    id,
    number: `YH${gone.id}000001`,
    client_id: other.id,
    kind_id: gone.id,
  })
  for (const [place, name] of ['新客立减', '满100减10', '收银台赠券', '上月活动券'].entries()) {
    const kind = shop.couponKinds.find((entry) => entry.name === name)!
    const number = `YH${kind.id}${String(place + 1).padStart(6, '0')}`
    shop.coupons.push({ id: id + 3 + place, number, client_id, kind_id: kind.id })
  }
}
