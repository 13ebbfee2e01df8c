import { S2F, S2S } from '@/core/comDriver'
import { combine } from '@/screens/goods/skus'
import type { PricedSku, PricedWare } from './priceList'

/** A property with its values, each marked when the ware has it. */
export interface PropKind {
  id: number
  name: string
  selected?: number | boolean
  props: PropValue[]
}

export interface PropValue {
  id: number
  name: string
  selected?: number | boolean
}

/** A SKU for each combination of the chosen values, at the prices of the ware. */
export function makeSkus(ware: PricedWare, kinds: PropKind[]): PricedSku[] {
  const chosen = kinds
    .filter(({ selected }) => selected)
    .map(({ props }) => props.filter(({ selected }) => selected))
  return combine(chosen).map((values, place) => ({
    prop_value_id: values.map(({ id }) => id).join(','),
    prop_value_name: values.map(({ name }) => name).join(','),
    code: [S2S(ware.code), place + 1].filter(Boolean).join('_'),
    buyprice: S2F(ware.buyprice),
    retailprice: S2F(ware.retailprice),
    orderprice: S2F(ware.orderprice),
  }))
}
