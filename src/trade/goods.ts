import { F2F, F2S, S2I, S2S } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'

/** A unit in which goods are sold, such as a box. The base unit, such as a bottle, is described in the ware itself. */
export interface WareUnit {
  unitno: number
  unitname: string
  unitrate: number
  barcode?: string
  saleunit?: number
  /** Same as `saleunit`. `formatWare` sets this field, but no page reads it. */
  selected?: number
  /** 0 if `limitorderunit` excludes this unit. `formatWare` sets this field, but no page reads it. */
  show?: number
  [price: string]: unknown
}

export interface WarePrice {
  prop_value_id: string
  unitno: number
  pricetype: number
  basic_id: number
  /** A number, or a text if the price depends on the ordered quantity (see `priceSteps.ts`). */
  price: number | string
}

export interface WareSku {
  prop_value_id: string
  prop_value_name: string
}

export interface Ware {
  id?: number
  name?: string
  code?: string
  /** 1 if the ware has several SKUs. */
  useprop?: number
  /** 1 if the ware has batches with production dates. */
  uselifeactive?: number
  unitname?: string
  barcode?: string
  saleunit?: number
  limitorderunit?: number
  image?: { imagepath: string }[]
  imagepath?: string
  unit?: WareUnit[]
  price?: WarePrice[]
  prop?: unknown[]
  sku?: WareSku[]
  [field: string]: unknown
}

const baseUnitFields = [
  'unitname',
  'barcode',
  'saleunit',
  'buypriceid',
  'salepriceid1',
  'salepriceid2',
  'salepriceid3',
  'salepriceid4',
  'salepriceid5',
  'retailpriceid',
  'buylimitpriceid',
  'salelimitpriceid',
  'orderpriceid',
  'buyprice',
  'retailprice',
  'orderprice',
  'buylimitprice',
  'salelimitprice',
  'saleprice1',
  'saleprice2',
  'saleprice3',
  'saleprice4',
  'saleprice5',
]

/** Adds the base unit, whose fields are in the ware itself, as the first unit. */
function addBaseUnit(ware: Ware, units: WareUnit[]) {
  const fields = Object.fromEntries(baseUnitFields.map((field) => [field, ware[field]]))
  units.unshift({ unitno: 0, unitrate: 1, ...fields } as unknown as WareUnit)
}

/**
 * Adds the base unit to a ware's units if it is missing and has a name. An empty list of units stays empty. Without a
 * sale unit, the first unit becomes the sale unit.
 */
function completeUnits(ware: Ware) {
  const units = (ware.unit ??= [])
  const isBaseUnitMissing = units.length > 0 && S2I(units[0].unitno) !== 0
  if (ware.unitname && isBaseUnitMissing) addBaseUnit(ware, units)
  const hasSaleUnit = units.some(({ saleunit }) => S2I(saleunit))
  if (units.length && !hasSaleUnit) units[0].saleunit = 1
}

/** Marks the sale unit (`selected`) and the units allowed for orders (`show`). */
function markSelectableUnits(ware: Ware) {
  const canOrderAllUnits = !S2I(ware.limitorderunit)
  for (const unit of ware.unit!) {
    const isSaleUnit = S2I(unit.saleunit) === 1
    unit.selected = unit.saleunit
    unit.show = canOrderAllUnits || isSaleUnit ? 1 : 0
  }
}

/**
 * Prepares a ware for a page where the user chooses a unit and a SKU. Changes the ware itself: adds the base unit to
 * its units, and empty lists for missing pictures, properties, SKUs and prices.
 */
export function formatWare(ware: Ware): Ware {
  completeUnits(ware)
  markSelectableUnits(ware)
  ware.image ??= []
  ware.imagepath ||= ware.image[0]?.imagepath
  ware.prop ??= []
  ware.sku ??= []
  ware.price ??= []
  return ware
}

/**
 * Formats a quantity of base units in larger units: 38 bottles become "3箱2.00瓶", 3 boxes and 2 bottles. Do not pass a
 * ware from `formatWare`: its units include the base unit, and 2.5 bottles would become "2瓶0.50瓶".
 */
export function getUnitQuantity(quantity: number, ware: Ware): string {
  const isZero = (amount: number) => F2F(amount, DECIMAL_QUANTITY) === 0
  const formatBaseUnits = (amount: number) => F2S(amount, DECIMAL_QUANTITY) + S2S(ware.unitname)
  if (!ware.unit?.length || isZero(quantity)) return formatBaseUnits(quantity)

  let remaining = quantity
  let text = ''
  const largestFirst = ware.unit.filter(({ unitrate }) => Number(unitrate)).reverse()
  for (const { unitrate, unitname } of largestFirst) {
    if (isZero(remaining)) break
    const count = Math.trunc(remaining / unitrate)
    if (count) text += count + unitname
    remaining %= unitrate
  }
  return isZero(remaining) ? text : text + formatBaseUnits(remaining)
}

/**
 * Returns the name of a unit. Number 0 is the base unit, number 1 the first in the list of units. Do not pass a ware
 * from `formatWare`: its list also contains the base unit, so that all numbers except 0 would be wrong.
 */
export function getWareUnitName(ware: Ware, unitno: unknown) {
  const number = S2I(unitno)
  const isBaseUnit = number === 0
  const unit = isBaseUnit ? ware : ware.unit?.[number - 1]
  return S2S(unit?.unitname)
}

/** Returns the name of an SKU, e.g. its colour and size. */
export function getWarePropValueName(ware: Ware, prop_value_id: unknown) {
  if (!prop_value_id) return ''
  const sku = ware.sku?.find((each) => each.prop_value_id === String(prop_value_id))
  return S2S(sku?.prop_value_name)
}
