import { S2F, S2I, S2S } from '@/core/comDriver'
import {
  CARD_TYPE_RIGHT_DISCOUNT,
  CARD_TYPE_RIGHT_PRICE,
  CARD_TYPE_RIGHT_PRICE_ORDER,
  CARD_TYPE_RIGHT_PRICE_RETAIL,
  CARD_TYPE_RIGHT_PRICE_SALE1,
  CARD_TYPE_RIGHT_PRICE_SALE2,
  CARD_TYPE_RIGHT_PRICE_SALE3,
  CARD_TYPE_RIGHT_PRICE_SALE4,
  CARD_TYPE_RIGHT_PRICE_SALE5,
  PRICE_TYPE_BUY,
  PRICE_TYPE_CARD,
  PRICE_TYPE_CLIENT,
  PRICE_TYPE_CLIENT_KIND,
  PRICE_TYPE_INPUT,
  PRICE_TYPE_ORDER,
  PRICE_TYPE_RETAIL,
  PRICE_TYPE_SALE1,
  PRICE_TYPE_SALE2,
  PRICE_TYPE_SALE3,
  PRICE_TYPE_SALE4,
  PRICE_TYPE_SALE5,
  PRICE_TYPE_STEP,
} from '@/core/constants'
import type { Ware, WarePrice } from './goods'

/**
 * Returns the price of a ware for this SKU, unit and price type, or null if the price list has none. `basic_id` is the
 * customer or the customer level for which the price was agreed.
 */
export function getWarePrice(
  ware: Ware,
  prop_value_id: string,
  unitno: unknown,
  price_type: number,
  basic_id?: unknown,
): WarePrice['price'] | null {
  const row = ware.price?.find(
    (price) =>
      S2S(price.prop_value_id) === S2S(prop_value_id) &&
      S2I(price.unitno) === S2I(unitno) &&
      Number(price.pricetype) === price_type &&
      S2I(price.basic_id) === S2I(basic_id),
  )
  return row?.price ?? null
}

export interface BillPrice {
  /** The type of the price that was found. 0 if no price was found. */
  type: number
  price: number | string
  /** The percentage of the price that the holder of a member card pays. */
  discount?: number
}

export interface MemberCard {
  cardtype?: { right?: { righttype: number; basic_id: number; quantity: number }[] }
}

/**
 * A member card can give its holder another price, such as the order price. The card stores this as a right whose
 * `basic_id` stands for the price. This table has the price type for each `basic_id`.
 */
const cardPriceTypes: Record<number, number | undefined> = {
  [CARD_TYPE_RIGHT_PRICE_ORDER]: PRICE_TYPE_ORDER,
  [CARD_TYPE_RIGHT_PRICE_RETAIL]: PRICE_TYPE_RETAIL,
  [CARD_TYPE_RIGHT_PRICE_SALE1]: PRICE_TYPE_SALE1,
  [CARD_TYPE_RIGHT_PRICE_SALE2]: PRICE_TYPE_SALE2,
  [CARD_TYPE_RIGHT_PRICE_SALE3]: PRICE_TYPE_SALE3,
  [CARD_TYPE_RIGHT_PRICE_SALE4]: PRICE_TYPE_SALE4,
  [CARD_TYPE_RIGHT_PRICE_SALE5]: PRICE_TYPE_SALE5,
}

/**
 * Finds the price for a row of a bill. `price_track` lists price types, such as "6,2". The first type for which the
 * ware has a price applies. Prices that depend on the quantity and prices for a customer level are only used if
 * `price_type` is that type.
 */
export function getBillPrice(
  ware: Ware,
  prop_value_id: string,
  unitno: unknown,
  price_track: string,
  client?: { id: number; client_kind_id?: number } | null,
  card?: MemberCard | null,
  price_type?: number,
): BillPrice {
  const found: BillPrice = { type: PRICE_TYPE_INPUT, price: 0 }
  const listPrice = (type: number, basic_id = 0) =>
    getWarePrice(ware, prop_value_id, unitno, type, basic_id)
  const takeIfEntered = (type: number, price: WarePrice['price'] | null) => {
    // The price 0 means that no price was entered. A price that depends on the quantity is a text such as "10,12,9":
    // here, `S2F` returns the 10.
    const isEntered = S2F(price) !== 0
    if (isEntered) Object.assign(found, { type, price })
  }

  const types = S2S(price_track).split(',').map(S2I)
  for (const type of types) {
    switch (type) {
      case PRICE_TYPE_STEP:
        if (price_type === type) takeIfEntered(type, listPrice(type))
        break
      case PRICE_TYPE_CLIENT_KIND:
        if (price_type === type && client)
          takeIfEntered(type, listPrice(type, client.client_kind_id))
        break
      case PRICE_TYPE_CLIENT:
        if (client) takeIfEntered(type, listPrice(type, client.id))
        break
      case PRICE_TYPE_BUY:
      case PRICE_TYPE_RETAIL:
      case PRICE_TYPE_ORDER:
        takeIfEntered(type, listPrice(type))
        break
      case PRICE_TYPE_CARD:
        // A card can grant several prices. The last of them applies.
        for (const { righttype, basic_id, quantity } of card?.cardtype?.right ?? []) {
          if (righttype === CARD_TYPE_RIGHT_DISCOUNT) found.discount = quantity
          if (righttype !== CARD_TYPE_RIGHT_PRICE) continue
          const grantedType = cardPriceTypes[S2I(basic_id)]
          if (grantedType) takeIfEntered(type, listPrice(grantedType))
        }
    }
    if (found.type !== PRICE_TYPE_INPUT) break
  }
  return found
}
