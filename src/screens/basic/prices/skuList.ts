import { S2F, S2S } from '@/core/comDriver'
import { combineValues } from '@/screens/goods/skus'
import type { PricedSku, PricedWare } from './priceList'

/**
 * A property (such as the colour) or one of its values (such as red). `selected` tells whether the ware has this
 * property or value.
 */
interface Choice {
  id: number
  name: string
  selected?: number | boolean
}

export interface Property extends Choice {
  props: (Choice & { prop_id?: number })[]
}

export const areAllSelected = (choices: Choice[]) => choices.every(({ selected }) => selected)

export function toggleAll(choices: Choice[]) {
  const selected = areAllSelected(choices) ? 0 : 1
  for (const choice of choices) choice.selected = selected
}

/** Appends the number to the ware's code, e.g. A17_1. Without a ware code, the SKU code is only the number. */
const createSkuCode = (wareCode: string, number: number) =>
  wareCode ? `${wareCode}_${number}` : String(number)

const selectedOf = <Item extends Choice>(choices: Item[]) =>
  choices.filter(({ selected }) => selected)

/** Creates a SKU for each combination of the selected values. The prices are those of the ware. */
export function makeSkus(ware: PricedWare, properties: Property[]): PricedSku[] {
  const valuesByProperty = selectedOf(properties).map(({ props: values }) => selectedOf(values))
  return combineValues(valuesByProperty).map((values, index) => ({
    prop_value_id: values.map(({ id }) => id).join(','),
    prop_value_name: values.map(({ name }) => name).join(','),
    code: createSkuCode(S2S(ware.code), index + 1),
    buyprice: S2F(ware.buyprice),
    retailprice: S2F(ware.retailprice),
    orderprice: S2F(ware.orderprice),
  }))
}
