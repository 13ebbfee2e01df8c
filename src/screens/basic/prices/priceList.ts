import {
  getWarePrice,
  type Ware,
  type WarePrice,
  type WareSku,
  type WareUnit,
  priceFields,
  priceIdField,
  parsePriceSteps,
} from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { PRICE_TYPE_CLIENT, PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_STEP } from '@/core/constants'

/**
 * One entry of a ware's price list: the price of the ware or of one SKU, for one unit and one price type. In prices for
 * one customer or customer grade, `basic_id` is the id of this customer or grade.
 *
 * In the form of a ware, most prices have fields of their own, such as `buyprice` or `clientprice`. Only the special
 * prices of SKUs are edited directly in the price list (`price`). `initPrice` fills the fields from the price list.
 * `createPriceList` creates the price list to save.
 */
export interface PriceRow extends WarePrice {
  id?: number
}

/** A ware whose prices are being edited. A price that the user has typed is a string. */
export interface PricedWare extends Ware {
  price?: PriceRow[]
  sku?: PricedSku[]
  clientprice?: SpecialPrice[]
  clientkindprice?: SpecialPrice[]
}

/** The price for the customer or customer grade with the id `basic_id`. */
export interface SpecialPrice {
  basic_id: number
  price: number | string
  name?: string
}

export interface PricedSku extends WareSku {
  id?: number
  code?: string
  barcode?: string
  orderno?: number
  buyprice?: number | string
  retailprice?: number | string
  orderprice?: number | string
}

export interface Grade {
  id: number
  name: string
  discount?: number
}

/** The value of `prop_value_id` in prices for the whole ware. */
export const WHOLE_WARE = ''
/** The value of `unitno` in prices for the base unit. Additional units are numbered from 1. */
export const BASE_UNIT = 0

type PriceField = [name: string, pricetype: number]
export const unitPriceFields: PriceField[] = Object.entries(priceFields)
export const skuPriceFields = unitPriceFields.filter(([field]) =>
  ['buyprice', 'retailprice', 'orderprice'].includes(field),
)

/** Returns the price list entries for a SKU (or `WHOLE_WARE`), a unit and a price type. */
export const getWarePrices = (
  { price = [] }: PricedWare,
  prop_value_id: string,
  unitno: number,
  pricetype: number,
) =>
  price.filter(
    (row) =>
      S2S(row.prop_value_id) === prop_value_id &&
      S2I(row.unitno) === unitno &&
      S2I(row.pricetype) === pricetype,
  )

/** Replaces a SKU's base-unit prices of one type, e.g. all its prices for individual customers. */
export function setPropPrice(
  ware: PricedWare,
  prop_value_id: string,
  pricetype: number,
  prices: Partial<PriceRow>[],
) {
  const replacedRows = getWarePrices(ware, prop_value_id, BASE_UNIT, pricetype)
  const keptRows = (ware.price ?? []).filter((row) => !replacedRows.includes(row))
  const defaults = { basic_id: 0, price: 0 }
  const newRows = prices.map((row) => ({
    ...defaults,
    ...row,
    prop_value_id,
    unitno: BASE_UNIT,
    pricetype,
  }))
  ware.price = [...keptRows, ...newRows]
}

/** Returns all customer grades with their prices. Grades that are missing in `prices` get the price 0. */
export const listGradePrices = (grades: Grade[] = [], prices: SpecialPrice[] = []) =>
  grades.map(({ id, name, discount }) => {
    const gradePrice = prices.find(({ basic_id }) => S2I(basic_id) === S2I(id))
    return { basic_id: id, name, discount, price: gradePrice?.price ?? 0 }
  })

/** Returns the normal prices by field name, without those for certain customers or quantities. */
function readPriceFields(
  ware: PricedWare,
  fields: PriceField[],
  unitno: number,
  skuKey = WHOLE_WARE,
) {
  const readPrice = (type: number) => S2F(getWarePrice(ware, skuKey, unitno, type))
  return Object.fromEntries(fields.map(([name, type]) => [name, readPrice(type)]))
}

/** Whether the price list contains this price of an additional unit. */
const hasPriceEntry = (unit: WareUnit, field: string) => !!S2I(unit[priceIdField(field)])

/**
 * Returns the additional units, e.g. a box, with their prices from the price list. Prices that are missing in the list
 * keep the value that the server has sent.
 */
const unitsWithPrices = (ware: PricedWare) =>
  (ware.unit ?? []).map((unit, index) => {
    const unitno = index + 1
    const fieldsWithEntry = unitPriceFields.filter(([name]) => hasPriceEntry(unit, name))
    return { ...unit, ...readPriceFields(ware, fieldsWithEntry, unitno) }
  })

const skusWithPrices = (ware: PricedWare) =>
  (ware.sku ?? []).map((sku) => ({
    ...sku,
    ...readPriceFields(ware, skuPriceFields, BASE_UNIT, sku.prop_value_id),
  }))

/** Returns the form's price fields, filled in from the ware's price list. */
export function initPrice(ware: PricedWare, grades: Grade[] = []) {
  const priceSteps = getWarePrice(ware, WHOLE_WARE, BASE_UNIT, PRICE_TYPE_STEP)
  const customerPrices = getWarePrices(ware, WHOLE_WARE, BASE_UNIT, PRICE_TYPE_CLIENT)
  const pricesByGrade = getWarePrices(ware, WHOLE_WARE, BASE_UNIT, PRICE_TYPE_CLIENT_KIND)
  return {
    ...readPriceFields(ware, unitPriceFields, BASE_UNIT),
    ...parsePriceSteps(priceSteps),
    unit: unitsWithPrices(ware),
    clientkindprice: listGradePrices(grades, pricesByGrade),
    clientprice: customerPrices,
    sku: skusWithPrices(ware),
  }
}
