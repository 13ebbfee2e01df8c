import {
  PRICE_TYPE_BUY,
  PRICE_TYPE_BUYLIMIT,
  PRICE_TYPE_ORDER,
  PRICE_TYPE_RETAIL,
  PRICE_TYPE_SALE1,
  PRICE_TYPE_SALE2,
  PRICE_TYPE_SALE3,
  PRICE_TYPE_SALE4,
  PRICE_TYPE_SALE5,
  PRICE_TYPE_SALELIMIT,
} from '@/core/constants'

/** Maps each price field of a unit to its price type in the price list of the ware. */
export const priceFields = {
  buyprice: PRICE_TYPE_BUY,
  retailprice: PRICE_TYPE_RETAIL,
  orderprice: PRICE_TYPE_ORDER,
  saleprice1: PRICE_TYPE_SALE1,
  saleprice2: PRICE_TYPE_SALE2,
  saleprice3: PRICE_TYPE_SALE3,
  saleprice4: PRICE_TYPE_SALE4,
  saleprice5: PRICE_TYPE_SALE5,
  buylimitprice: PRICE_TYPE_BUYLIMIT,
  salelimitprice: PRICE_TYPE_SALELIMIT,
}

export type PriceField = keyof typeof priceFields

/** Returns the name of a price's id field: `buypriceid` for `buyprice`. */
export const priceIdField = (field: string) => field.replace('price', 'priceid')
