import { F2F, F2S, S2I, S2S } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'

/** A unit of a ware; the ware itself carries the fields of its base unit. */
export interface WareUnit {
  unitno: number
  unitname: string
  unitrate: number
  barcode?: string
  saleunit?: number
  /** Preselected, and offered for ordering; both set by `formatWare`. */
  selected?: number
  show?: number
  [price: string]: unknown
}

export interface WarePrice {
  prop_value_id: string
  unitno: number
  pricetype: number
  basic_id: number
  /** A number, or the five numbers of quantity steps as text. */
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
  /** It comes in SKUs. */
  useprop?: number
  /** It keeps batches with dates. */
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
 * Brings a ware into the form that unit choosers read, in the ware itself: its base unit leads the list
 * of units, one unit is for wholesale and preselected, and all lists are there.
 */
export function formatWare(ware: Ware): Ware {
  const units = (ware.unit ??= [])
  if (ware.unitname && units.length && S2I(units[0].unitno) !== 0) {
    const base = Object.fromEntries(baseUnitFields.map((field) => [field, ware[field]]))
    units.unshift({ unitno: 0, unitrate: 1, ...base } as unknown as WareUnit)
  }
  if (units.length && !units.some(({ saleunit }) => S2I(saleunit))) units[0].saleunit = 1
  for (const unit of units) {
    unit.selected = unit.saleunit
    unit.show = !S2I(ware.limitorderunit) || S2I(unit.saleunit) === 1 ? 1 : 0
  }
  ware.image ??= []
  ware.imagepath ||= ware.image[0]?.imagepath
  ware.prop ??= []
  ware.sku ??= []
  ware.price ??= []
  return ware
}

/**
 * A quantity of base units in mixed units: "3箱2瓶". Takes the ware as the server sends it, with its
 * further units only.
 */
export function getUnitQuantity(quantity: number, ware: Ware): string {
  const isZero = (rest: number) => F2F(rest, DECIMAL_QUANTITY) === 0
  const inBaseUnits = (rest: number) => F2S(rest, DECIMAL_QUANTITY) + S2S(ware.unitname)
  if (!ware.unit?.length || isZero(quantity)) return inBaseUnits(quantity)

  let rest = quantity
  let text = ''
  for (const { unitrate, unitname } of [...ware.unit].reverse()) {
    if (isZero(rest)) break
    const count = Number(unitrate) ? Math.trunc(rest / unitrate) : 0
    if (!count) continue
    text += count + unitname
    rest %= unitrate
  }
  return isZero(rest) ? text : text + inBaseUnits(rest)
}

/** The name of a ware's n-th unit, as the server sends the ware. */
export const getWareUnitName = (ware: Ware, unitno: unknown) =>
  S2S(S2I(unitno) === 0 ? ware.unitname : ware.unit?.[S2I(unitno) - 1]?.unitname)

export const getWarePropValueName = (ware: Ware, prop_value_id: unknown) =>
  S2S(
    prop_value_id &&
      ware.sku?.find((sku) => sku.prop_value_id === String(prop_value_id))?.prop_value_name,
  )
