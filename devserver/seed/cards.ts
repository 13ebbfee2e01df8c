import {
  CARD_STATE_ACTIVE,
  CARD_STATE_LOSE,
  CARD_TYPE_RIGHT_DISCOUNT,
  CARD_TYPE_RIGHT_PRICE,
  CARD_TYPE_RIGHT_PRICE_ORDER,
  KVS_BASICTYPE_CARD,
  KVS_BASICTYPE_CARD_TYPE,
  KVS_BASICTYPE_CLIENT,
} from '@/core/constants'
import { DAY, startOfToday } from '../ledger'
import type { Add, Records } from './records'

/** A card type with a discount, one with wholesale prices, and cards of both; one card is lost. */
export function addCards(records: Records, add: Add) {
  const silver = add(KVS_BASICTYPE_CARD_TYPE, '银卡', {
    right: [{ righttype: CARD_TYPE_RIGHT_DISCOUNT, basic_id: 0, quantity: 95 }],
  })
  const gold = add(KVS_BASICTYPE_CARD_TYPE, '金卡', {
    right: [
      { righttype: CARD_TYPE_RIGHT_PRICE, basic_id: CARD_TYPE_RIGHT_PRICE_ORDER, quantity: 0 },
    ],
  })
  for (const [place, cardtype] of [silver, gold, silver].entries()) {
    const { linkman, tel } = records[KVS_BASICTYPE_CLIENT][place]
    add(KVS_BASICTYPE_CARD, `8800${place + 1}`, {
      holdername: linkman,
      holdertel: tel,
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
