/*
 * Narrows the ledger's turnover to the lines that a report asks for. A table of functions finds
 * the record behind a line, and the filter runs the functions whose filter is set. Grouping by
 * record can use the same table, so that filters and groups agree on what a line belongs to.
 */
import * as c from '@/core/constants'
import type { RecordFilter, StatListParam } from '@/server/contract'
import { turnoverRows, type Turnover, type TurnoverRow } from '../../ledger'
import type { Company } from '../../world'

export type Filters = Partial<Pick<StatListParam, RecordFilter | 'startdate' | 'enddate'>> & {
  billtypes?: number[]
}

/** For each filter, a function that returns the id of the record that a turnover line belongs to. */
export function recordIdsOfLine({ records }: Company) {
  // The area is taken from the partner, not the bill. The map is built once per call, which saves
  // a search through the partners for each line.
  const areas = new Map(records[c.KVS_BASICTYPE_CLIENT]?.map(({ id, area_id }) => [id, area_id]))
  const behind: Record<RecordFilter, (line: TurnoverRow) => unknown> = {
    client_id: ({ bill }) => bill.client_id,
    area_id: ({ bill }) => areas.get(bill.client_id ?? 0),
    person_id: ({ bill }) => bill.person_id,
    branch_id: ({ bill }) => bill.branch_id,
    ware_id: ({ row }) => row.ware_id,
    stock_id: ({ row }) => row.stock_out_id || row.stock_in_id,
    position_id: ({ row }) => row.position_out_id || row.position_in_id,
  }
  return behind
}

/** The lines of a turnover that pass all filters. */
export function filteredTurnover(
  company: Company,
  kind: Turnover,
  filters: Filters,
): TurnoverRow[] {
  // Without dates the period is open at both ends; Infinity + 1 is still Infinity.
  const { startdate = 0, enddate = Infinity, billtypes } = filters
  // A filter of 0 or undefined is dropped here, so it does not restrict the lines.
  const activeFilters = Object.entries(recordIdsOfLine(company)).filter(
    ([name]) => Number(filters[name as RecordFilter]) > 0,
  )
  return turnoverRows(company, kind, startdate, enddate + 1).filter(
    (line) =>
      (!billtypes || billtypes.includes(line.bill.billtype)) &&
      activeFilters.every(([name, idOf]) => idOf(line) === filters[name as RecordFilter]),
  )
}
