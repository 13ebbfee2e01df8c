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

/** Returns a function that numbers new SKUs. It skips the codes of existing SKUs, which users may have typed. */
function createCodeCounter(wareCode: string, existingSkus: PricedSku[]) {
  const usedCodes = existingSkus.map(({ code }) => S2S(code))
  let number = 1
  return () => {
    while (usedCodes.includes(createSkuCode(wareCode, number))) number++
    return createSkuCode(wareCode, number++)
  }
}

const selectedOf = <Item extends Choice>(choices: Item[]) =>
  choices.filter(({ selected }) => selected)

const hasPrice = ({ buyprice, retailprice, orderprice }: Partial<PricedSku>) =>
  [buyprice, retailprice, orderprice].some((price) => S2F(price))

/**
 * Creates a SKU for each combination of the selected values. If `skus`, the rows on the page, or the ware already have
 * such a SKU, its id, code, barcode and prices stay. A SKU without any price gets the prices of the ware.
 */
export function makeSkus(
  ware: PricedWare,
  properties: Property[],
  skus: PricedSku[] = [],
): PricedSku[] {
  const existingSkus = [...skus, ...(ware.sku ?? [])]
  const createNextCode = createCodeCounter(S2S(ware.code), existingSkus)
  const warePrices = {
    buyprice: S2F(ware.buyprice),
    retailprice: S2F(ware.retailprice),
    orderprice: S2F(ware.orderprice),
  }

  const valuesByProperty = selectedOf(properties).map(({ props: values }) => selectedOf(values))
  return combineValues(valuesByProperty).map((values) => {
    const prop_value_id = values.map(({ id }) => id).join(',')
    const prop_value_name = values.map(({ name }) => name).join(',')
    const existingSku = existingSkus.find((sku) => sku.prop_value_id === prop_value_id)
    const sku = existingSku ?? { prop_value_id, prop_value_name, code: createNextCode() }
    return hasPrice(sku) ? { ...sku } : { ...sku, ...warePrices }
  })
}
