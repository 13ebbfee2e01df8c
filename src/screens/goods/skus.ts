import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import { DECIMAL_PRICE } from '@/core/constants'
import type { Ware, WareUnit } from '@/trade'
import type { CartProp } from '@/data'

export interface PropValue {
  id: number
  name: string
  selected?: boolean
}

export interface Property {
  name: string
  detail: PropValue[]
}

/**
 * The price of a ware in one unit, for the customer or supplier of a bill. If the SKUs have their own prices, this is
 * the price of one SKU.
 */
export type ClientPrice = Pick<
  CartProp,
  'prop_value_id' | 'unitno' | 'retailprice' | 'pricetype' | 'pricedetail'
> & { clientprice: number }

/**
 * A ware whose SKUs and quantity the user is choosing. `formatWare` creates it from the server's record. The stock is
 * given in the base unit, e.g. in pieces, not in boxes.
 */
export interface ChosenWare extends Omit<Ware, 'prop' | 'price'> {
  id: number
  name: string
  minorder?: number
  handorder?: number
  usepropprice?: number
  unit: WareUnit[]
  prop: Property[]
  sku: { prop_value_id: string; prop_value_name: string; code?: string }[]
  price: ClientPrice[]
  stockquantity?: { prop_value_id: string; value: number }[]
}

/** Selects one value of a property and deselects all others. With `multiSelect`, toggles only this value. */
export function chooseValue({ detail }: Property, index: number, multiSelect: boolean) {
  const chosen = detail[index]
  if (multiSelect) {
    chosen.selected = !chosen.selected
    return
  }
  for (const value of detail) value.selected = value === chosen
}

/** Selects the values of one SKU, e.g. red and XL. `skuKey` has their ids, separated by commas. */
export function chooseSku(properties: Property[], skuKey: string) {
  const valueIds = skuKey.split(',')
  const allValues = properties.flatMap(({ detail }) => detail)
  for (const value of allValues) value.selected = valueIds.includes(String(value.id))
}

export function keepFirstSelected(properties: Property[]) {
  for (const { detail } of properties) {
    const first = detail.find(({ selected }) => selected)
    for (const value of detail) value.selected = value === first
  }
}

/**
 * Returns all combinations with one value of each property. Each entry of `properties` has the values of one property:
 * [[1, 2], [3, 4]] gives [1, 3], [2, 3], [1, 4] and [2, 4].
 *
 * A property without values discards all properties before it: [[1, 2], [], [5, 6]] gives [5] and [6].
 */
export function combineValues<Value>(properties: Value[][]): Value[][] {
  let combinations: Value[][] = []
  for (const values of properties) {
    const beginnings = combinations.length ? combinations : [[]]
    combinations = values.flatMap((value) => beginnings.map((beginning) => [...beginning, value]))
  }
  return combinations
}

/**
 * Returns the keys of all SKUs that can be combined from these values. Each entry of `properties` has the value ids of
 * one property. Properties without values are skipped.
 */
export function skuKeys(properties: number[][]): string[] {
  const usedProperties = properties.filter((valueIds) => valueIds.length)
  return combineValues(usedProperties).map((valueIds) => valueIds.join(','))
}

/** Returns the price of a ware in this unit. If the SKUs have their own prices, returns that of the SKU `skuKey`. */
export function getPriceData(ware: ChosenWare, skuKey: string, unitno: unknown) {
  const priceKey = ware.usepropprice ? skuKey : ''
  const priceRow = ware.price.find(
    (price) => S2I(price.unitno) === S2I(unitno) && S2S(price.prop_value_id) === priceKey,
  )
  if (!priceRow) return undefined
  return {
    ...priceRow,
    clientprice: F2F(priceRow.clientprice, DECIMAL_PRICE),
    // The server sends type 0 for "no price". In the client, type 0 is a price typed by the user (PRICE_TYPE_INPUT).
    pricetype: priceRow.pricetype || undefined,
  }
}

/** Returns the stock of a SKU or, if `key` is empty, of the whole ware. The stock is given in the base unit. */
export const getStockQuantity = ({ stockquantity }: ChosenWare, key: string) =>
  S2F(stockquantity?.find(({ prop_value_id }) => S2S(prop_value_id) === key)?.value)
