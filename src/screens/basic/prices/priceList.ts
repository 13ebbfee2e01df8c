import {
  getWarePrice,
  type Ware,
  type WarePrice,
  type WareSku,
  priceFields,
  priceIdField,
  joinSteps,
  splitSteps,
} from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { PRICE_TYPE_CLIENT, PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_STEP } from '@/core/constants'

/**
 * All prices of a ware are one list of rows: each for the ware or one of its SKUs, in a unit, of a kind,
 * and for some kinds for one customer or grade. A form shows them as members of the ware, and its
 * special prices as short lists.
 */
export interface PriceRow extends WarePrice {
  id?: number
}

/** What the form of a ware holds of its prices. What is typed is text. */
export interface PricedWare extends Ware {
  price?: PriceRow[]
  sku?: PricedSku[]
  clientprice?: SpecialPrice[]
  clientkindprice?: SpecialPrice[]
}

/** The price of a customer or of a grade of customers. */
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

const typedPriceFields = Object.entries(priceFields)
const skuPriceFields = typedPriceFields.slice(0, 3)
const specialPriceTypes = [PRICE_TYPE_STEP, PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_CLIENT]

/** The rows of a SKU, or under the empty key of the ware itself, in one unit and of one kind. */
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

/** Gives a SKU, in its base unit, other prices of a special kind. */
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

/** All grades of customers with their prices, 0 where there is none. */
export const gradePrices = (grades: Grade[] = [], prices: SpecialPrice[] = []) =>
  grades.map(({ id, name, discount }) => {
    const gradePrice = prices.find(({ basic_id }) => S2I(basic_id) === S2I(id))
    return { basic_id: id, name, discount, price: gradePrice?.price ?? 0 }
  })

/** The members that a ware's price list fills when its form opens. */
export function initPrice(ware: PricedWare, grades: Grade[] = []) {
  const readPrices = (fields: typeof typedPriceFields, unitno: number, key = '') =>
    Object.fromEntries(
      fields.map(([field, type]) => [field, S2F(getWarePrice(ware, key, unitno, type))]),
    )

  return {
    ...readPrices(typedPriceFields, 0),
    ...splitSteps(getWarePrice(ware, '', 0, PRICE_TYPE_STEP)),
    unit: (ware.unit ?? []).map((unit, place) => {
      const unitPriceFields = typedPriceFields.filter(([field]) => S2I(unit[priceIdField(field)]))
      return { ...unit, ...readPrices(unitPriceFields, place + 1) }
    }),
    clientkindprice: gradePrices(grades, getWarePrices(ware, '', 0, PRICE_TYPE_CLIENT_KIND)),
    clientprice: getWarePrices(ware, '', 0, PRICE_TYPE_CLIENT),
    sku: (ware.sku ?? []).map((sku) => ({
      ...sku,
      ...readPrices(skuPriceFields, 0, sku.prop_value_id),
    })),
  }
}

/** The further units that a ware really has: those before the first one without a name. */
export function unitsOf({ unit = [] }: PricedWare) {
  const unnamed = unit.findIndex(({ unitname }) => !unitname)
  return unnamed < 0 ? unit : unit.slice(0, unnamed)
}

/**
 * The whole price list as the form of a ware holds it. A row that was there before keeps its id.
 * `pricetype` is the kind of special price that the company works with.
 */
export function makePrices(ware: PricedWare, pricetype?: number): PriceRow[] {
  const rows = [
    ...unitsOf(ware).flatMap((unit, place) => typedPrices(unit, place + 1)),
    ...typedPrices(ware, 0),
    ...(S2I(ware.useprop) && S2I(ware.usepropprice)
      ? skuPrices(ware)
      : specialPrices(ware, pricetype)),
  ]
  return makePriceID(rows, ware.price)
}

const priceRow = (
  prop_value_id: string,
  unitno: number,
  pricetype: number,
  basic_id: unknown,
  price: number | string,
): PriceRow => ({ prop_value_id, unitno, pricetype, basic_id: S2I(basic_id), price })

const hasPrice = ({ price }: PriceRow) => S2F(price) > 0

const typedPrices = (holder: object, unitno: number, key = '', fields = typedPriceFields) =>
  fields
    .map(([field, type]) =>
      priceRow(key, unitno, type, 0, S2F((holder as Record<string, unknown>)[field])),
    )
    .filter(hasPrice)

/** Rows in the base unit, then the same in each further unit that has a name, by its rate. */
const addUnitPrices = ({ unit = [] }: PricedWare, rows: PriceRow[]) => [
  ...rows,
  ...unit.flatMap(({ unitname, unitrate }, place) =>
    unitname
      ? rows.map((row) => ({ ...row, unitno: place + 1, price: multiplyPrice(row, S2F(unitrate)) }))
      : [],
  ),
]

/** Of steps only the prices are multiplied: they stand between the quantities. */
const multiplyPrice = ({ pricetype, price }: PriceRow, rate: number) =>
  pricetype === PRICE_TYPE_STEP
    ? String(price)
        .split(',')
        .map((part, place) => (place % 2 ? part : S2F(part) * rate))
        .join(',')
    : S2F(price) * rate

function specialPrices(ware: PricedWare, pricetype?: number) {
  const toRows = (type: number, prices: SpecialPrice[] = []) =>
    prices.map(({ basic_id, price }) => priceRow('', 0, type, basic_id, S2F(price)))

  const rows = toRows(PRICE_TYPE_CLIENT, ware.clientprice)
  if (pricetype === PRICE_TYPE_STEP) {
    const stepquantity1 = S2I(ware.stepquantity1)
    const stepquantity2 = S2I(ware.stepquantity2)
    const steps = joinSteps({ ...ware, stepquantity1, stepquantity2 })
    rows.push(priceRow('', 0, pricetype, 0, steps))
  }
  if (pricetype === PRICE_TYPE_CLIENT_KIND) rows.push(...toRows(pricetype, ware.clientkindprice))
  return rows.filter(hasPrice).flatMap((row) => addUnitPrices(ware, [row]))
}

/** The prices of all SKUs: those typed, and the special ones that the list holds of them. */
const skuPrices = (ware: PricedWare) =>
  (ware.sku ?? [])
    .filter(({ prop_value_id }) => prop_value_id)
    .flatMap((sku) => {
      const key = sku.prop_value_id
      const specialRows = (ware.price ?? []).filter(
        (row) =>
          row.prop_value_id === key &&
          !S2I(row.unitno) &&
          specialPriceTypes.includes(S2I(row.pricetype)),
      )
      return [
        ...addUnitPrices(ware, typedPrices(sku, 0, key, skuPriceFields)),
        ...specialRows.flatMap(({ pricetype, basic_id, price }) =>
          addUnitPrices(ware, [priceRow(key, 0, S2I(pricetype), basic_id, price)]),
        ),
      ]
    })

const priceKey = ({ prop_value_id, unitno, pricetype, basic_id }: PriceRow) =>
  [S2S(prop_value_id), ...[unitno, pricetype, basic_id].map(S2I)].join('|')

function makePriceID(rows: PriceRow[], earlierRows: PriceRow[] = []): PriceRow[] {
  // Of rows with the same key the first one counts.
  const ids = new Map(earlierRows.map((row) => [priceKey(row), row.id] as const).reverse())
  return rows.map((row) => ({ id: ids.get(priceKey(row)), ...row }))
}
