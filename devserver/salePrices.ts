import { getWarePrice, type Ware } from '@/trade'
import { findPrice } from '@/bill/rows/price'
import { createGoodsRow } from '@/bill/rows/row'
import { S2F } from '@/core/comDriver'
import * as c from '@/core/constants'
import type { Basic } from '@/server/contract'

export interface Unit {
  unitno: number
  unitname: string
  unitrate: number
  saleunit?: number
  barcode?: string
}

/** All units of a ware, the base unit first. */
export function unitsOf({ unitname, barcode, saleunit, unit }: Basic): Unit[] {
  const base = { unitno: 0, unitname, unitrate: 1, saleunit, barcode } as Unit
  return [base, ...((unit ?? []) as Unit[])]
}

export const skusOf = ({ useprop, sku }: Basic) =>
  ((useprop && sku) || []) as { prop_value_id: string; prop_value_name: string; code: string }[]

/**
 * Which price applies. `track` lists the price types to try, in this order; `partner` is the customer or
 * supplier.
 */
export interface PriceRequest {
  track: string
  partner?: Basic
}

const retail = { track: String(c.PRICE_TYPE_RETAIL) }

/** The price of one unit of a ware. If it depends on the quantity, `pricedetail` lists the steps. */
export function priceOf(
  ware: Basic,
  request: PriceRequest,
  sku: string,
  { unitno, unitrate }: Unit,
) {
  const line = { ware: ware as Ware, prop_value_id: sku, unitno, unitrate, quantity: 1 }
  const row = { ...createGoodsRow(), ...line }
  const { price, pricetype } = findPrice(row, request)
  const stepsOf = (skuId: string) => getWarePrice(row.ware, skuId, unitno, c.PRICE_TYPE_STEP)
  // The SKU's own steps or, if it has none, those of the ware.
  const steps = pricetype === c.PRICE_TYPE_STEP && [sku, ''].map(stepsOf).find(S2F)
  return {
    prop_value_id: sku,
    unitno,
    clientprice: price,
    retailprice: findPrice(row, retail).price,
    pricetype,
    pricedetail: String(steps || ''),
  }
}

/** The prices of all units of a ware, and also of each SKU if SKUs have their own prices. */
export function priceRows(ware: Basic, request: PriceRequest) {
  const pricedSkus = ware.usepropprice ? skusOf(ware).map(({ prop_value_id }) => prop_value_id) : []
  return ['', ...pricedSkus].flatMap((sku) =>
    unitsOf(ware).map((unit) => priceOf(ware, request, sku, unit)),
  )
}
