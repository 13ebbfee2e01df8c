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
 * Price of a ware for the partner of a bill. There is one for each unit, and also for each SKU if SKUs have their own
 * prices.
 */
export type ClientPrice = Pick<
  CartProp,
  'prop_value_id' | 'unitno' | 'retailprice' | 'pricetype' | 'pricedetail'
> & { clientprice: number }

/** A ware as its page loads it, after `formatWare`. Stock quantities are in base units. */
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

/**
 * Chooses a value instead of the previous one. With `multiSelect` the value is switched on or off and the others
 * stay.
 */
export function chooseValue({ detail }: Property, index: number, multiSelect: boolean) {
  if (multiSelect) detail[index].selected = !detail[index].selected
  else for (const value of detail) value.selected = value === detail[index]
}

/** Keeps only the first chosen value of each property. */
export function keepFirstSelected(properties: Property[]) {
  for (const { detail } of properties) {
    const first = detail.find(({ selected }) => selected)
    for (const value of detail) value.selected = value === first
  }
}

/**
 * All combinations with one value of each property; the first property varies fastest. A property without values
 * discards the combinations of those before it.
 */
export function combineValues<Value>(kinds: Value[][]): Value[][] {
  let combinations: Value[][] = []
  for (const values of kinds) {
    const shorter = combinations.length ? combinations : [[]]
    combinations = values.flatMap((value) => shorter.map((combination) => [...combination, value]))
  }
  return combinations
}

/**
 * The keys of all SKUs that can be formed from the given value ids, listed by property. Properties without values are
 * skipped.
 */
export const skuKeys = (kinds: number[][]): string[] =>
  combineValues(kinds.filter((values) => values.length)).map((ids) => ids.join(','))

export function getPriceData(ware: ChosenWare, key: string, unitno: unknown) {
  const priceKey = ware.usepropprice ? key : ''
  const priceRow = ware.price.find(
    (price) => S2I(price.unitno) === S2I(unitno) && S2S(price.prop_value_id) === priceKey,
  )
  if (!priceRow) return undefined
  return {
    ...priceRow,
    clientprice: F2F(priceRow.clientprice, DECIMAL_PRICE),
    // The server sends 0 if there is no price. That must not be taken for PRICE_TYPE_INPUT, a typed price.
    pricetype: priceRow.pricetype || undefined,
  }
}

/** Stock of a SKU in base units. An empty key stands for the whole ware. */
export const getStockQuantity = ({ stockquantity }: ChosenWare, key: string) =>
  S2F(stockquantity?.find(({ prop_value_id }) => S2S(prop_value_id) === key)?.value)
