import { buyGrid, saleGrid } from '@/bill/rows/grids'
import { priceTypesToTry } from '@/bill/rows/price'
import * as c from '@/core/constants'
import type {
  Basic,
  BatchRow,
  ListData,
  ListParam,
  WareListParam,
  WareLocation,
} from '@/server/contract'
import { sumMovesBy, money, movesAt, quantityAt, stockByWare } from '../ledger'
import { Refusal } from '../refusal'
import { priceOf, priceRows, skusOf, unitsOf, type PriceRequest } from '../salePrices'
import type { Company } from '../world'
import { basicList } from './basic'
import type { Caller, CallerMethods } from './caller'

const requireWare = ({ records }: Company, id: number): Basic => {
  const ware = records[c.KVS_BASICTYPE_WARE]?.find((entry) => entry.id === Number(id))
  if (!ware) throw new Refusal('商品不存在！')
  return ware
}

const billsAtSalePrices = [c.KVS_BILLTYPE_SALE, c.KVS_BILLTYPE_SALE_BACK, c.PLQ_ORDER_BILLTYPE]

/** The price types for a bill type and a partner. Without a bill type, sale prices apply. */
function priceRequestFor({ records }: Company, param: WareListParam): PriceRequest {
  const billtype = Number(param.billtype) || c.KVS_BILLTYPE_SALE
  const partner = records[c.KVS_BASICTYPE_CLIENT]?.find(({ id }) => id === param.client_id)
  const grid = billsAtSalePrices.includes(billtype) ? saleGrid : buyGrid
  return { track: priceTypesToTry(billtype, grid), partner }
}

/** Data source of the goods picker: active goods, with the prices for a bill and its partner. */
function wareList(caller: Caller, param: WareListParam & ListParam): ListData<Basic> {
  const { company } = caller
  const goods = {
    basictype: c.KVS_BASICTYPE_WARE,
    select: true,
    isstop: 0,
    parentid: param.classid,
  }
  const page = basicList(caller, { ...param, ...goods })
  const stock = stockByWare(company, { stock_id: Number(param.stock_id) })
  const priceRequest = priceRequestFor(company, param)
  page.list.detail = page.list.detail.map((ware) => ({
    ...ware,
    unitrate: 1,
    ...priceOf(ware, priceRequest, '', unitsOf(ware)[0]),
    stockquantity: stock.get(ware.id) ?? 0,
  }))
  return page
}

/** One ware with the prices of all its units and SKUs, and the stock of each SKU. */
function wareSelect({ company }: Caller, param: WareListParam & { basic_id: number }): Basic {
  const ware = requireWare(company, param.basic_id)
  const keys = ['', ...skusOf(ware).map(({ prop_value_id }) => prop_value_id)]
  const place = { ware_id: ware.id, stock_id: Number(param.stock_id) }
  return {
    ...ware,
    price: priceRows(ware, priceRequestFor(company, param)),
    stockquantity: keys.map((prop_value_id) => ({
      prop_value_id,
      value: quantityAt(company, { ...place, prop_value_id }),
    })),
  }
}

/** The batches of a ware that are in stock, the first to expire first. */
function batchesInStock(company: Company, place: Partial<WareLocation>): BatchRow[] {
  const { ware_id, prop_value_id, stock_id, position_id } = place
  const moves = movesAt(company, { ware_id, prop_value_id, stock_id, position_id })
  return sumMovesBy(moves, 'batch_id', 'stock_id', 'position_id')
    .filter(({ batch_id, quantity }) => batch_id && quantity > 0)
    .map(({ batch_id, stock_id, position_id, quantity }, place) => {
      // The data of a batch is in the first bill row that moved it.
      const { row } = moves.find((move) => move.batch_id === batch_id)!
      const { blocknumber, productdate, expiredate, provider_id } = row
      const price = money((row.costsumto ?? 0) / (row.quantity * row.unitrate))
      const batch = { batch_id, blocknumber, productdate, expiredate, provider_id, price }
      return { id: place + 1, ...batch, stock_id, position_id, quantity }
    })
    .sort((a, b) => a.expiredate - b.expiredate)
}

function batchRows({ company }: Caller, place: Partial<WareLocation>) {
  const name = (basictype: number, id?: number) =>
    company.records[basictype]?.find((record) => record.id === id)?.name ?? ''
  return batchesInStock(company, place).map((batch) => ({
    ...batch,
    provider_name: name(c.KVS_BASICTYPE_CLIENT, batch.provider_id),
    stock_name: name(c.KVS_BASICTYPE_STOCK, batch.stock_id),
    position_name: name(c.KVS_BASICTYPE_POSITION, batch.position_id),
  }))
}

/** Data sources of the pages on which goods, units and batches are chosen. */
export const goodsSources = {
  warelist: wareList,
  wareselect: (caller: Caller, { basicid, ...param }: WareListParam & { basicid: number }) =>
    wareSelect(caller, { ...param, basic_id: basicid }),
  /** The goods in a cart. Unknown ids are left out. */
  warearray: (caller: Caller, { wareids }: { wareids: number[] }) =>
    (caller.company.records[c.KVS_BASICTYPE_WARE] ?? [])
      .filter(({ id }) => wareids.includes(id))
      .map(({ id }) => wareSelect(caller, { basic_id: id })),
  wareunit: ({ company }: Caller, { ware_id }: { ware_id: number }) =>
    unitsOf(requireWare(company, ware_id)).map((unit) => ({ id: unit.unitno + 1, ...unit })),
  warebatch: batchRows,
}

export const goodsMethods: CallerMethods = {
  getWareSelect: wareSelect,
  getStockWareBatch: ({ company }, place) => batchesInStock(company, place),

  /** Returns the stock of a ware in the given unit. */
  getBillStockQuantity({ company }, { unitno, ...place }) {
    const unit = unitsOf(requireWare(company, place.ware_id)).find(
      (entry) => entry.unitno === unitno,
    )
    return money(quantityAt(company, place) / (unit?.unitrate ?? 1))
  },
}
