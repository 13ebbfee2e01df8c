import { getWarePrice, type Ware } from '@/trade'
import { findPrice } from '@/bill/rows/price'
import { goodsRow } from '@/bill/rows/row'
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

/** The kinds of prices that somebody is asked for, in their order, and who it is. */
export interface PriceRequest {
  track: string
  partner?: Basic
}

const retail = { track: String(c.PRICE_TYPE_RETAIL) }

/** What one unit of a ware costs, with the steps of a price that depends on the quantity. */
export function priceOf(
  ware: Basic,
  request: PriceRequest,
  sku: string,
  { unitno, unitrate }: Unit,
) {
  const line = { ware: ware as Ware, prop_value_id: sku, unitno, unitrate, quantity: 1 }
  const row = { ...goodsRow(), ...line }
  const { price, pricetype } = findPrice(row, request)
  const stepsOf = (key: string) => getWarePrice(row.ware, key, unitno, c.PRICE_TYPE_STEP)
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

/** The prices of all units of a ware, and of its SKUs where these have their own. */
export const priceRows = (ware: Basic, request: PriceRequest) =>
  [
    '',
    ...(ware.usepropprice ? skusOf(ware).map(({ prop_value_id }) => prop_value_id) : []),
  ].flatMap((sku) => unitsOf(ware).map((unit) => priceOf(ware, request, sku, unit)))
