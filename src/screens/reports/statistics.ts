import * as c from '@/core/constants'
import { num, quantity, sumto, yuan } from '@/core/filters'
import type { StatFigures } from '@/server/contract'
import type { Filter } from '../filter/filter'
import * as by from '../filter/filterRows'
import type { FilterRow } from '../filter/filterRows'
import type { Figure } from './figure'

/** Totals of the whole list. */
export type StatTotals = Partial<Record<'quantity' | 'discountsumto' | 'gainsumto', number>>

/** Describes the sales or the purchase report. */
export interface Statistics {
  tradeName: string
  source: string
  querytype: 'sale' | 'buy'
  billtypes: number[]
  /** The report is grouped by customers or suppliers at first. */
  partner: { basictype: number; name: string }
  /** The action that opens the list of bills behind a row. */
  billListAction: number
  totalFigures: (totals: StatTotals) => Figure[]
  /**
   * The figures of a row. In a report by goods, `shareFigures` are shown above the ware's details, `amountFigures`
   * below.
   */
  shareFigures: (row: StatFigures) => Figure[]
  amountFigures: (row: StatFigures) => Figure[]
}

export const money = (value: unknown) => yuan(sumto(value))
/** Short form for the totals, where there is little space. */
const shortMoney = (value: unknown) => `¥${num(sumto(value))}`
const percent = (value: unknown) => `${sumto(value)}%`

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
  totalFigures: ({ quantity: sold, discountsumto = 0, gainsumto = 0 }) => [
    { caption: '销售数量', text: quantity(sold) },
    { caption: '销售金额', text: shortMoney(discountsumto) },
    { caption: '毛利', text: shortMoney(gainsumto) },
    { caption: '毛利率  %', text: percent(discountsumto && (gainsumto * 100) / discountsumto) },
  ],
  shareFigures: (row) => [
    { caption: '毛利:', text: money(row.gainsumto), wide: true },
    { caption: '销售比重:', text: percent(row.discountsumtoper) },
    { caption: '利润比重:', text: percent(row.gainsumtoper) },
  ],
  amountFigures: (row) => [
    { caption: '折前金额:', text: money(row.sumto) },
    { caption: '成本金额:', text: money(row.costsumto) },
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
    { caption: '采购数量', text: quantity(bought) },
    { caption: '采购金额', text: shortMoney(discountsumto) },
  ],
  shareFigures: (row) => [
    { caption: '采购比重:', text: percent(row.discountsumtoper), wide: true },
  ],
  amountFigures: (row) => [
    { caption: '折扣:', text: money(row.discount) },
    { caption: '折前金额:', text: money(row.sumto) },
  ],
}

/** A type of record that the report can be grouped by, and the filter for a single one of them. */
export interface Grouping {
  basictype: number
  caption: string
  filter: FilterRow
}

export function createGroupings({ tradeName, partner }: Statistics): Grouping[] {
  const group = (basictype: number, filter: FilterRow, name = filter.caption) => ({
    basictype,
    caption: `${name}${tradeName}统计`,
    filter,
  })
  return [
    group(partner.basictype, by.client, partner.name),
    group(c.KVS_BASICTYPE_AREA, by.area),
    group(c.KVS_BASICTYPE_PERSON, by.person),
    group(c.KVS_BASICTYPE_BRANCH, by.branch),
    group(c.KVS_BASICTYPE_WARE, by.ware),
    group(c.KVS_BASICTYPE_STOCK, by.stock),
    group(c.KVS_BASICTYPE_POSITION, by.position),
  ]
}

const showAll: FilterRow = { key: 'showall', caption: '显示全部' }
const showSku: FilterRow = { key: 'showsku', caption: '显示属性' }

/** The filters of a report grouped by `basictype`. The filter for this type itself is left out. */
export const filterRows = (groups: Grouping[], basictype: number): FilterRow[] => [
  ...by.dateRange,
  ...groups.filter((group) => group.basictype !== basictype).map(({ filter }) => filter),
  showAll,
  ...(basictype === c.KVS_BASICTYPE_WARE ? [showSku] : []),
]

/** Parameters for the list of bills behind a row: the record of the row, and the report's other filters. */
export function billListParam(
  groups: Grouping[],
  { param, names }: Filter,
  basictype: number,
  row: Pick<StatFigures, 'id' | 'name'>,
) {
  const records: Record<string, unknown> = {}
  for (const { basictype: type, filter } of groups) {
    const { key } = filter
    const isRow = type === basictype
    records[key] = isRow ? row.id : param[key]
    records[key.replace(/id$/, 'name')] = isRow ? row.name : (names[key] ?? '')
  }
  const { startdate, enddate } = param
  return { startdate, enddate, billstate: c.BILL_STATE_OVER, ...records }
}
