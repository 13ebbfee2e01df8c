import {
  formatBill,
  formatWare,
  getBillName,
  getBillStateName,
  sortAssign,
  type Ware,
} from '@/trade'
import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_PRICE, DECIMAL_QUANTITY, DECIMAL_SUMTO } from '@/core/constants'
import { UNREADABLE } from '@/core/http'
import { lacksRecord, recordMethod } from './methodBuilders'
import type { BasicSources, ClassRow, PageDataRequest, Report, ShopSources } from './contract'
import { addGain, completeCustomerAccount, divideOrZero, applySign } from './figures'

type Row = Record<string, unknown>
type Sources = ShopSources & BasicSources

/** The parts of a source's data that are adjusted here. Each may be missing. */
interface SourceData extends Row {
  class?: ClassRow[]
  list?: Report
  data?: { ware?: Ware }[]
}

const requestPageData = recordMethod('getPageData')

/** Loads all data sources of a page in one request and adjusts their data for the components. */
export async function getPageData(request: PageDataRequest) {
  const response = await requestPageData(request)
  for (const [id, entry] of Object.entries(response?.components ?? {})) {
    const source = String(entry.servermethod ?? '').toLowerCase()
    const data = entry.data as SourceData | undefined
    const isRecordMissing =
      Object.hasOwn(missingRecordChecks, source) &&
      missingRecordChecks[source](request.components[id] ?? {}, data ?? {})
    if (isRecordMissing) delete response.components[id]
    else if (data && Object.hasOwn(adjustments, source)) adjustments[source](data)
  }
  return response
}

/** Loads a single data source, e.g. to look something up that no component shows. */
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

/** Sources that return one record, each with a check whether it is missing. Such a response counts as a failure. */
const missingRecordChecks: Record<string, (param: Row, data: SourceData) => boolean> = {
  basicedit: ({ basicid }, { basic }) => lacksRecord(basicid, basic as object),
  wareselect: ({ basicid }, ware) => lacksRecord(basicid, ware),
  bill: ({ billid }, bill) => lacksRecord(billid, bill),
  orderpayaction: ({ billid }, { bill }) => lacksRecord(billid, bill as object),
}

const adjustments: Record<string, (data: SourceData) => void> = {
  warelist(data) {
    sortClasses(data)
    rowsOf(data).forEach(setFirstImage)
  },
  stockcheck(data) {
    sortClasses(data)
    for (const { ware } of rowsOf(data)) if (ware) setFirstImage(ware as Row)
  },
  checklist(data) {
    for (const row of rowsOf(data)) {
      row.billtypename = getBillName(row.billtype)
      row.billstatename = getBillStateName(row.billtype, row.billstate)
    }
  },
  billlist(data) {
    for (const row of rowsOf(data)) row.billtypename = getBillName(row.billtype)
  },
  stockware: addStockTotals,
  salelist: (data) => completeStatistics(data, -1),
  buylist: (data) => completeStatistics(data, 1),
  customerverify: ({ list }) => list && completeCustomerAccount(list),
  ordersettle(data) {
    for (const line of data.data ?? []) if (line.ware) line.ware = formatWare(line.ware)
  },
  bill: formatBill,
}

const rowsOf = ({ list }: SourceData) => list?.detail ?? []

const sortClasses = (data: SourceData) => {
  if (data.class) data.class = sortAssign(data.class)
}

function setFirstImage(ware: Row) {
  const [first] = (ware.image as { imagepath: string }[] | undefined) ?? []
  if (first) ware.imagepath = first.imagepath
}

function addStockTotals({ list }: SourceData) {
  if (!list?.foot) return
  const { foot } = list
  const detail = list.detail ?? []
  foot.quantity = F2F(foot.quantity, DECIMAL_QUANTITY)
  foot.sumto = F2F(foot.sumto, DECIMAL_SUMTO)
  const retailValue = ({ quantity, ware }: Row) =>
    S2F(quantity) * S2F((ware as Row | undefined)?.retailprice)
  foot.retailsumto = detail.reduce((total, row) => total + retailValue(row), 0)
  for (const row of detail) row.price = F2F(divideOrZero(row.sumto, row.quantity), DECIMAL_PRICE)
}

function completeStatistics({ list }: SourceData, sign: 1 | -1) {
  if (!list) return
  if (list.foot) {
    applySign(list.foot, sign)
    addGain(list.foot)
  }
  const foot = (list.foot ??= {})
  for (const row of list.detail ?? []) {
    applySign(row, sign)
    addGain(row, foot)
    row.discountprice = divideOrZero(row.discountsumto, row.quantity)
    row.discount = S2F(row.sumto) && S2F(row.sumto) - S2F(row.discountsumto)
  }
}
