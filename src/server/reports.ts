import { getUnitQuantity, type Ware } from '@/trade'
import { F2F, S2F, S2I } from '@/core/comDriver'
import {
  DECIMAL_QUANTITY,
  DECIMAL_SUMTO,
  KVS_BASICTYPE_WARE,
  PLQ_BACK_BILLTYPE,
} from '@/core/constants'
import { recordMethod } from './methodBuilders'
import type { Report, ReportMethods, ReportParam, ReportRow } from './contract'
import {
  addRunningBalance,
  addBalanceAndBillNames,
  addProfitAndShares,
  applySign,
  totalsWithProfit,
  divideOrZero,
  unitPrice,
} from './figures'

/** Defines a function that loads a report. `addFigures` calculates the figures that the server does not send. */
function createReportMethod(
  method: keyof ReportMethods,
  addFigures: (report: Report, param: ReportParam) => void,
) {
  const request = recordMethod(method)
  return async (param: ReportParam) => {
    const report = await request(param)
    addFigures(report, param)
    return report
  }
}

// Reports on stock

function calculateStockRow(row: ReportRow) {
  row.quantity = F2F(row.quantity, DECIMAL_QUANTITY)
  row.unitquantity = getUnitQuantity(S2F(row.quantity), (row.ware ?? {}) as Ware)
  row.sumto = F2F(row.sumto, DECIMAL_SUMTO)
  row.price = unitPrice(row.sumto, row.quantity)
}

/** Adds up a figure over the requested stores or positions. For "quantity", adds `quantity0`, `quantity1` and so on. */
function totalOfStores(row: ReportRow, name: string, storeCount: number, decimals: number) {
  let total = 0
  for (let index = 0; index < storeCount; index++) total += F2F(row[`${name}${index}`], decimals)
  return total
}

/**
 * Returns a function that adds totals over several stores or positions to each report row. The request parameter named
 * by `idsName` lists these stores or positions.
 */
function sumOverStores(
  idsName: 'stock_ids' | 'position_ids',
  quantityNames: string[],
  sumNames: string[],
) {
  return ({ detail = [] }: Report, param: ReportParam) => {
    const storeCount = param[idsName]?.length
    if (storeCount === undefined) return
    for (const row of detail) {
      for (const name of quantityNames)
        row[name] = totalOfStores(row, name, storeCount, DECIMAL_QUANTITY)
      for (const name of sumNames) row[name] = totalOfStores(row, name, storeCount, DECIMAL_SUMTO)
    }
  }
}

export const getStockWare = createReportMethod('getStockWare', ({ detail }) =>
  detail?.forEach(calculateStockRow),
)
export const getStockCheck = createReportMethod('getStockCheck', ({ detail }) =>
  detail?.forEach((row) => {
    calculateStockRow(row)
    Object.assign(row, { check_quantity: '', check_detail: [] })
  }),
)
export const getStockDist = createReportMethod(
  'getStockDist',
  sumOverStores('stock_ids', ['quantity'], ['sumto']),
)
export const getPositionDist = createReportMethod(
  'getPositionDist',
  sumOverStores('position_ids', ['quantity'], ['sumto']),
)
/** Opening stock, goods in, goods out and present stock, each as quantity (`q`) and in money (`s`). */
export const getChangeDist = createReportMethod(
  'getChangeDist',
  sumOverStores('stock_ids', ['initq', 'inq', 'outq', 'nowq'], ['inits', 'ins', 'outs', 'nows']),
)

// Reports on accounts and on changes of stock, most of them with a running balance

const addAccountBalance = (report: Report) => {
  const changeOf = ({ sumto }: ReportRow) => S2F(sumto)
  addRunningBalance(report, changeOf)
}

/** Adds the remaining stock to each row: the quantity, its value and the value per piece. */
function addRunningStock(detail: ReportRow[] = [], startQuantity: unknown, startSumto: unknown) {
  let quantity = S2F(startQuantity)
  let sumto = S2F(startSumto)
  for (const row of detail) {
    quantity += S2F(row.quantity)
    sumto += S2F(row.costsumto)
    row.leftquantity = quantity
    row.leftsumto = sumto
    row.leftprice = unitPrice(sumto, quantity)
  }
}

export const getAccountDataDetail = createReportMethod('getAccountDataDetail', addAccountBalance)
export const getClientAccountDetail = createReportMethod(
  'getClientAccountDetail',
  addAccountBalance,
)
export const customerVerify = createReportMethod('customerVerify', addBalanceAndBillNames)
export const getStockWareDetail = createReportMethod('getStockWareDetail', ({ init, detail }) =>
  addRunningStock(detail, init?.pagequantity, init?.pagesumto),
)
export const getAccountDetail = createReportMethod('getAccountDetail', ({ init, detail }) =>
  addRunningStock(detail, init?.quantity, init?.sumto),
)

export const getAccountDataList = createReportMethod('getAccountDataList', (report) => {
  const rows = report.detail ?? []
  report.foot ??= {}
  for (const name of ['initsumto', 'addsumto', 'decsumto', 'balancesumto'])
    report.foot[name] = rows.reduce((sum, row) => sum + S2F(row[name]), 0)
})

// Reports on purchases and sales

/** Returns -1 for sales, whose figures arrive as negative numbers. `applySign` then makes them positive. */
function amountSignOf({ querytype }: ReportParam) {
  const arrivesNegative = querytype === 'sale'
  return arrivesNegative ? -1 : 1
}

/** If the row is about a ware, adds the quantity as a text with the name of the unit. */
function addUnitQuantity(row: ReportRow, { basictype }: ReportParam) {
  if (S2I(basictype) === KVS_BASICTYPE_WARE)
    row.unitquantity = getUnitQuantity(S2F(row.quantity), row as Ware)
}

export const getManageDetail = createReportMethod('getManageDetail', (report, param) => {
  if (report.foot) applySign(report.foot, amountSignOf(param))
  report.foot ??= {}
  for (const row of report.detail ?? []) {
    // Returned orders arrive with positive figures. Negative figures show users that these are returns.
    const isReturn = param.querytype === 'order' && S2I(row.billtype) === PLQ_BACK_BILLTYPE
    applySign(row, isReturn ? -1 : amountSignOf(param))
    addUnitQuantity(row, param)
    row.discountprice = divideOrZero(row.discountsumto, row.quantity)
  }
})

export const getManageList = createReportMethod('getManageList', (report, param) => {
  const totals = totalsWithProfit(report, amountSignOf(param))
  for (const row of report.detail ?? []) {
    applySign(row, amountSignOf(param))
    addUnitQuantity(row, param)
    row.costprice = unitPrice(row.costsumto, row.quantity)
    row.price = unitPrice(row.sumto, row.quantity)
    row.discountprice = unitPrice(row.discountsumto, row.quantity)
    row.taxprice = unitPrice(row.taxsumto, row.quantity)
    addProfitAndShares(row, totals)
  }
})

export const businessDayReport = recordMethod('businessDayReport')
export const getClientAccountList = recordMethod('getClientAccountList')
export const getAccountTypeList = recordMethod('getAccountTypeList')
export const getAssetDebtList = recordMethod('getAssetDebtList')
export const getGainList = recordMethod('getGainList')
export const getBossReport = recordMethod('getBossReport')
