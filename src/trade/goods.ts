import { F2F, F2S, S2I, S2S } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'

/** A unit in which goods are sold, such as a box. The server sends the fields of the base unit in the ware itself. */
export interface WareUnit {
  unitno: number
  unitname: string
  unitrate: number
  barcode?: string
  saleunit?: number
  /** `selected`: whether it is preselected. `show`: whether it can be ordered. `formatWare` sets both. */
  selected?: number
  show?: number
  [price: string]: unknown
}

export interface WarePrice {
  prop_value_id: string
  unitno: number
  pricetype: number
  basic_id: number
  /** A number, or a price in quantity steps as text (see `priceSteps.ts`). */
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

/**
 * Prepares a ware for choosing one of its units. Changes the ware itself: the base unit becomes its first unit, one
 * unit is preselected, and missing lists are added.
 */
export function formatWare(ware: Ware): Ware {
  const units = (ware.unit ??= [])
  if (ware.unitname && units.length && S2I(units[0].unitno) !== 0) {
    const base = Object.fromEntries(baseUnitFields.map((field) => [field, ware[field]]))
    units.unshift({ unitno: 0, unitrate: 1, ...base } as unknown as WareUnit)
  }
  const hasSaleUnit = units.some(({ saleunit }) => S2I(saleunit))
  if (units.length && !hasSaleUnit) units[0].saleunit = 1
  const onlySaleUnits = !!S2I(ware.limitorderunit)
  for (const unit of units) {
    unit.selected = unit.saleunit
    unit.show = onlySaleUnits && S2I(unit.saleunit) !== 1 ? 0 : 1
  }
  ware.image ??= []
  ware.imagepath ||= ware.image[0]?.imagepath
  ware.prop ??= []
  ware.sku ??= []
  ware.price ??= []
  return ware
}

/**
 * Writes a quantity of base units in larger units: "3箱2瓶". Expects the ware as sent by the server, without the base
 * unit in its list of units.
 */
export function getUnitQuantity(quantity: number, ware: Ware): string {
  const isZero = (amount: number) => F2F(amount, DECIMAL_QUANTITY) === 0
  const formatBaseUnits = (remaining: number) =>
    F2S(remaining, DECIMAL_QUANTITY) + S2S(ware.unitname)
  if (!ware.unit?.length || isZero(quantity)) return formatBaseUnits(quantity)

  let remaining = quantity
  let text = ''
  for (const { unitrate, unitname } of [...ware.unit].reverse()) {
    if (isZero(remaining)) break
    const count = Number(unitrate) ? Math.trunc(remaining / unitrate) : 0
    if (!count) continue
    text += count + unitname
    remaining %= unitrate
  }
  return isZero(remaining) ? text : text + formatBaseUnits(remaining)
}

/** The name of a unit. Expects the ware as sent by the server, without the base unit in its list of units. */
export const getWareUnitName = (ware: Ware, unitno: unknown) =>
  S2S(S2I(unitno) === 0 ? ware.unitname : ware.unit?.[S2I(unitno) - 1]?.unitname)

export function getWarePropValueName(ware: Ware, prop_value_id: unknown) {
  if (!prop_value_id) return ''
  const sku = ware.sku?.find((sku) => sku.prop_value_id === String(prop_value_id))
  return S2S(sku?.prop_value_name)
}
