import { inArray, S2F, S2I } from '@/core/comDriver'
import { priceFields } from '@/trade'
import { createPriceList, unitsToSave } from '../prices/createPriceList'
import { initPrice, type PricedSku } from '../prices/priceList'
import type { Property } from '../prices/skuList'
import type { EditState, Fault } from './kind'

/**
 * This file converts wares between the server's format and that of the form. In the form, `image` is a list of URLs.
 * `prop` lists all properties that the company uses; those of the ware are marked as `selected`.
 */

const createEmptyUnit = (unitno: number) => ({
  unitno,
  unitname: '',
  barcode: 0,
  saleunit: 0,
  ...Object.fromEntries(Object.keys(priceFields).map((field) => [field, 0])),
})

/** A property of one ware (such as the colour), with the values that this ware is available in (such as red). */
interface WareProp {
  id: number
  detail?: { id: number }[]
}

/** Copies the company's properties, and marks the properties and values that the ware has as `selected`. */
function initProp(companyProps: Partial<Property>[] = [], wareProps: WareProp[] = []) {
  return companyProps.map((property) => {
    const wareProp = wareProps.find(({ id }) => S2I(id) === S2I(property.id))
    const selectedIds = (wareProp?.detail ?? []).map(({ id }) => id)
    const companyValues = property.props ?? []
    const values = companyValues.map((value) => ({
      ...value,
      selected: inArray(value.id, selectedIds),
    }))
    return { ...property, selected: !!wareProp, props: values }
  })
}

/** Sets the defaults of a new ware: the company's usual order quantities, and all optional features off. */
function fillNewWare({ basic, plug }: EditState) {
  const { minorder, handorder } = plug
  Object.assign(basic, { minorder, handorder, uselifeactive: 0, useprop: 0, usepropprice: 0 })
}

/** The form has at least this many rows for additional units, such as a box. Rows without a name are not saved. */
const SHOWN_UNITS = 2

export function prepareWareForForm(editing: EditState) {
  const { basic, basicid, plug } = editing
  const isNew = !basicid
  if (isNew) fillNewWare(editing)
  basic.tag ??= []
  basic.price ??= []
  basic.unit ??= []
  while (basic.unit.length < SHOWN_UNITS) basic.unit.push(createEmptyUnit(basic.unit.length + 1))
  basic.image = (basic.image ?? []).map(({ imagepath }: { imagepath: string }) => imagepath)
  basic.prop = initProp(plug.prop, basic.prop)
  Object.assign(basic, initPrice(basic, plug.client_kind))
}

function skusToSave({ basic }: EditState): PricedSku[] {
  if (!S2I(basic.useprop)) return []
  return basic.sku.filter(({ prop_value_id }: PricedSku) => prop_value_id)
}

/** New SKUs have no id yet, or a negative one. */
const isSavedSku = ({ id }: PricedSku) => S2I(id) > 0

const createSkuData = (editing: EditState) =>
  skusToSave(editing).map((sku) => ({
    id: isSavedSku(sku) ? S2I(sku.id) : 0,
    code: sku.code || '',
    barcode: sku.barcode || '',
    prop_value_id: sku.prop_value_id,
  }))

/**
 * Returns the properties that occur in the SKUs, with their values. If an unused property was sent, customers would
 * have to choose one of its values, and then no SKU would match their choice.
 */
function createPropData(editing: EditState) {
  const properties: Property[] = editing.basic.prop
  const usedValueIds = skusToSave(editing).flatMap(valueIdsOf)
  const propertiesToSave = properties.map((property) => {
    const usedValues = property.props.filter(({ id }) => usedValueIds.includes(id))
    const valueIds = usedValues.map(({ id }) => id)
    return { prop_id: property.id, prop_value_id: valueIds.join(',') }
  })
  return propertiesToSave.filter(({ prop_value_id }) => prop_value_id)
}

/** The ids of the property values that make up a SKU, e.g. those of "red" and "XL". */
const valueIdsOf = ({ prop_value_id }: PricedSku) => prop_value_id.split(',').map(S2I)

const createUnitData = ({ basic }: EditState) =>
  unitsToSave(basic).map(({ unitname, unitrate, barcode, saleunit }, index) => ({
    unitname,
    unitno: index + 1,
    unitrate,
    barcode,
    saleunit: S2I(saleunit),
  }))

export function findSkuFault(editing: EditState): Fault | undefined {
  if (!S2I(editing.basic.useprop)) return
  const keys = skusToSave(editing).map(({ prop_value_id }) => prop_value_id)
  if (new Set(keys).size < keys.length) return { message: '商品属性不能重复！', key: 'sku' }
  if (!keys.length) return { message: '选择使用辅助属性的商品至少要录入一个辅助属性', key: 'sku' }
}

const decimalFields = ['minorder', 'handorder']
const integerFields = ['orderlimit', 'uselifeday', 'uselifetype', 'uselifewarn']
const checkboxFields = ['limitorderunit', 'uselifeactive', 'useserial', 'useprop', 'usepropprice']

/** Converts the fields that have another format on the server than in the form. Returns only these fields. */
export function convertWareForServer(editing: EditState) {
  const { basic, plug } = editing
  const convertFields = (fields: string[], convert: (value: unknown) => number) =>
    Object.fromEntries(fields.map((field) => [field, convert(basic[field])]))

  return {
    ...convertFields(decimalFields, S2F),
    ...convertFields(integerFields, S2I),
    ...convertFields(checkboxFields, (isOn) => (S2I(isOn) ? 1 : 0)),
    image: basic.image,
    tag: basic.tag.map(({ id }: { id: number }) => id),
    unit: createUnitData(editing),
    prop: createPropData(editing),
    sku: createSkuData(editing),
    price: createPriceList(basic, plug.pricetype),
  }
}
