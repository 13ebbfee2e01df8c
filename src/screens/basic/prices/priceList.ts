import {
  getWarePrice,
  type Ware,
  type WarePrice,
  type WareSku,
  priceFields,
  priceIdField,
  joinPriceSteps,
  parsePriceSteps,
} from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { PRICE_TYPE_CLIENT, PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_STEP } from '@/core/constants'

/**
 * One entry of a ware's price list: the price of the ware or of one SKU, for one unit and one price type. If the price
 * is only for a customer or a grade of customers, `basic_id` is its id.
 *
 * The form has no such list. There, each unit and SKU has fields such as `buyprice`, and special prices have lists of
 * their own. `initPrice` reads the price list into the form, and `createPriceList` creates it again for saving.
 */
export interface PriceRow extends WarePrice {
  id?: number
}

/** A ware with its prices as they are in the form. A price that the user has typed is a string. */
export interface PricedWare extends Ware {
  price?: PriceRow[]
  sku?: PricedSku[]
  clientprice?: SpecialPrice[]
  clientkindprice?: SpecialPrice[]
}

/** The price for one customer or one grade of customers, whose id is `basic_id`. */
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

/** The value of `prop_value_id` in prices that are not for a single SKU. */
const WHOLE_WARE = ''
/** The value of `unitno` in prices for the base unit. Additional units are numbered from 1. */
export const BASE_UNIT = 0

/** The price fields of a unit, and those of a SKU. Each is a pair of the field's name and its price type. */
const unitPriceFields = Object.entries(priceFields)
const skuPriceFields = unitPriceFields.filter(([field]) =>
  ['buyprice', 'retailprice', 'orderprice'].includes(field),
)
const specialPriceTypes = [PRICE_TYPE_STEP, PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_CLIENT]

/** Returns the price list's entries for one SKU, unit and price type. For the ware itself, `prop_value_id` is empty. */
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

/** Replaces the special prices that a SKU has for one price type. They are prices for the base unit. */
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

/** Returns all grades of customers, each with its price from `prices`, or 0 if there is none. */
export const gradePrices = (grades: Grade[] = [], prices: SpecialPrice[] = []) =>
  grades.map(({ id, name, discount }) => {
    const gradePrice = prices.find(({ basic_id }) => S2I(basic_id) === S2I(id))
    return { basic_id: id, name, discount, price: gradePrice?.price ?? 0 }
  })

/** Returns the price fields of the form, with the prices from the ware's price list. */
export function initPrice(ware: PricedWare, grades: Grade[] = []) {
  const readPrices = (fields: typeof unitPriceFields, unitno: number, key = WHOLE_WARE) =>
    Object.fromEntries(
      fields.map(([field, type]) => [field, S2F(getWarePrice(ware, key, unitno, type))]),
    )

  const units = (ware.unit ?? []).map((unit, index) => {
    // Without a price id, the unit has no price of its own for this field. The field then stays as the server sent it.
    const ownPriceFields = unitPriceFields.filter(([field]) => S2I(unit[priceIdField(field)]))
    return { ...unit, ...readPrices(ownPriceFields, index + 1) }
  })
  const skus = (ware.sku ?? []).map((sku) => ({
    ...sku,
    ...readPrices(skuPriceFields, BASE_UNIT, sku.prop_value_id),
  }))
  const specialPricesOf = (type: number) => getWarePrices(ware, WHOLE_WARE, BASE_UNIT, type)
  const priceSteps = getWarePrice(ware, WHOLE_WARE, BASE_UNIT, PRICE_TYPE_STEP)
  return {
    ...readPrices(unitPriceFields, BASE_UNIT),
    ...parsePriceSteps(priceSteps),
    unit: units,
    clientkindprice: gradePrices(grades, specialPricesOf(PRICE_TYPE_CLIENT_KIND)),
    clientprice: specialPricesOf(PRICE_TYPE_CLIENT),
    sku: skus,
  }
}

/** Returns the additional units that the user has filled in: all before the first one without a name. */
export function unitsToSave({ unit = [] }: PricedWare) {
  const firstUnnamed = unit.findIndex(({ unitname }) => !unitname)
  return firstUnnamed < 0 ? unit : unit.slice(0, firstUnnamed)
}

/**
 * Creates the price list from the fields of the form. Entries that existed before keep their ids. `pricetype` is the
 * type of special prices that the company uses: by grade or by quantity.
 */
export function createPriceList(ware: PricedWare, pricetype?: number): PriceRow[] {
  const hasSkuPrices = S2I(ware.useprop) && S2I(ware.usepropprice)
  const rows = [
    ...unitsToSave(ware).flatMap((unit, index) => createNormalPriceRows(unit, index + 1)),
    ...createNormalPriceRows(ware, BASE_UNIT),
    ...(hasSkuPrices ? createSkuPriceRows(ware) : createSpecialPriceRows(ware, pricetype)),
  ]
  return makePriceID(rows, ware.price)
}

const createPriceRow = (
  prop_value_id: string,
  unitno: number,
  pricetype: number,
  price: number | string,
  basic_id: unknown = 0,
): PriceRow => ({ prop_value_id, unitno, pricetype, basic_id: S2I(basic_id), price })

const hasPrice = ({ price }: PriceRow) => S2F(price) > 0

/** Creates the entries for the filled-in price fields of `source`, which is a ware, an additional unit or a SKU. */
function createNormalPriceRows(
  source: object,
  unitno: number,
  key = WHOLE_WARE,
  fields = unitPriceFields,
) {
  const values = source as Record<string, unknown>
  return fields
    .map(([field, type]) => createPriceRow(key, unitno, type, S2F(values[field])))
    .filter(hasPrice)
}

/**
 * Returns the given entries, followed by the same entries for each additional unit. Their prices are multiplied: a box
 * of 12 costs 12 times as much as a single piece.
 */
function addUnitPrices({ unit = [] }: PricedWare, rows: PriceRow[]): PriceRow[] {
  const unitRows = unit.flatMap(({ unitname, unitrate }, index) => {
    if (!unitname) return []
    const rate = S2F(unitrate)
    return rows.map((row) => ({ ...row, unitno: index + 1, price: multiplyPrice(row, rate) }))
  })
  return [...rows, ...unitRows]
}

/** Multiplies a price. Prices by quantity are a text, "price,quantity,price,quantity,price": the quantities stay. */
function multiplyPrice({ pricetype, price }: PriceRow, rate: number) {
  if (pricetype !== PRICE_TYPE_STEP) return S2F(price) * rate
  const parts = String(price).split(',')
  const isQuantity = (index: number) => index % 2 === 1
  return parts.map((part, index) => (isQuantity(index) ? part : S2F(part) * rate)).join(',')
}

/** Creates the entries for the special prices of the whole ware. */
function createSpecialPriceRows(ware: PricedWare, pricetype?: number) {
  const toRows = (type: number, prices: SpecialPrice[] = []) =>
    prices.map(({ basic_id, price }) =>
      createPriceRow(WHOLE_WARE, BASE_UNIT, type, S2F(price), basic_id),
    )

  const rows = toRows(PRICE_TYPE_CLIENT, ware.clientprice)
  if (pricetype === PRICE_TYPE_STEP) {
    // The quantities are rounded down to whole numbers.
    const stepquantity1 = S2I(ware.stepquantity1)
    const stepquantity2 = S2I(ware.stepquantity2)
    const steps = joinPriceSteps({ ...ware, stepquantity1, stepquantity2 })
    rows.push(createPriceRow(WHOLE_WARE, BASE_UNIT, pricetype, steps))
  }
  if (pricetype === PRICE_TYPE_CLIENT_KIND) rows.push(...toRows(pricetype, ware.clientkindprice))
  return rows.filter(hasPrice).flatMap((row) => addUnitPrices(ware, [row]))
}

/**
 * Creates the entries for the prices of all SKUs. The normal prices are fields of the SKUs. The special prices are
 * copied from the existing price list, where `setPropPrice` has stored them.
 */
function createSkuPriceRows(ware: PricedWare): PriceRow[] {
  const skus = (ware.sku ?? []).filter(({ prop_value_id }) => prop_value_id)
  return skus.flatMap((sku) => {
    const key = sku.prop_value_id
    const normalRows = createNormalPriceRows(sku, BASE_UNIT, key, skuPriceFields)
    const specialRows = copySpecialPriceRows(ware, key)
    return [
      ...addUnitPrices(ware, normalRows),
      ...specialRows.flatMap((row) => addUnitPrices(ware, [row])),
    ]
  })
}

/** Copies the special prices of the SKU `key` from the existing price list. */
function copySpecialPriceRows(ware: PricedWare, key: string): PriceRow[] {
  return (ware.price ?? [])
    .filter((row) => row.prop_value_id === key && S2I(row.unitno) === BASE_UNIT)
    .filter((row) => specialPriceTypes.includes(S2I(row.pricetype)))
    .map(({ pricetype, basic_id, price }) =>
      createPriceRow(key, BASE_UNIT, S2I(pricetype), price, basic_id),
    )
}

/** Identifies what a price is for. The id of an entry cannot be used, as new entries have none. */
const priceKey = ({ prop_value_id, unitno, pricetype, basic_id }: PriceRow) =>
  [S2S(prop_value_id), S2I(unitno), S2I(pricetype), S2I(basic_id)].join('|')

/** Gives each entry the id of the earlier entry for the same price. If there are several, the first one counts. */
function makePriceID(rows: PriceRow[], earlierRows: PriceRow[] = []): PriceRow[] {
  const ids = new Map<string, number | undefined>()
  for (const row of earlierRows) {
    const key = priceKey(row)
    if (!ids.has(key)) ids.set(key, row.id)
  }
  return rows.map((row) => ({ ...row, id: ids.get(priceKey(row)) }))
}
