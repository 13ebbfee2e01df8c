import { getUnitQuantity, type Ware } from '@/trade'
import { F2F, S2F, S2I } from '@/core/comDriver'
import {
  DECIMAL_PRICE,
  DECIMAL_QUANTITY,
  DECIMAL_SUMTO,
  KVS_BASICTYPE_WARE,
  PLQ_BACK_BILLTYPE,
} from '@/core/constants'
import { record } from './catalogue'
import type { Report, ReportMethods, ReportParam, ReportRow } from './contract'
import { addGain, customerLedger, moneyLedger, per, turn } from './figures'

/** A report whose figures are completed here. */
const completed = (
  method: keyof ReportMethods,
  complete: (report: Report, param: ReportParam) => void,
) => {
  const ask = record(method)
  return async (param: ReportParam) => {
    const report = await ask(param)
    complete(report, param)
    return report
  }
}

const priceOf = (sumto: unknown, quantity: unknown) => F2F(per(sumto, quantity), DECIMAL_PRICE)

// Stock

function valueStock(row: ReportRow) {
  row.quantity = F2F(row.quantity, DECIMAL_QUANTITY)
  row.unitquantity = getUnitQuantity(S2F(row.quantity), (row.ware ?? {}) as Ware)
  row.sumto = F2F(row.sumto, DECIMAL_SUMTO)
  row.price = priceOf(row.sumto, row.quantity)
}

/** Adds up the numbered columns of each row, one for each store or position asked for. */
const distribution =
  (ids: 'stock_ids' | 'position_ids', quantities: string[], sums: string[]) =>
  ({ detail = [] }: Report, { [ids]: columns }: ReportParam) => {
    const total = (row: ReportRow, name: string, decimals: number) =>
      columns!.reduce((sum, _, place) => sum + F2F(row[name + place], decimals), 0)
    for (const row of columns ? detail : []) {
      for (const name of quantities) row[name] = total(row, name, DECIMAL_QUANTITY)
      for (const name of sums) row[name] = total(row, name, DECIMAL_SUMTO)
    }
  }

export const getStockWare = completed('getStockWare', ({ detail }) => detail?.forEach(valueStock))
export const getStockCheck = completed('getStockCheck', ({ detail }) =>
  detail?.forEach((row) => {
    valueStock(row)
    Object.assign(row, { check_quantity: '', check_detail: [] })
  }),
)
export const getStockDist = completed(
  'getStockDist',
  distribution('stock_ids', ['quantity'], ['sumto']),
)
export const getPositionDist = completed(
  'getPositionDist',
  distribution('position_ids', ['quantity'], ['sumto']),
)
/** What was there, came in, went out and is there now. */
export const getChangeDist = completed(
  'getChangeDist',
  distribution('stock_ids', ['initq', 'inq', 'outq', 'nowq'], ['inits', 'ins', 'outs', 'nows']),
)

// Ledgers: what is left after each row

const accountLedger = moneyLedger(({ sumto }) => S2F(sumto))

const stockLedger = (detail: ReportRow[] = [], startQuantity: unknown, startSumto: unknown) => {
  let [quantity, sumto] = [S2F(startQuantity), S2F(startSumto)]
  for (const row of detail) {
    row.leftquantity = quantity += S2F(row.quantity)
    row.leftsumto = sumto += S2F(row.costsumto)
    row.leftprice = priceOf(sumto, quantity)
  }
}

export const getAccountDataDetail = completed('getAccountDataDetail', accountLedger)
export const getClientAccountDetail = completed('getClientAccountDetail', accountLedger)
export const customerVerify = completed('customerVerify', customerLedger)
export const getStockWareDetail = completed('getStockWareDetail', ({ init, detail }) =>
  stockLedger(detail, init?.pagequantity, init?.pagesumto),
)
export const getAccountDetail = completed('getAccountDetail', ({ init, detail }) =>
  stockLedger(detail, init?.quantity, init?.sumto),
)

export const getAccountDataList = completed('getAccountDataList', (report) => {
  const foot = (report.foot ??= {})
  for (const name of ['initsumto', 'addsumto', 'decsumto', 'balancesumto'])
    foot[name] = (report.detail ?? []).reduce((sum, row) => sum + S2F(row[name]), 0)
})

// Purchases and sales

const signOf = ({ querytype }: ReportParam) => (querytype === 'sale' ? -1 : 1)

function addUnits(row: ReportRow, { basictype }: ReportParam) {
  if (S2I(basictype) === KVS_BASICTYPE_WARE)
    row.unitquantity = getUnitQuantity(S2F(row.quantity), row as Ware)
}

export const getManageDetail = completed('getManageDetail', (report, param) => {
  if (report.foot) turn(report.foot, signOf(param))
  report.foot ??= {}
  for (const row of report.detail ?? []) {
    const isReturn = param.querytype === 'order' && S2I(row.billtype) === PLQ_BACK_BILLTYPE
    turn(row, isReturn ? -1 : signOf(param))
    addUnits(row, param)
    row.discountprice = per(row.discountsumto, row.quantity)
  }
})

export const getManageList = completed('getManageList', (report, param) => {
  if (report.foot) {
    turn(report.foot, signOf(param))
    addGain(report.foot)
  }
  const foot = (report.foot ??= {})
  for (const row of report.detail ?? []) {
    turn(row, signOf(param))
    addUnits(row, param)
    for (const kind of ['cost', '', 'discount', 'tax'])
      row[`${kind}price`] = priceOf(row[`${kind}sumto`], row.quantity)
    addGain(row, foot)
  }
})

export const businessDayReport = record('businessDayReport')
export const getClientAccountList = record('getClientAccountList')
export const getAccountTypeList = record('getAccountTypeList')
export const getAssetDebtList = record('getAssetDebtList')
export const getGainList = record('getGainList')
export const getBossReport = record('getBossReport')
