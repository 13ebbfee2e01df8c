/*
 * Seeds card types and customer cards through the given add function. The card types come first,
 * because each card copies the id, name and rights of its type. Each card also takes its holder
 * from an existing customer, so at least three customers must be in the records before the call.
 * All dates are relative to the start of today.
 */
import {
  CARD_TYPE_SELF_GIVE_PER as PER,
  CARD_TYPE_SELF_GIVE_VALUE as PRICE,
  CARD_TYPE_SELF_SAVE_RANGE as RANGE,
  CARD_TYPE_SELF_SAVE_VALUE as VALUE,
  CARD_STATE_ACTIVE,
  CARD_STATE_LOSE,
  CARD_TYPE_RIGHT_DISCOUNT,
  CARD_TYPE_RIGHT_PRICE,
  CARD_TYPE_RIGHT_PRICE_ORDER,
  KVS_BASICTYPE_CARD,
  KVS_BASICTYPE_CARD_TYPE,
  KVS_BASICTYPE_CLIENT,
} from '@/core/constants'
import type { SaveTier } from '@/server/contract'
import { DAY, startOfToday } from '../ledger'
import type { Records } from '../world'
import type { AddRecord } from './add'

/** Prices for topping up a card: two fixed amounts with their own prices, and percentages for other amounts. */
const topUpTiers: SaveTier[] = [
  { id: 1, savemode: VALUE, givemode: PER, beginsumto: 100, endsumto: 0, givesumto: 95 },
  { id: 2, savemode: VALUE, givemode: PRICE, beginsumto: 500, endsumto: 0, givesumto: 450 },
  { id: 3, savemode: RANGE, givemode: PER, beginsumto: 0, endsumto: 500, givesumto: 98 },
  { id: 4, savemode: RANGE, givemode: PER, beginsumto: 500, endsumto: 2000, givesumto: 93 },
]

/** Adds a card type with a discount, one with wholesale prices, and three cards. One of the cards is lost. */
export function addCards(records: Records, add: AddRecord) {
  // The quantity of a discount right is the percentage that is still paid: 95 turns a price of 100
  // into 95.
  const silver = add(KVS_BASICTYPE_CARD_TYPE, '银卡', {
    covercolor: '#5b6b7c',
    memo: '消费满1元积1分；购物享9.5折。卡片遗失请及时到店挂失。',
    save: topUpTiers,
    right: [{ righttype: CARD_TYPE_RIGHT_DISCOUNT, basic_id: 0, quantity: 95 }],
  })
  const gold = add(KVS_BASICTYPE_CARD_TYPE, '金卡', {
    covercolor: '#8a6116',
    memo: '消费满1元积1分；购物享批发价。积分可在柜台兑换礼品，有效期一年。',
    save: topUpTiers,
    right: [
      { righttype: CARD_TYPE_RIGHT_PRICE, basic_id: CARD_TYPE_RIGHT_PRICE_ORDER, quantity: 0 },
    ],
  })
  // The place picks the customer, the card number, the points and the state. Place 2 gives number
  // 88003, 1200 * 3 = 3600 points and the lost state. As silver occurs twice, an active card of
  // both types remains.
  for (const [place, cardtype] of [silver, gold, silver].entries()) {
    const { linkman, tel } = records[KVS_BASICTYPE_CLIENT][place]
    add(KVS_BASICTYPE_CARD, `8800${place + 1}`, {
      holdername: linkman,
      holdertel: tel,
      holderbirthday: startOfToday() - (30 + place) * 365 * DAY,
      client_operator_name: tel,
      card_type_name: cardtype.name,
      cardtype: { id: cardtype.id, right: cardtype.right },
      currentpoint: 1200 * (place + 1),
      startdate: startOfToday() - 200 * DAY,
      enddate: startOfToday() + 365 * DAY,
      state: place === 2 ? CARD_STATE_LOSE : CARD_STATE_ACTIVE,
    })
  }
}
