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

/** The price types that a member card can grant. The keys are the `basic_id` in the card's `right` list. */
const cardPriceTypes: Record<number, number | undefined> = {
  [CARD_TYPE_RIGHT_PRICE_ORDER]: PRICE_TYPE_ORDER,
  [CARD_TYPE_RIGHT_PRICE_RETAIL]: PRICE_TYPE_RETAIL,
  [CARD_TYPE_RIGHT_PRICE_SALE1]: PRICE_TYPE_SALE1,
  [CARD_TYPE_RIGHT_PRICE_SALE2]: PRICE_TYPE_SALE2,
  [CARD_TYPE_RIGHT_PRICE_SALE3]: PRICE_TYPE_SALE3,
  [CARD_TYPE_RIGHT_PRICE_SALE4]: PRICE_TYPE_SALE4,
  [CARD_TYPE_RIGHT_PRICE_SALE5]: PRICE_TYPE_SALE5,
}

const rightsOf = (card: MemberCard | null | undefined, type: number) =>
  (card?.cardtype?.right ?? []).filter(({ righttype }) => righttype === type)

const priceTypesOfCard = (card?: MemberCard | null) =>
  rightsOf(card, CARD_TYPE_RIGHT_PRICE)
    .map(({ basic_id }) => cardPriceTypes[S2I(basic_id)])
    .filter((type) => type !== undefined)

/**
 * Whether a price was entered. From a text such as "10,12,9,48,8" (see `priceSteps.ts`), `S2F` returns the first price.
 */
const isEntered = (price: WarePrice['price'] | null): price is WarePrice['price'] =>
  S2F(price) !== 0

/** Prices that depend on the quantity or on the customer's level. */
const specialPriceTypes = [PRICE_TYPE_STEP, PRICE_TYPE_CLIENT_KIND]

/**
 * Finds the price for a row of a bill. `price_track` lists the price types to try, such as "6,2". The first type with a
 * price applies. Of the special prices, only the type `allowedSpecialType` is tried.
 */
export function getBillPrice(
  ware: Ware,
  prop_value_id: string,
  unitno: unknown,
  price_track: string,
  client?: { id: number; client_kind_id?: number } | null,
  card?: MemberCard | null,
  allowedSpecialType?: number,
): BillPrice {
  const priceOfType = (type: number, basic_id = 0) =>
    getWarePrice(ware, prop_value_id, unitno, type, basic_id)

  /** If the card grants several prices, the last one applies. */
  const priceOfCard = () => {
    const grantedPrices = priceTypesOfCard(card).map((type) => priceOfType(type))
    return grantedPrices.filter(isEntered).at(-1) ?? null
  }

  const findPrice = (type: number) => {
    const isSkipped = specialPriceTypes.includes(type) && type !== allowedSpecialType
    if (isSkipped) return null
    switch (type) {
      case PRICE_TYPE_CLIENT_KIND:
        return client ? priceOfType(type, client.client_kind_id) : null
      case PRICE_TYPE_CLIENT:
        return client ? priceOfType(type, client.id) : null
      case PRICE_TYPE_CARD:
        return priceOfCard()
      case PRICE_TYPE_STEP:
      case PRICE_TYPE_BUY:
      case PRICE_TYPE_RETAIL:
      case PRICE_TYPE_ORDER:
        return priceOfType(type)
      default:
        return null
    }
  }

  const found: BillPrice = { type: PRICE_TYPE_INPUT, price: 0 }
  const types = S2S(price_track).split(',').map(S2I)
  for (const type of types) {
    if (type === PRICE_TYPE_CARD) {
      const discountRight = rightsOf(card, CARD_TYPE_RIGHT_DISCOUNT).at(-1)
      if (discountRight) found.discount = discountRight.quantity
    }
    const price = findPrice(type)
    if (isEntered(price)) return { ...found, type, price }
  }
  return found
}
