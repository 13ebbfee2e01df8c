import { S2F, S2S } from '@/core/comDriver'
import { combineValues } from '@/screens/goods/skus'
import type { PricedSku, PricedWare } from './priceList'

/** A property, or a value of one. The ware has those that are marked. */
interface Choice {
  id: number
  name: string
  selected?: number | boolean
}

export interface PropKind extends Choice {
  props: (Choice & { prop_id?: number })[]
}

export const areAllSelected = (choices: Choice[]) => choices.every(({ selected }) => selected)

/** Marks all; when all are marked, none. */
export function toggleAll(choices: Choice[]) {
  const selected = areAllSelected(choices) ? 0 : 1
  for (const choice of choices) choice.selected = selected
}

/** A SKU for each combination of the chosen values, at the prices of the ware. */
export function makeSkus(ware: PricedWare, kinds: PropKind[]): PricedSku[] {
  const chosen = kinds
    .filter(({ selected }) => selected)
    .map(({ props }) => props.filter(({ selected }) => selected))
  return combineValues(chosen).map((values, place) => ({
    prop_value_id: values.map(({ id }) => id).join(','),
    prop_value_name: values.map(({ name }) => name).join(','),
    code: [S2S(ware.code), place + 1].filter(Boolean).join('_'),
    buyprice: S2F(ware.buyprice),
    retailprice: S2F(ware.retailprice),
    orderprice: S2F(ware.orderprice),
  }))
}
