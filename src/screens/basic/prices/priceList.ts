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

/** The name of a field with a price, such as `buyprice`, and its price type. */
type PriceField = [name: string, pricetype: number]
const unitPriceFields: PriceField[] = Object.entries(priceFields)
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

/**
 * Replaces the special prices that a SKU has for one price type, e.g. those for single customers. They are prices for
 * the base unit.
 */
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

/** Looks up the normal prices of the ware or of one SKU. Returns an object with the given fields. */
function readPriceFields(
  ware: PricedWare,
  fields: PriceField[],
  unitno: number,
  skuKey = WHOLE_WARE,
) {
  const readPrice = (type: number) => S2F(getWarePrice(ware, skuKey, unitno, type))
  return Object.fromEntries(fields.map(([name, type]) => [name, readPrice(type)]))
}

/** Returns the additional units, with the prices that the price list has for them. */
const fillUnitPrices = (ware: PricedWare) =>
  (ware.unit ?? []).map((unit, index) => {
    // A field without a price id has no entry in the price list. It keeps the value that the server has sent.
    const listedFields = unitPriceFields.filter(([name]) => S2I(unit[priceIdField(name)]))
    const unitno = index + 1
    return { ...unit, ...readPriceFields(ware, listedFields, unitno) }
  })

const fillSkuPrices = (ware: PricedWare) =>
  (ware.sku ?? []).map((sku) => ({
    ...sku,
    ...readPriceFields(ware, skuPriceFields, BASE_UNIT, sku.prop_value_id),
  }))

/** Returns the fields of the form that contain prices, filled in from the ware's price list. */
export function initPrice(ware: PricedWare, grades: Grade[] = []) {
  const priceSteps = getWarePrice(ware, WHOLE_WARE, BASE_UNIT, PRICE_TYPE_STEP)
  const customerPrices = getWarePrices(ware, WHOLE_WARE, BASE_UNIT, PRICE_TYPE_CLIENT)
  const pricesByGrade = getWarePrices(ware, WHOLE_WARE, BASE_UNIT, PRICE_TYPE_CLIENT_KIND)
  return {
    ...readPriceFields(ware, unitPriceFields, BASE_UNIT),
    ...parsePriceSteps(priceSteps),
    unit: fillUnitPrices(ware),
    clientkindprice: gradePrices(grades, pricesByGrade),
    clientprice: customerPrices,
    sku: fillSkuPrices(ware),
  }
}

/** Returns the additional units that the user has filled in: all before the first one without a name. */
export function unitsToSave({ unit = [] }: PricedWare) {
  const firstUnnamed = unit.findIndex(({ unitname }) => !unitname)
  return firstUnnamed < 0 ? unit : unit.slice(0, firstUnnamed)
}

/**
 * Creates the price list from the fields of the form. Entries that existed before keep their ids. `pricetype` tells
 * which special prices the company uses: prices by the customer's grade, or prices by the ordered quantity.
 */
export function createPriceList(ware: PricedWare, pricetype?: number): PriceRow[] {
  const hasSkus = S2I(ware.useprop)
  const hasPricePerSku = hasSkus && S2I(ware.usepropprice)
  const rows = [
    ...unitsToSave(ware).flatMap((unit, index) => createNormalPriceRows(unit, index + 1)),
    ...createNormalPriceRows(ware, BASE_UNIT),
    ...(hasPricePerSku ? createSkuPriceRows(ware) : createSpecialPriceRows(ware, pricetype)),
  ]
  return makePriceID(rows, ware.price)
}

const hasPrice = ({ price }: PriceRow) => S2F(price) > 0

/**
 * Creates the price list's entries for the normal prices of `source`, which is a ware, an additional unit or a SKU.
 * Empty price fields get no entry.
 */
function createNormalPriceRows(
  source: object,
  unitno: number,
  prop_value_id = WHOLE_WARE,
  fields = unitPriceFields,
) {
  const values = source as Record<string, unknown>
  const rows = fields.map(([name, pricetype]) => {
    const price = S2F(values[name])
    return { prop_value_id, unitno, pricetype, basic_id: 0, price }
  })
  return rows.filter(hasPrice)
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

/** Like `addUnitPrices`, but the entries for the additional units follow directly after each entry. */
const addUnitPricesToEach = (ware: PricedWare, rows: PriceRow[]) =>
  rows.flatMap((row) => addUnitPrices(ware, [row]))

/**
 * Multiplies a price. A price that depends on the quantity is a text such as "10,12,9,48,8": each price is followed by
 * the quantity from which the next price applies. Only the prices in this text are multiplied.
 */
function multiplyPrice({ pricetype, price }: PriceRow, rate: number) {
  if (pricetype !== PRICE_TYPE_STEP) return S2F(price) * rate
  const parts = String(price).split(',')
  const multipliedParts = parts.map((part, index) => {
    const isQuantity = index % 2 === 1
    return isQuantity ? part : S2F(part) * rate
  })
  return multipliedParts.join(',')
}

/** Creates the entries for prices of the whole ware that apply only to certain customers or quantities. */
function createSpecialPriceRows(ware: PricedWare, pricetype?: number) {
  const rows = createCustomerPriceRows(PRICE_TYPE_CLIENT, ware.clientprice)
  if (pricetype === PRICE_TYPE_STEP) rows.push(createStepPriceRow(ware))
  if (pricetype === PRICE_TYPE_CLIENT_KIND)
    rows.push(...createCustomerPriceRows(pricetype, ware.clientkindprice))
  return addUnitPricesToEach(ware, rows.filter(hasPrice))
}

/** Creates the entries for the prices of single customers or of grades of customers. */
const createCustomerPriceRows = (pricetype: number, prices: SpecialPrice[] = []): PriceRow[] =>
  prices.map(({ basic_id, price }) => ({
    prop_value_id: WHOLE_WARE,
    unitno: BASE_UNIT,
    pricetype,
    basic_id: S2I(basic_id),
    price: S2F(price),
  }))

/** Creates the entry for the price that depends on the quantity. Its quantities are saved as whole numbers. */
function createStepPriceRow(ware: PricedWare): PriceRow {
  const stepquantity1 = S2I(ware.stepquantity1)
  const stepquantity2 = S2I(ware.stepquantity2)
  return {
    prop_value_id: WHOLE_WARE,
    unitno: BASE_UNIT,
    pricetype: PRICE_TYPE_STEP,
    basic_id: 0,
    price: joinPriceSteps({ ...ware, stepquantity1, stepquantity2 }),
  }
}

/**
 * Creates the entries for the prices of all SKUs. The normal prices are fields of the SKUs. The special prices, e.g.
 * those for single customers, are copied from the existing price list, where the page for the SKUs has stored them.
 */
function createSkuPriceRows(ware: PricedWare): PriceRow[] {
  const skus = (ware.sku ?? []).filter(({ prop_value_id }) => prop_value_id)
  return skus.flatMap((sku) => {
    const skuKey = sku.prop_value_id
    const normalRows = createNormalPriceRows(sku, BASE_UNIT, skuKey, skuPriceFields)
    const specialRows = copySpecialPriceRows(ware, skuKey)
    return [...addUnitPrices(ware, normalRows), ...addUnitPricesToEach(ware, specialRows)]
  })
}

/** Copies a SKU's prices for certain customers or quantities from the existing price list. */
function copySpecialPriceRows(ware: PricedWare, skuKey: string): PriceRow[] {
  const specialRows = (ware.price ?? []).filter(
    ({ prop_value_id, unitno, pricetype }) =>
      prop_value_id === skuKey &&
      S2I(unitno) === BASE_UNIT &&
      specialPriceTypes.includes(S2I(pricetype)),
  )
  return specialRows.map(({ pricetype, basic_id, price }) => ({
    prop_value_id: skuKey,
    unitno: BASE_UNIT,
    pricetype: S2I(pricetype),
    basic_id: S2I(basic_id),
    price,
  }))
}

/** Identifies what a price is for. The id of an entry cannot be used, as new entries have none. */
const priceKey = ({ prop_value_id, unitno, pricetype, basic_id }: PriceRow) =>
  [S2S(prop_value_id), S2I(unitno), S2I(pricetype), S2I(basic_id)].join('|')

/**
 * Gives each entry the id of the earlier entry for the same SKU, unit, price type and customer. If there are several
 * earlier entries, the first one counts.
 */
function makePriceID(rows: PriceRow[], earlierRows: PriceRow[] = []): PriceRow[] {
  const ids = new Map<string, number | undefined>()
  for (const row of earlierRows) {
    const key = priceKey(row)
    if (!ids.has(key)) ids.set(key, row.id)
  }
  return rows.map((row) => ({ ...row, id: ids.get(priceKey(row)) }))
}
