import * as c from '@/core/constants'
import {
  num as shortenNumber,
  quantity as formatQuantity,
  sumto as formatAmount,
  yuan,
} from '@/core/filters'
import type { StatFigures } from '@/server/contract'
import type { Filter } from '../filter/filter'
import * as by from '../filter/filterRows'
import type { FilterRow } from '../filter/filterRows'
import type { Figure } from './figure'

/** The totals of a report: the quantity, the amount after discounts, and the gross profit. */
export type StatTotals = Partial<Record<'quantity' | 'discountsumto' | 'gainsumto', number>>

/** Describes one of the two reports, sales or purchases. */
export interface Statistics {
  tradeName: string
  source: string
  querytype: 'sale' | 'buy'
  billtypes: number[]
  /** Customers or suppliers. The report is grouped by them until the user chooses another grouping. */
  partner: { basictype: number; name: string }
  /** The action that lists sales or purchases. A tap on a row of the report opens this list. */
  billListAction: number
  totalFigures: (totals: StatTotals) => Figure[]
  /** Figures at the start of a row, such as its share in the total sales. */
  shareFigures: (row: StatFigures) => Figure[]
  /** Figures at the end of a row, such as the amount before discounts. */
  amountFigures: (row: StatFigures) => Figure[]
}

export const formatMoney = (value: unknown) => yuan(formatAmount(value))
/** Formats an amount for the totals, which have little space: 25000 becomes "¥2.5万". */
const formatShortMoney = (value: unknown) => `¥${shortenNumber(formatAmount(value))}`
const formatPercent = (value: unknown) => `${formatAmount(value)}%`

export const sales: Statistics = {
  tradeName: '销售',
  source: 'salelist',
  querytype: 'sale',
  billtypes: [
    c.KVS_BILLTYPE_SALE,
    c.KVS_BILLTYPE_SALE_BACK,
    c.KVS_BILLTYPE_RETAIL,
    c.KVS_BILLTYPE_RETAIL_BACK,
    c.PLQ_BACK_BILLTYPE,
    c.PLQ_OUT_BILLTYPE,
  ],
  partner: { basictype: c.KVS_BASICTYPE_CUSTOMER, name: '客户' },
  billListAction: c.ACTION_SALE_BILL_LIST,
  totalFigures({ quantity: sold, discountsumto = 0, gainsumto = 0 }) {
    const profitPercentage = discountsumto ? (gainsumto * 100) / discountsumto : 0
    return [
      { caption: '销售数量', text: formatQuantity(sold) },
      { caption: '销售金额', text: formatShortMoney(discountsumto) },
      { caption: '毛利', text: formatShortMoney(gainsumto) },
      { caption: '毛利率  %', text: formatPercent(profitPercentage) },
    ]
  },
  shareFigures: (row) => [
    { caption: '毛利:', text: formatMoney(row.gainsumto), wide: true },
    { caption: '销售比重:', text: formatPercent(row.discountsumtoper) },
    { caption: '利润比重:', text: formatPercent(row.gainsumtoper) },
  ],
  amountFigures: (row) => [
    { caption: '折前金额:', text: formatMoney(row.sumto) },
    { caption: '成本金额:', text: formatMoney(row.costsumto) },
  ],
}

export const purchases: Statistics = {
  tradeName: '采购',
  source: 'buylist',
  querytype: 'buy',
  billtypes: [c.KVS_BILLTYPE_BUY, c.KVS_BILLTYPE_BUY_BACK],
  partner: { basictype: c.KVS_BASICTYPE_PROVIDER, name: '供应商' },
  billListAction: c.ACTION_BUY_BILL_LIST,
  totalFigures: ({ quantity: bought, discountsumto }) => [
    { caption: '采购数量', text: formatQuantity(bought) },
    { caption: '采购金额', text: formatShortMoney(discountsumto) },
  ],
  shareFigures: (row) => [
    { caption: '采购比重:', text: formatPercent(row.discountsumtoper), wide: true },
  ],
  amountFigures: (row) => [
    { caption: '折扣:', text: formatMoney(row.discount) },
    { caption: '折前金额:', text: formatMoney(row.sumto) },
  ],
}

/** A way to group the report, e.g. by stores. `filter` limits the report to one record of this type, e.g. one store. */
export interface Grouping {
  basictype: number
  caption: string
  filter: FilterRow
}

/** Returns the groupings of a report. The first one is by customers for sales, and by suppliers for purchases. */
export function createGroupings({ tradeName, partner }: Statistics): Grouping[] {
  const groupingBy = (basictype: number, filter: FilterRow, name = filter.caption) => ({
    basictype,
    caption: `${name}${tradeName}统计`,
    filter,
  })
  return [
    groupingBy(partner.basictype, by.client, partner.name),
    groupingBy(c.KVS_BASICTYPE_AREA, by.area),
    groupingBy(c.KVS_BASICTYPE_PERSON, by.person),
    groupingBy(c.KVS_BASICTYPE_BRANCH, by.branch),
    groupingBy(c.KVS_BASICTYPE_WARE, by.ware),
    groupingBy(c.KVS_BASICTYPE_STOCK, by.stock),
    groupingBy(c.KVS_BASICTYPE_POSITION, by.position),
  ]
}

const showAll: FilterRow = { key: 'showall', caption: '显示全部' }
const showSku: FilterRow = { key: 'showsku', caption: '显示属性' }

/**
 * Returns the filters of a report that is grouped by `basictype`, without the filter for this type. With `basictype` 0,
 * there are filters for all types.
 */
export function createFilterRows(groups: Grouping[], basictype: number): FilterRow[] {
  const otherGroups = groups.filter((group) => group.basictype !== basictype)
  const recordFilters = otherGroups.map(({ filter }) => filter)
  const wareFilters = basictype === c.KVS_BASICTYPE_WARE ? [showSku] : []
  return [...by.dateRange, ...recordFilters, showAll, ...wareFilters]
}

/**
 * Returns the parameters for the list of bills that a tap on a row opens: the filters of the report, and a filter for
 * the record in the row, for example a store.
 */
export function billListParam(
  groups: Grouping[],
  { param, names }: Filter,
  basictype: number,
  row: Pick<StatFigures, 'id' | 'name'>,
) {
  const recordFilters: Record<string, unknown> = {}
  for (const group of groups) {
    const idKey = group.filter.key
    // For example, `stock_name` is the name of the store whose id is in `stock_id`.
    const nameKey = idKey.replace(/id$/, 'name')
    const isTypeOfRow = group.basictype === basictype
    recordFilters[idKey] = isTypeOfRow ? row.id : param[idKey]
    recordFilters[nameKey] = isTypeOfRow ? row.name : (names[idKey] ?? '')
  }
  const { startdate, enddate } = param
  return { startdate, enddate, billstate: c.BILL_STATE_OVER, ...recordFilters }
}
