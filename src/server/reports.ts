import { getUnitQuantity, type Ware } from '@/trade'
import { F2F, S2F, S2I } from '@/core/comDriver'
import {
  DECIMAL_PRICE,
  DECIMAL_QUANTITY,
  DECIMAL_SUMTO,
  KVS_BASICTYPE_WARE,
  PLQ_BACK_BILLTYPE,
} from '@/core/constants'
import { recordMethod } from './methodBuilders'
import type { Report, ReportMethods, ReportParam, ReportRow } from './contract'
import {
  addGain,
  completeCustomerAccount,
  createBalanceFiller,
  divideOrZero,
  applySign,
} from './figures'

/** Creates the method for a report. `complete` adds the figures that the server does not send. */
function completedReport(
  method: keyof ReportMethods,
  complete: (report: Report, param: ReportParam) => void,
) {
  const request = recordMethod(method)
  return async (param: ReportParam) => {
    const report = await request(param)
    complete(report, param)
    return report
  }
}

const unitPrice = (sumto: unknown, quantity: unknown) =>
  F2F(divideOrZero(sumto, quantity), DECIMAL_PRICE)

// Stock

function completeStockRow(row: ReportRow) {
  row.quantity = F2F(row.quantity, DECIMAL_QUANTITY)
  row.unitquantity = getUnitQuantity(S2F(row.quantity), (row.ware ?? {}) as Ware)
  row.sumto = F2F(row.sumto, DECIMAL_SUMTO)
  row.price = unitPrice(row.sumto, row.quantity)
}

/** Adds up the columns of each row for the single stores or positions: `quantity0`, `quantity1` and so on give `quantity`. */
function sumColumns(ids: 'stock_ids' | 'position_ids', quantities: string[], sums: string[]) {
  return ({ detail = [] }: Report, param: ReportParam) => {
    const columns = param[ids]
    if (!columns) return
    const total = (row: ReportRow, name: string, decimals: number) =>
      columns.reduce((sum, _, index) => sum + F2F(row[name + index], decimals), 0)
    for (const row of detail) {
      for (const name of quantities) row[name] = total(row, name, DECIMAL_QUANTITY)
      for (const name of sums) row[name] = total(row, name, DECIMAL_SUMTO)
    }
  }
}

export const getStockWare = completedReport('getStockWare', ({ detail }) =>
  detail?.forEach(completeStockRow),
)
export const getStockCheck = completedReport('getStockCheck', ({ detail }) =>
  detail?.forEach((row) => {
    completeStockRow(row)
    Object.assign(row, { check_quantity: '', check_detail: [] })
  }),
)
export const getStockDist = completedReport(
  'getStockDist',
  sumColumns('stock_ids', ['quantity'], ['sumto']),
)
export const getPositionDist = completedReport(
  'getPositionDist',
  sumColumns('position_ids', ['quantity'], ['sumto']),
)
/** Opening stock, goods in, goods out and present stock, each as quantity and sum. */
export const getChangeDist = completedReport(
  'getChangeDist',
  sumColumns('stock_ids', ['initq', 'inq', 'outq', 'nowq'], ['inits', 'ins', 'outs', 'nows']),
)

// Accounts, with the balance after each row

const fillAccountBalance = createBalanceFiller(({ sumto }) => S2F(sumto))

function fillStockBalance(detail: ReportRow[] = [], startQuantity: unknown, startSumto: unknown) {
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

export const getAccountDataDetail = completedReport('getAccountDataDetail', fillAccountBalance)
export const getClientAccountDetail = completedReport('getClientAccountDetail', fillAccountBalance)
export const customerVerify = completedReport('customerVerify', completeCustomerAccount)
export const getStockWareDetail = completedReport('getStockWareDetail', ({ init, detail }) =>
  fillStockBalance(detail, init?.pagequantity, init?.pagesumto),
)
export const getAccountDetail = completedReport('getAccountDetail', ({ init, detail }) =>
  fillStockBalance(detail, init?.quantity, init?.sumto),
)

export const getAccountDataList = completedReport('getAccountDataList', (report) => {
  const foot = (report.foot ??= {})
  for (const name of ['initsumto', 'addsumto', 'decsumto', 'balancesumto'])
    foot[name] = (report.detail ?? []).reduce((sum, row) => sum + S2F(row[name]), 0)
})

// Purchases and sales

const signForQuery = ({ querytype }: ReportParam) => (querytype === 'sale' ? -1 : 1)

function addUnitQuantity(row: ReportRow, { basictype }: ReportParam) {
  if (S2I(basictype) === KVS_BASICTYPE_WARE)
    row.unitquantity = getUnitQuantity(S2F(row.quantity), row as Ware)
}

export const getManageDetail = completedReport('getManageDetail', (report, param) => {
  if (report.foot) applySign(report.foot, signForQuery(param))
  report.foot ??= {}
  for (const row of report.detail ?? []) {
    const isReturn = param.querytype === 'order' && S2I(row.billtype) === PLQ_BACK_BILLTYPE
    applySign(row, isReturn ? -1 : signForQuery(param))
    addUnitQuantity(row, param)
    row.discountprice = divideOrZero(row.discountsumto, row.quantity)
  }
})

export const getManageList = completedReport('getManageList', (report, param) => {
  if (report.foot) {
    applySign(report.foot, signForQuery(param))
    addGain(report.foot)
  }
  const foot = (report.foot ??= {})
  for (const row of report.detail ?? []) {
    applySign(row, signForQuery(param))
    addUnitQuantity(row, param)
    for (const kind of ['cost', '', 'discount', 'tax'])
      row[`${kind}price`] = unitPrice(row[`${kind}sumto`], row.quantity)
    addGain(row, foot)
  }
})

export const businessDayReport = recordMethod('businessDayReport')
export const getClientAccountList = recordMethod('getClientAccountList')
export const getAccountTypeList = recordMethod('getAccountTypeList')
export const getAssetDebtList = recordMethod('getAssetDebtList')
export const getGainList = recordMethod('getGainList')
export const getBossReport = recordMethod('getBossReport')
