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

/** Loads all data sources of a page in one request and adjusts their data for the components. */
export async function getPageData(request: PageDataRequest) {
  const response = await requestPageData(request)
  for (const [id, entry] of Object.entries(response?.components ?? {})) {
    const source = String(entry.servermethod ?? '').toLowerCase()
    const data = entry.data as SourceData | undefined
    const param = request.components[id] ?? {}
    const isMissing = missingRecordChecks.get(source)?.(param, data ?? {})
    // A component whose entry is deleted from the response reports that loading has failed.
    if (isMissing) delete response.components[id]
    else if (data) adjustments.get(source)?.(data)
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

/** The sources that return a single record. Each function checks whether the requested record is missing in the data. */
const missingRecordChecks = new Map(
  Object.entries<(param: Row, data: SourceData) => boolean>({
    basicedit: ({ basicid }, { basic }) => isRecordMissing(basicid, basic as object),
    wareselect: ({ basicid }, ware) => isRecordMissing(basicid, ware),
    bill: ({ billid }, bill) => isRecordMissing(billid, bill),
    orderpayaction: ({ billid }, { bill }) => isRecordMissing(billid, bill as object),
  }),
)

const adjustments = new Map(
  Object.entries<(data: SourceData) => void>({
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
    stockware: addStockFigures,
    salelist: (data) => addProfitAndDiscount(data, -1),
    buylist: (data) => addProfitAndDiscount(data, 1),
    customerverify: ({ list }) => list && addBalanceAndBillNames(list),
    ordersettle(data) {
      for (const line of data.data ?? []) if (line.ware) line.ware = formatWare(line.ware)
    },
    bill: formatBill,
  }),
)

const rowsOf = ({ list }: SourceData) => list?.detail ?? []

const sortClasses = (data: SourceData) => {
  if (data.class) data.class = sortAssign(data.class)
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

/** Adds profit and discount to the rows of a sales or purchase list. `sign` is explained at `applySign`. */
function addProfitAndDiscount({ list }: SourceData, sign: 1 | -1) {
  if (!list) return
  const totals = completeTotals(list, sign)
  for (const row of list.detail ?? []) {
    applySign(row, sign)
    addProfitAndShares(row, totals)
    row.discountprice = divideOrZero(row.discountsumto, row.quantity)
    const sumBeforeDiscount = S2F(row.sumto)
    row.discount = sumBeforeDiscount ? sumBeforeDiscount - S2F(row.discountsumto) : 0
  }
}
