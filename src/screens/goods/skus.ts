import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import { DECIMAL_PRICE } from '@/core/constants'
import type { Ware, WareUnit } from '@/trade'
import type { CartProp } from '@/data'

export interface PropValue {
  id: number
  name: string
  selected?: boolean
}

export interface PropKind {
  name: string
  detail: PropValue[]
}

/** What a ware costs the partner of a bill: per unit, and where its SKUs have prices of their own, per SKU. */
export type ClientPrice = Pick<
  CartProp,
  'prop_value_id' | 'unitno' | 'retailprice' | 'pricetype' | 'pricedetail'
> & { clientprice: number }

/** A ware as it is asked for to be entered into a bill, formatted. Its stock is in base units. */
export interface ChosenWare extends Omit<Ware, 'prop' | 'price'> {
  id: number
  name: string
  minorder?: number
  handorder?: number
  usepropprice?: number
  unit: WareUnit[]
  prop: PropKind[]
  sku: { prop_value_id: string; prop_value_name: string; code?: string }[]
  price: ClientPrice[]
  stockquantity?: { prop_value_id: string; value: number }[]
}

/** Chooses a value alone, or as one of several. */
export function chooseValue({ detail }: PropKind, index: number, multiSelect: boolean) {
  if (multiSelect) detail[index].selected = !detail[index].selected
  else for (const value of detail) value.selected = value === detail[index]
}

/** Leaves one chosen value of each kind, the first. */
export function keepFirstSelected(kinds: PropKind[]) {
  for (const { detail } of kinds) {
    const first = detail.find(({ selected }) => selected)
    for (const value of detail) value.selected = value === first
  }
}

/**
 * One value of each kind in all combinations, the first kind varying fastest. After a kind without values
 * it starts afresh.
 */
export const combineValues = <Value>(kinds: Value[][]): Value[][] =>
  kinds.reduce<Value[][]>(
    (combinations, values) =>
      values.flatMap((value) =>
        combinations.length
          ? combinations.map((combination) => [...combination, value])
          : [[value]],
      ),
    [],
  )

/** The keys of all SKUs that take one of the given values of each kind. A kind without values is left out. */
export const skuKeys = (kinds: number[][]): string[] =>
  combineValues(kinds.filter((values) => values.length)).map((ids) => ids.join(','))

export function getPriceData(ware: ChosenWare, key: string, unitno: unknown) {
  const priceRow = ware.price.find(
    (price) =>
      S2I(price.unitno) === S2I(unitno) &&
      S2S(price.prop_value_id) === (ware.usepropprice ? key : ''),
  )
  return (
    priceRow && {
      ...priceRow,
      clientprice: F2F(priceRow.clientprice, DECIMAL_PRICE),
      // Where there is no price, none was typed either.
      pricetype: priceRow.pricetype || undefined,
    }
  )
}

/** What is in stock of a SKU, or under the empty key of the whole ware. */
export const getStockQuantity = ({ stockquantity }: ChosenWare, key: string) =>
  S2F(stockquantity?.find(({ prop_value_id }) => S2S(prop_value_id) === key)?.value)
