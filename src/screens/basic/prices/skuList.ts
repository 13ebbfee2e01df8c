import { S2F, S2S } from '@/core/comDriver'
import { combineValues } from '@/screens/goods/skus'
import type { PricedSku, PricedWare } from './priceList'

/** A property, or one of its values. `selected` if the ware has it. */
interface Choice {
  id: number
  name: string
  selected?: number | boolean
}

export interface Property extends Choice {
  props: (Choice & { prop_id?: number })[]
}

export const areAllSelected = (choices: Choice[]) => choices.every(({ selected }) => selected)

/** Selects all. If all are selected already, deselects them. */
export function toggleAll(choices: Choice[]) {
  const selected = areAllSelected(choices) ? 0 : 1
  for (const choice of choices) choice.selected = selected
}

/** Creates a SKU for each combination of the selected values, with the prices of the ware. */
export function makeSkus(ware: PricedWare, properties: Property[]): PricedSku[] {
  const chosen = properties
    .filter(({ selected }) => selected)
    .map(({ props }) => props.filter(({ selected }) => selected))
  return combineValues(chosen).map((values, index) => ({
    prop_value_id: values.map(({ id }) => id).join(','),
    prop_value_name: values.map(({ name }) => name).join(','),
    code: [S2S(ware.code), index + 1].filter(Boolean).join('_'),
    buyprice: S2F(ware.buyprice),
    retailprice: S2F(ware.retailprice),
    orderprice: S2F(ware.orderprice),
  }))
}
