import { getWarePropValueName, type Ware } from '@/trade'
import * as c from '@/core/constants'
import type {
  Basic,
  ListData,
  ListParam,
  RecordFilter,
  StatListParam,
  StatRow,
  StatSums,
} from '@/server/contract'
import { money, baseQuantity, type TurnoverRow } from '../../ledger'
import { recordsOf } from '../../records'
import { pageOf } from '../basic'
import type { Caller } from '../caller'
import { filteredTurnover, recordIdsOfLine } from './lines'

/** The field by which lines are grouped, for each type of records. */
const groupings: Record<number, RecordFilter | undefined> = {
  [c.KVS_BASICTYPE_AREA]: 'area_id',
  [c.KVS_BASICTYPE_PERSON]: 'person_id',
  [c.KVS_BASICTYPE_BRANCH]: 'branch_id',
  [c.KVS_BASICTYPE_WARE]: 'ware_id',
  [c.KVS_BASICTYPE_STOCK]: 'stock_id',
  [c.KVS_BASICTYPE_POSITION]: 'position_id',
}

/** Adds up turnover lines. With `direction` -1, sold goods are negative, as they have left the store. */
function sumsOf(lines: TurnoverRow[], direction: 1 | -1): StatSums {
  const sum = (of: (row: TurnoverRow['row']) => number) =>
    money(lines.reduce((total, { row, sign }) => total + direction * sign * of(row), 0))
  return {
    quantity: sum(baseQuantity),
    sumto: sum((row) => row.sumto),
    discountsumto: sum((row) => row.discountsumto),
    costsumto: sum(({ costsumto = 0 }) => costsumto),
    taxation: sum((row) => row.taxation),
    taxsumto: sum((row) => row.taxsumto),
  }
}

/** Sales or purchases, grouped by records of one type (e.g. customers or areas), the largest first. */
export function statistics(
  kind: 'sale' | 'buy',
  { company }: Caller,
  param: StatListParam & ListParam,
): ListData<StatRow, StatSums> {
  const { basictype, showall, showsku } = param
  const direction = kind === 'sale' ? -1 : 1
  const idOf = recordIdsOfLine(company)[groupings[basictype] ?? 'client_id']
  const lines = filteredTurnover(company, kind, param)
  const bySku = !!showsku && basictype === c.KVS_BASICTYPE_WARE

  // The key of a group is the id of its record and, if SKUs are listed separately, the SKU.
  const groups = new Map<string, TurnoverRow[]>()
  const groupFor = (id: unknown, sku = '') => {
    const key = `${id || 0} ${sku}`
    if (!groups.has(key)) groups.set(key, [])
    return groups.get(key)!
  }
  for (const line of lines) groupFor(idOf(line), bySku ? line.row.prop_value_id : '').push(line)
  if (showall) {
    const sold = new Set(lines.map(idOf))
    for (const { id, deleted } of recordsOf(company, basictype))
      if (!deleted && !sold.has(id)) groupFor(id)
  }

  const type = groupings[basictype] ? basictype : c.KVS_BASICTYPE_CLIENT
  const records = new Map(recordsOf(company, type).map((record) => [record.id, record]))
  const rows = [...groups].map(([key, lines]): StatRow => {
    const [id, sku] = key.split(' ')
    const record: Partial<Basic> = records.get(+id) ?? { name: '未填写' }
    const { name = '', code, standard, waretype } = record as Omit<StatRow, 'id'>
    const prop_value_name = getWarePropValueName(record as Ware, sku)
    return { id: +id, name, code, prop_value_name, standard, waretype, ...sumsOf(lines, direction) }
  })
  rows.sort((a, b) => direction * (b.discountsumto - a.discountsumto))

  const { detail, foot } = pageOf(rows, param).list
  return { list: { detail, foot: { ...foot, ...sumsOf(lines, direction) } } }
}
