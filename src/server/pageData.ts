import {
  formatBill,
  formatWare,
  getBillName,
  getBillStateName,
  sortAssign,
  type Ware,
} from '@/trade'
import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY, DECIMAL_SUMTO } from '@/core/constants'
import { UNREADABLE } from '@/core/http'
import { isRecordMissing, recordMethod } from './methodBuilders'
import type { BasicSources, ClassRow, PageDataRequest, Report, ShopSources } from './contract'
import {
  addBalanceAndBillNames,
  addProfitAndShares,
  applySign,
  totalsWithProfit,
  divideOrZero,
  unitPrice,
} from './figures'

type Row = Record<string, unknown>
type Sources = ShopSources & BasicSources

/** The parts of a component's data that this file reads or changes. Most components have only some of them. */
interface SourceData extends Row {
  class?: ClassRow[]
  list?: Report
  data?: { ware?: Ware }[]
}

const requestPageData = recordMethod('getPageData')

/**
 * Loads the data for one or more components of a page in one request. Each component names the source of its data, e.g.
 * `billList`. For some sources, the client adds further data, e.g. names and totals.
 */
export async function getPageData(request: PageDataRequest) {
  const response = await requestPageData(request)
  for (const [id, entry] of Object.entries(response?.components ?? {})) {
    const source = String(entry.servermethod ?? '').toLowerCase()
    const data = entry.data as SourceData | undefined
    const param = request.components[id] ?? {}
    const isMissing = missingRecordChecks.get(source)?.(param, data ?? {})
    // Deleting the entry makes the component report that loading has failed.
    if (isMissing) delete response.components[id]
    else if (data) completions.get(source)?.(data)
  }
  return response
}

/** Loads the data of a single source, for code that needs the data without showing a component. */
export async function askSource<Name extends keyof Sources>(
  servermethod: Name,
  param: Sources[Name]['param'],
): Promise<Sources[Name]['data']> {
  const request: PageDataRequest = {
    pageid: 0,
    components: { asked: { servermethod, ...param } },
  }
  const response = await getPageData(request)
  const data = response?.components?.asked?.data
  if (!data) throw new Error(UNREADABLE)
  return data as Sources[Name]['data']
}

/** For each source that returns a single record: checks whether the response lacks this record. */
const missingRecordChecks = new Map(
  Object.entries<(param: Row, data: SourceData) => boolean>({
    basicedit: ({ basicid }, { basic }) => isRecordMissing(basicid, basic as object),
    wareselect: ({ basicid }, ware) => isRecordMissing(basicid, ware),
    bill: ({ billid }, bill) => isRecordMissing(billid, bill),
    orderpayaction: ({ billid }, { bill }) => isRecordMissing(billid, bill as object),
  }),
)

/** Functions that complete the data of some sources, e.g. with names, before a component gets it. */
const completions = new Map(
  Object.entries<(data: SourceData) => void>({
    warelist: (data) => sortClassesAndSetImages(data, rowsOf(data)),
    stockcheck: (data) => sortClassesAndSetImages(data, waresOf(data)),
    checklist: addTypeAndStateNames,
    billlist: addTypeNames,
    stockware: addStockFigures,
    salelist: (data) => addProfitAndDiscount(data, -1),
    buylist: (data) => addProfitAndDiscount(data, 1),
    customerverify: ({ list }) => list && addBalanceAndBillNames(list),
    ordersettle: formatOrderedWares,
    bill: formatBill,
  }),
)

const rowsOf = ({ list }: SourceData) => list?.detail ?? []
const waresOf = (data: SourceData) => rowsOf(data).map(({ ware }) => ware)

function sortClassesAndSetImages(data: SourceData, wares: unknown[]) {
  if (data.class) data.class = sortAssign(data.class)
  for (const ware of wares as (Ware | undefined)[]) if (ware) setImagePath(ware)
}

/** Copies the path of a ware's first picture to `imagepath`. Lists of goods show this picture. */
function setImagePath(ware: Ware) {
  const firstImage = ware.image?.[0]
  if (firstImage) ware.imagepath = firstImage.imagepath
}

function addTypeNames(data: SourceData) {
  for (const row of rowsOf(data)) row.billtypename = getBillName(row.billtype)
}

function addTypeAndStateNames(data: SourceData) {
  for (const row of rowsOf(data)) {
    row.billtypename = getBillName(row.billtype)
    row.billstatename = getBillStateName(row.billtype, row.billstate)
  }
}

function formatOrderedWares({ data: lines }: SourceData) {
  for (const line of lines ?? []) if (line.ware) line.ware = formatWare(line.ware)
}

const retailValueOf = ({ quantity, ware }: Row) =>
  S2F(quantity) * S2F((ware as Ware | undefined)?.retailprice)

/** Adds the price per piece to the rows of the stock list, and the retail value of these rows to the totals. */
function addStockFigures({ list }: SourceData) {
  if (!list?.foot) return
  const { foot } = list
  const rows = list.detail ?? []
  for (const row of rows) row.price = unitPrice(row.sumto, row.quantity)
  foot.retailsumto = rows.reduce((total, row) => total + retailValueOf(row), 0)
  foot.quantity = F2F(foot.quantity, DECIMAL_QUANTITY)
  foot.sumto = F2F(foot.sumto, DECIMAL_SUMTO)
}

/**
 * Adds profit and discount to the rows of a sales or purchase list. The figures of sales arrive as negative numbers, so
 * their `sign` is -1.
 */
function addProfitAndDiscount({ list }: SourceData, sign: 1 | -1) {
  if (!list) return
  const totals = totalsWithProfit(list, sign)
  for (const row of list.detail ?? []) {
    applySign(row, sign)
    addProfitAndShares(row, totals)
    row.discountprice = divideOrZero(row.discountsumto, row.quantity)
    row.discount = discountOf(row)
  }
}

/** `discountsumto` is the sum after the discount. */
function discountOf({ sumto, discountsumto }: Row) {
  const sumBefore = S2F(sumto)
  const sumAfter = S2F(discountsumto)
  return sumBefore ? sumBefore - sumAfter : 0
}
