import { inArray, S2F, S2I } from '@/core/comDriver'
import { priceFields } from '@/trade'
import { initPrice, createPriceList, unitsToSave, type PricedSku } from '../prices/priceList'
import type { Property } from '../prices/skuList'
import type { EditState, Fault } from './kind'

/**
 * Converts a ware between the server's format and the form's. In the form, `image` is a list of addresses, and `prop`
 * has all properties of the company; those of the ware are `selected`.
 */

const emptyUnit = (unitno: number) => ({
  unitno,
  unitname: '',
  barcode: 0,
  saleunit: 0,
  ...Object.fromEntries(Object.keys(priceFields).map((field) => [field, 0])),
})

/** A property of a ware, with the values that the ware comes in. */
interface OwnProp {
  id: number
  detail?: { id: number }[]
}

function initProp(kinds: Partial<Property>[] = [], ownProps: OwnProp[] = []) {
  return kinds.map((kind) => {
    const ownProp = ownProps.find(({ id }) => S2I(id) === S2I(kind.id))
    const ids = ownProp?.detail?.map(({ id }) => id) ?? []
    const props = (kind.props ?? []).map((value) => ({
      ...value,
      selected: inArray(value.id, ids),
    }))
    return { ...kind, selected: !!ownProp, props }
  })
}

export function prepareWareForForm({ basic, basicid, plug }: EditState) {
  if (!basicid) {
    const { minorder, handorder } = plug
    Object.assign(basic, { minorder, handorder, uselifeactive: 0, useprop: 0, usepropprice: 0 })
  }
  basic.tag ??= []
  basic.price ??= []
  basic.unit ??= []
  while (basic.unit.length < 2) basic.unit.push(emptyUnit(basic.unit.length + 1))
  basic.image = (basic.image ?? []).map(({ imagepath }: { imagepath: string }) => imagepath)
  basic.prop = initProp(plug.prop, basic.prop)
  Object.assign(basic, initPrice(basic, plug.client_kind))
}

const usedSkus = ({ basic }: EditState): PricedSku[] =>
  S2I(basic.useprop) ? basic.sku.filter(({ prop_value_id }: PricedSku) => prop_value_id) : []

const createSkuData = (editing: EditState) =>
  usedSkus(editing).map(({ id, code, barcode, prop_value_id }) => ({
    id: Math.max(S2I(id), 0),
    code: code || '',
    barcode: barcode || '',
    prop_value_id,
  }))

/**
 * Only the properties used in SKUs. If another one were sent, customers would have to choose a value of it, and no
 * SKU would match.
 */
function createPropData(editing: EditState) {
  const usedValueIds = usedSkus(editing).flatMap(({ prop_value_id }) =>
    prop_value_id.split(',').map(S2I),
  )
  return (editing.basic.prop as Property[]).flatMap(({ id, props }) => {
    const values = props.map((value) => value.id).filter((value) => usedValueIds.includes(value))
    return values.length ? [{ prop_id: id, prop_value_id: values.join(',') }] : []
  })
}

const createUnitData = ({ basic }: EditState) =>
  unitsToSave(basic).map(({ unitname, unitrate, barcode, saleunit }, index) => ({
    unitname,
    unitno: index + 1,
    unitrate,
    barcode,
    saleunit: S2I(saleunit),
  }))

export function checkWare(editing: EditState): Fault | undefined {
  if (!S2I(editing.basic.useprop)) return
  const keys = usedSkus(editing).map(({ prop_value_id }) => prop_value_id)
  if (new Set(keys).size < keys.length) return { message: '商品属性不能重复！', key: 'sku' }
  if (!keys.length) return { message: '选择使用辅助属性的商品至少要录入一个辅助属性', key: 'sku' }
}

const decimals = ['minorder', 'handorder']
const integers = ['orderlimit', 'uselifeday', 'uselifetype', 'uselifewarn']
const flags = ['limitorderunit', 'uselifeactive', 'useserial', 'useprop', 'usepropprice']

/** The fields that the server expects in another format than the form has them. */
export function packWare(editing: EditState) {
  const { basic, plug } = editing
  const convertMembers = (members: string[], convert: (value: unknown) => number) =>
    Object.fromEntries(members.map((member) => [member, convert(basic[member])]))

  return {
    ...convertMembers(decimals, S2F),
    ...convertMembers(integers, S2I),
    ...convertMembers(flags, (flag) => (S2I(flag) ? 1 : 0)),
    image: basic.image,
    tag: basic.tag.map(({ id }: { id: number }) => id),
    unit: createUnitData(editing),
    prop: createPropData(editing),
    sku: createSkuData(editing),
    price: createPriceList(basic, plug.pricetype),
  }
}
