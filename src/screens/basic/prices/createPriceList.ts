import { joinPriceSteps } from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { PRICE_TYPE_CLIENT, PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_STEP } from '@/core/constants'
import {
  BASE_UNIT,
  skuPriceFields,
  unitPriceFields,
  WHOLE_WARE,
  type PricedWare,
  type PriceRow,
  type SpecialPrice,
} from './priceList'

const specialPriceTypes = [PRICE_TYPE_STEP, PRICE_TYPE_CLIENT_KIND, PRICE_TYPE_CLIENT]

/** Returns the additional units that the user has filled in: all before the first one without a name. */
export function unitsToSave({ unit = [] }: PricedWare) {
  const firstGap = unit.findIndex(({ unitname }) => !unitname)
  const hasGap = firstGap >= 0
  return hasGap ? unit.slice(0, firstGap) : unit
}

/**
 * Creates the price list of a ware from the fields of the form. Existing entries keep their ids. `pricetype` tells
 * whether the company has special prices by quantity or by customer grade.
 */
export function createPriceList(ware: PricedWare, pricetype?: number): PriceRow[] {
  const hasSkus = S2I(ware.useprop)
  const hasPricePerSku = hasSkus && S2I(ware.usepropprice)
  const unitRows = unitsToSave(ware).flatMap((unit, index) =>
    createNormalPriceRows(unit, index + 1),
  )
  const wareRows = createNormalPriceRows(ware, BASE_UNIT)
  const otherRows = hasPricePerSku
    ? createSkuPriceRows(ware)
    : createSpecialPriceRows(ware, pricetype)
  return makePriceID([...unitRows, ...wareRows, ...otherRows], ware.price)
}

const hasPrice = ({ price }: PriceRow) => S2F(price) > 0

/**
 * Creates price list entries from fields with normal prices, such as `buyprice`. `source` is a ware, an additional unit
 * or a SKU. Empty fields get no entry.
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

/** Converts base-unit prices to the additional units: a box of 12 costs 12 times as much as a single piece. */
function createUnitPriceRows({ unit = [] }: PricedWare, rows: PriceRow[]): PriceRow[] {
  const numberedUnits = unit.map((entry, index) => ({ ...entry, unitno: index + 1 }))
  const namedUnits = numberedUnits.filter(({ unitname }) => unitname)
  return namedUnits.flatMap(({ unitno, unitrate }) =>
    rows.map((row) => ({ ...row, unitno, price: multiplyPrice(row, S2F(unitrate)) })),
  )
}

/** Inserts after each row its prices for the additional units, e.g. for a box. */
const addUnitPricesToEachRow = (ware: PricedWare, rows: PriceRow[]) =>
  rows.flatMap((row) => [row, ...createUnitPriceRows(ware, [row])])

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

/**
 * Creates price list entries for the special prices that apply to all SKUs: those for individual customers, and those
 * of the type `pricetype` (by quantity or by customer grade).
 */
function createSpecialPriceRows(ware: PricedWare, pricetype?: number) {
  const rows = createCustomerPriceRows(PRICE_TYPE_CLIENT, ware.clientprice)
  if (pricetype === PRICE_TYPE_STEP) rows.push(createStepPriceRow(ware))
  if (pricetype === PRICE_TYPE_CLIENT_KIND)
    rows.push(...createCustomerPriceRows(pricetype, ware.clientkindprice))
  return addUnitPricesToEachRow(ware, rows.filter(hasPrice))
}

/** Creates price list entries for the prices of individual customers or customer grades. */
const createCustomerPriceRows = (pricetype: number, prices: SpecialPrice[] = []): PriceRow[] =>
  prices.map(({ basic_id, price }) => ({
    prop_value_id: WHOLE_WARE,
    unitno: BASE_UNIT,
    pricetype,
    basic_id: S2I(basic_id),
    price: S2F(price),
  }))

/** Creates the price list entry for prices that depend on the quantity. The quantities are saved as whole numbers. */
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

function createSkuPriceRows(ware: PricedWare): PriceRow[] {
  const skus = (ware.sku ?? []).filter(({ prop_value_id }) => prop_value_id)
  return skus.flatMap((sku) => {
    const skuKey = sku.prop_value_id
    const normalRows = createNormalPriceRows(sku, BASE_UNIT, skuKey, skuPriceFields)
    const specialRows = copySpecialPriceRows(ware, skuKey)
    return [
      ...normalRows,
      ...createUnitPriceRows(ware, normalRows),
      ...addUnitPricesToEachRow(ware, specialRows),
    ]
  })
}

/**
 * Returns the special prices of a SKU, e.g. those for individual customers. The user edits these prices directly in the
 * ware's price list, so they are copied from there.
 */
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

/** Identifies what a price is for. Ids cannot be used for this, because new entries have none. */
const priceKey = ({ prop_value_id, unitno, pricetype, basic_id }: PriceRow) =>
  [S2S(prop_value_id), S2I(unitno), S2I(pricetype), S2I(basic_id)].join('|')

/**
 * Gives each entry the id of the entry in `earlierRows` for the same SKU, unit, price type and customer. If there are
 * several, the first one counts.
 */
function makePriceID(rows: PriceRow[], earlierRows: PriceRow[] = []): PriceRow[] {
  const earlierIds = new Map<string, number | undefined>()
  for (const row of earlierRows) {
    const key = priceKey(row)
    const isFirstWithKey = !earlierIds.has(key)
    if (isFirstWithKey) earlierIds.set(key, row.id)
  }
  return rows.map((row) => ({ ...row, id: earlierIds.get(priceKey(row)) }))
}
