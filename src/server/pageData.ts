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
import type {
  BasicSources,
  ClassRow,
  PageDataReply,
  PageDataRequest,
  Report,
  ShopSources,
} from './contract'
import {
  addBalanceAndBillNames,
  addProfitAndShares,
  applySign,
  completeTotals,
  divideOrZero,
  unitPrice,
} from './figures'

type Row = Record<string, unknown>
type Sources = ShopSources & BasicSources

/** The fields of a data source that are adjusted here. Each source has only some of them. */
interface SourceData extends Row {
  class?: ClassRow[]
  list?: Report
  data?: { ware?: Ware }[]
}

const requestPageData = recordMethod('getPageData')

/**
 * Loads the data for all components of a page in one request. Each component names the source of its data, e.g. `billList`.
 * For some sources, the client adds what the components need besides, e.g. names.
 */
export async function getPageData(request: PageDataRequest) {
  const response = await requestPageData(request)
  for (const [id, entry] of Object.entries(response?.components ?? {})) {
    const isComplete = completeData(entry, request.components[id] ?? {})
    // Without an entry in the response, the component reports that loading has failed.
    if (!isComplete) delete response.components[id]
  }
  return response
}

/** Adjusts the data of one component. Returns false if the requested record is missing. */
function completeData(entry: PageDataReply['components'][string], param: Row) {
  const source = String(entry.servermethod ?? '').toLowerCase()
  const data = entry.data as SourceData | undefined
  const isMissing = missingRecordChecks.get(source)?.(param, data ?? {})
  if (isMissing) return false
  if (data) adjustments.get(source)?.(data)
  return true
}

/** Loads the data of a single source, e.g. to look something up that no component shows. */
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

/**
 * For sources whose data is a single record, e.g. a bill: functions that check whether the requested record is missing in the
 * response.
 */
const missingRecordChecks = new Map(
  Object.entries<(param: Row, data: SourceData) => boolean>({
    basicedit: ({ basicid }, { basic }) => isRecordMissing(basicid, basic as object),
    wareselect: ({ basicid }, ware) => isRecordMissing(basicid, ware),
    bill: ({ billid }, bill) => isRecordMissing(billid, bill),
    orderpayaction: ({ billid }, { bill }) => isRecordMissing(billid, bill as object),
  }),
)

/** Functions that adjust the data of a source, by the name of the source. */
const adjustments = new Map(
  Object.entries<(data: SourceData) => void>({
    warelist: prepareWares,
    stockcheck: prepareCheckedWares,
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

const sortClasses = (data: SourceData) => {
  if (data.class) data.class = sortAssign(data.class)
}

function prepareWares(data: SourceData) {
  sortClasses(data)
  rowsOf(data).forEach(setFirstImage)
}

function prepareCheckedWares(data: SourceData) {
  sortClasses(data)
  for (const { ware } of rowsOf(data)) if (ware) setFirstImage(ware as Row)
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

/** Copies the path of a ware's first picture to `imagepath`, which lists show. */
function setFirstImage(ware: Row) {
  const [first] = (ware.image as { imagepath: string }[] | undefined) ?? []
  if (first) ware.imagepath = first.imagepath
}

/** Adds the price per piece to the rows of the stock list, and the retail value of these rows to the totals. */
function addStockFigures({ list }: SourceData) {
  if (!list?.foot) return
  const { foot } = list
  let retailValue = 0
  for (const row of list.detail ?? []) {
    const ware = row.ware as Row | undefined
    retailValue += S2F(row.quantity) * S2F(ware?.retailprice)
    row.price = unitPrice(row.sumto, row.quantity)
  }
  foot.retailsumto = retailValue
  foot.quantity = F2F(foot.quantity, DECIMAL_QUANTITY)
  foot.sumto = F2F(foot.sumto, DECIMAL_SUMTO)
}

/**
 * Adds profit and discount to the rows of a sales or purchase list. The server sends the figures of sales as negative
 * numbers. For these, `sign` is -1, which makes them positive.
 */
function addProfitAndDiscount({ list }: SourceData, sign: 1 | -1) {
  if (!list) return
  const totals = completeTotals(list, sign)
  for (const row of list.detail ?? []) {
    applySign(row, sign)
    addProfitAndShares(row, totals)
    row.discountprice = divideOrZero(row.discountsumto, row.quantity)
    const sumBeforeDiscount = S2F(row.sumto)
    const sumAfterDiscount = S2F(row.discountsumto)
    row.discount = sumBeforeDiscount ? sumBeforeDiscount - sumAfterDiscount : 0
  }
}
