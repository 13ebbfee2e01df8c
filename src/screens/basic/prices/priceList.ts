import {
  getWarePrice,
  type Ware,
  type WarePrice,
  type WareSku,
  priceFields,
  priceIdField,
  joinPriceSteps,
  splitPriceSteps,
} from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { PRICE_TYPE_CLIENT, PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_STEP } from '@/core/constants'

/**
 * One entry of a ware's price list. It is the price of the ware or of one SKU, in one unit and of one type;
 * some types also have one for each customer or grade (`basic_id`).
 *
 * The form instead has typed prices as fields of the ware, and special prices as short lists. `initPrice` and
 * `makePrices` convert between the two.
 */
export interface PriceRow extends WarePrice {
  id?: number
}

/** A ware's prices in the form. Typed prices are text. */
export interface PricedWare extends Ware {
  price?: PriceRow[]
  sku?: PricedSku[]
  clientprice?: SpecialPrice[]
  clientkindprice?: SpecialPrice[]
}

/** The price for one customer, or for one grade of customers. */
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

const unitPriceFields = Object.entries(priceFields)
const skuPriceFields = unitPriceFields.slice(0, 3)
const specialPriceTypes = [PRICE_TYPE_STEP, PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_CLIENT]

/** The entries of one SKU, unit and price type. An empty `prop_value_id` stands for the ware itself. */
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

/** Replaces the special prices of a SKU of one type, in the base unit. */
export function setPropPrice(
  ware: PricedWare,
  prop_value_id: string,
  pricetype: number,
  prices: Partial<PriceRow>[],
) {
  const replacedRows = getWarePrices(ware, prop_value_id, 0, pricetype)
  const rows = prices.map((row) => ({ basic_id: 0, price: 0, ...row }))
  ware.price = [
    ...(ware.price ?? []).filter((row) => !replacedRows.includes(row)),
    ...rows.map((row) => ({ ...row, prop_value_id, unitno: 0, pricetype })),
  ]
}

/** All grades of customers with their prices; 0 if a grade has none. */
export const gradePrices = (grades: Grade[] = [], prices: SpecialPrice[] = []) =>
  grades.map(({ id, name, discount }) => {
    const gradePrice = prices.find(({ basic_id }) => S2I(basic_id) === S2I(id))
    return { basic_id: id, name, discount, price: gradePrice?.price ?? 0 }
  })

/** Reads the form's fields from the price list. */
export function initPrice(ware: PricedWare, grades: Grade[] = []) {
  const readPrices = (fields: typeof unitPriceFields, unitno: number, key = '') =>
    Object.fromEntries(
      fields.map(([field, type]) => [field, S2F(getWarePrice(ware, key, unitno, type))]),
    )

  return {
    ...readPrices(unitPriceFields, 0),
    ...splitPriceSteps(getWarePrice(ware, '', 0, PRICE_TYPE_STEP)),
    unit: (ware.unit ?? []).map((unit, index) => {
      const ownPriceFields = unitPriceFields.filter(([field]) => S2I(unit[priceIdField(field)]))
      return { ...unit, ...readPrices(ownPriceFields, index + 1) }
    }),
    clientkindprice: gradePrices(grades, getWarePrices(ware, '', 0, PRICE_TYPE_CLIENT_KIND)),
    clientprice: getWarePrices(ware, '', 0, PRICE_TYPE_CLIENT),
    sku: (ware.sku ?? []).map((sku) => ({
      ...sku,
      ...readPrices(skuPriceFields, 0, sku.prop_value_id),
    })),
  }
}

/** The additional units up to the first one without a name. The form always has at least two, which may be empty. */
export function unitsToSave({ unit = [] }: PricedWare) {
  const unnamed = unit.findIndex(({ unitname }) => !unitname)
  return unnamed < 0 ? unit : unit.slice(0, unnamed)
}

/**
 * Builds the price list from the form. Entries that existed before keep their ids. `pricetype` is the type of special
 * prices that the company uses.
 */
export function createPriceList(ware: PricedWare, pricetype?: number): PriceRow[] {
  const hasSkuPrices = S2I(ware.useprop) && S2I(ware.usepropprice)
  const rows = [
    ...unitsToSave(ware).flatMap((unit, index) => createUnitPrices(unit, index + 1)),
    ...createUnitPrices(ware, 0),
    ...(hasSkuPrices ? createSkuPrices(ware) : createSpecialPrices(ware, pricetype)),
  ]
  return makePriceID(rows, ware.price)
}

const createPriceRow = (
  prop_value_id: string,
  unitno: number,
  pricetype: number,
  basic_id: unknown,
  price: number | string,
): PriceRow => ({ prop_value_id, unitno, pricetype, basic_id: S2I(basic_id), price })

const hasPrice = ({ price }: PriceRow) => S2F(price) > 0

/** Price entries for what was typed into the price fields of a ware, a unit or a SKU. */
function createUnitPrices(source: object, unitno: number, key = '', fields = unitPriceFields) {
  const values = source as Record<string, unknown>
  return fields
    .map(([field, type]) => createPriceRow(key, unitno, type, 0, S2F(values[field])))
    .filter(hasPrice)
}

/** Repeats prices of the base unit for each additional unit, multiplied by its rate. */
function addUnitPrices({ unit = [] }: PricedWare, rows: PriceRow[]): PriceRow[] {
  const unitRows = unit.flatMap(({ unitname, unitrate }, index) => {
    if (!unitname) return []
    const rate = S2F(unitrate)
    return rows.map((row) => ({ ...row, unitno: index + 1, price: multiplyPrice(row, rate) }))
  })
  return [...rows, ...unitRows]
}

/** Quantity discounts are stored as "price,quantity,price,quantity,price". Only the prices are multiplied. */
function multiplyPrice({ pricetype, price }: PriceRow, rate: number) {
  if (pricetype !== PRICE_TYPE_STEP) return S2F(price) * rate
  const parts = String(price).split(',')
  const isQuantity = (index: number) => index % 2 === 1
  return parts.map((part, index) => (isQuantity(index) ? part : S2F(part) * rate)).join(',')
}

function createSpecialPrices(ware: PricedWare, pricetype?: number) {
  const toRows = (type: number, prices: SpecialPrice[] = []) =>
    prices.map(({ basic_id, price }) => createPriceRow('', 0, type, basic_id, S2F(price)))

  const rows = toRows(PRICE_TYPE_CLIENT, ware.clientprice)
  if (pricetype === PRICE_TYPE_STEP) {
    const stepquantity1 = S2I(ware.stepquantity1)
    const stepquantity2 = S2I(ware.stepquantity2)
    const steps = joinPriceSteps({ ...ware, stepquantity1, stepquantity2 })
    rows.push(createPriceRow('', 0, pricetype, 0, steps))
  }
  if (pricetype === PRICE_TYPE_CLIENT_KIND) rows.push(...toRows(pricetype, ware.clientkindprice))
  return rows.filter(hasPrice).flatMap((row) => addUnitPrices(ware, [row]))
}

/** Price entries of all SKUs: typed prices from the form, special prices from the existing price list. */
function createSkuPrices(ware: PricedWare): PriceRow[] {
  const skus = (ware.sku ?? []).filter(({ prop_value_id }) => prop_value_id)
  return skus.flatMap((sku) => {
    const key = sku.prop_value_id
    const specialRows = (ware.price ?? [])
      .filter((row) => row.prop_value_id === key && !S2I(row.unitno))
      .filter((row) => specialPriceTypes.includes(S2I(row.pricetype)))
      .map(({ pricetype, basic_id, price }) =>
        createPriceRow(key, 0, S2I(pricetype), basic_id, price),
      )
    return [
      ...addUnitPrices(ware, createUnitPrices(sku, 0, key, skuPriceFields)),
      ...specialRows.flatMap((row) => addUnitPrices(ware, [row])),
    ]
  })
}

const priceKey = ({ prop_value_id, unitno, pricetype, basic_id }: PriceRow) =>
  [S2S(prop_value_id), ...[unitno, pricetype, basic_id].map(S2I)].join('|')

function makePriceID(rows: PriceRow[], earlierRows: PriceRow[] = []): PriceRow[] {
  // If several entries have the same key, the first one wins.
  const ids = new Map(earlierRows.map((row) => [priceKey(row), row.id] as const).reverse())
  return rows.map((row) => ({ id: ids.get(priceKey(row)), ...row }))
}
