import { priceTypesToTry } from '@/bill/rows/price'
import { orderGrid } from '@/bill/rows/grids'
import { S2F, S2I, S2S } from '@/core/comDriver'
import { KVS_BASICTYPE_WARE, PLQ_ORDER_BILLTYPE, PRICE_TYPE_RETAIL } from '@/core/constants'
import type { Basic, ClassRow, ShopWare, ShopWareDetail } from '@/server/contract'
import { sumMovesBy, movesAt, stockByWare } from '../ledger'
import { classesOf, findRecords, pageOf } from '../methods/basic'
import { Refusal } from '../refusal'
import { priceOf, priceRows, skusOf, unitsOf, type PriceRequest } from '../salePrices'
import type { Company } from '../world'
import type { SourcesFor, Visitor, VisitorMethods } from './caller'

/** Signed-in customers get their own prices, other visitors the retail price. */
const priceRequestFor = ({ client }: Visitor): PriceRequest =>
  client
    ? { track: priceTypesToTry(PLQ_ORDER_BILLTYPE, orderGrid), partner: client }
    : { track: String(PRICE_TYPE_RETAIL) }

/** The fields that customers may see. Fields are copied one by one because the rest of the record is confidential. */
const publicFields = (ware: Basic) => ({
  id: ware.id,
  name: ware.name,
  code: S2S(ware.code),
  image: ((ware.image ?? []) as { imagepath: string }[]).map(({ imagepath }) => ({ imagepath })),
  imagepath: S2S(ware.imagepath),
  tag: ((ware.tag ?? []) as Basic[]).map(({ id, name, stringvalue1 }) => ({
    id,
    name,
    stringvalue1: S2S(stringvalue1),
  })),
  title: S2S(ware.title),
  standard: S2S(ware.standard),
  waretype: S2S(ware.waretype),
  unitname: S2S(ware.unitname),
  useprop: S2I(ware.useprop),
  minorder: S2F(ware.minorder),
  handorder: S2F(ware.handorder),
  orderlimit: S2I(ware.orderlimit),
})

/** Goods as rows of a list, with price and stock. */
export function wareRows(visitor: Visitor, wares: Basic[]): ShopWare[] {
  const stock = stockByWare(visitor.company)
  const priceRequest = priceRequestFor(visitor)
  return wares.map((ware) => {
    const [base] = unitsOf(ware)
    const price = priceOf(ware, priceRequest, '', base)
    return {
      ...publicFields(ware),
      ...price,
      unitrate: 1,
      stockquantity: stock.get(ware.id) ?? 0,
    }
  })
}

/** A ware with everything that its page shows: units, SKUs, prices and stock. */
export function wareDetails(visitor: Visitor, ware: Basic): ShopWareDetail {
  const stock = new Map(
    sumMovesBy(movesAt(visitor.company, { ware_id: ware.id }), 'prop_value_id').map(
      ({ prop_value_id, quantity }) => [prop_value_id, quantity],
    ),
  )
  const total = [...stock.values()].reduce((sum, quantity) => sum + quantity, 0)
  const skus = skusOf(ware).map(({ prop_value_id, prop_value_name, code }) => ({
    prop_value_id,
    prop_value_name,
    code,
  }))
  return {
    ...publicFields(ware),
    saleunit: S2I(ware.saleunit),
    usepropprice: S2I(ware.usepropprice),
    weight: S2F(ware.weight),
    unit: unitsOf(ware)
      .slice(1)
      .map(({ unitno, unitname, unitrate, saleunit }) => ({
        ...{ unitno, unitname, unitrate },
        saleunit: S2I(saleunit),
      })),
    prop: ((ware.useprop ? ware.prop : []) as (Basic & { detail: Basic[] })[]).map((prop) => ({
      id: prop.id,
      name: prop.name,
      detail: prop.detail.map(({ id, name }) => ({ id, name })),
    })),
    sku: skus,
    price: priceRows(ware, priceRequestFor(visitor)),
    stockquantity: [
      { prop_value_id: '', value: total },
      ...skus.map(({ prop_value_id }) => ({ prop_value_id, value: stock.get(prop_value_id) ?? 0 })),
    ],
  }
}

/**
 * Filters for goods that are for sale. `isactive` is 1 for goods that were taken off the shelves, despite its
 * name.
 */
export const onSaleFilter = { basictype: KVS_BASICTYPE_WARE, isstop: 0, isactive: 0 }

/** Finds a ware by its id. Undefined if it is not for sale. */
export const findWareOnSale = ({ records }: Company, id: unknown) =>
  records[KVS_BASICTYPE_WARE]?.find(
    (ware) => ware.id === Number(id) && !ware.deleted && !ware.isstop && !ware.isactive,
  )

/** The number of goods on the front page. */
const FRONT_PAGE_GOODS = 20

/** Data sources for the goods of a shop. They need no sign-in. */
export const goodsSources: SourcesFor<
  Visitor,
  'warelist' | 'waretagged' | 'wareselect' | 'warearray'
> = {
  warelist(visitor, param) {
    const { company } = visitor
    const wares = findRecords(company, { ...param, ...onSaleFilter, parentid: param.classid })
    const { detail, foot } = pageOf(wares, param).list
    const list = { detail: wareRows(visitor, detail), foot }
    return param.class
      ? { class: classesOf(company, KVS_BASICTYPE_WARE).map(classRow), list }
      : { list }
  },

  waretagged(visitor) {
    const tagged = findRecords(visitor.company, onSaleFilter).filter(
      ({ tag }) => (tag as Basic[])?.length,
    )
    return wareRows(visitor, tagged.slice(0, FRONT_PAGE_GOODS)).map((basic) => ({ basic }))
  },

  wareselect(visitor, { basicid }) {
    const ware = findWareOnSale(visitor.company, basicid)
    if (!ware) throw new Refusal('商品已下架！')
    return wareDetails(visitor, ware)
  },

  /** Goods that are no longer for sale are left out. */
  warearray: (visitor, { wareids }) =>
    wareids.flatMap((id) => {
      const ware = findWareOnSale(visitor.company, id)
      return ware ? [wareDetails(visitor, ware)] : []
    }),
}

export const goodsMethods: VisitorMethods = {
  getWareSelect: (visitor, { basic_id }) => ({
    ...goodsSources.wareselect(visitor, { basicid: basic_id }),
  }),
}

const classRow = ({ id, name, parent_id, path }: ClassRow): ClassRow => ({
  id,
  name,
  parent_id,
  path,
})
