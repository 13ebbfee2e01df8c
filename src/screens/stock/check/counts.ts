import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'
import type { Ware } from '@/trade'
import type {
  CheckBatch,
  CheckPlace,
  CheckRow,
  SearchBasicResult,
  StockRow,
} from '@/server/contract'

/** The row that counts the same goods at the same place; what has no SKU or position may also lack the member. */
export const rowAt = <Row extends CheckPlace>(rows: Row[], place: CheckPlace) =>
  rows.find(
    (row) =>
      row.ware_id === place.ware_id &&
      S2S(row.prop_value_id) === S2S(place.prop_value_id) &&
      row.stock_id === place.stock_id &&
      S2I(row.position_id) === S2I(place.position_id),
  )

export const sum = (...quantities: unknown[]) =>
  F2F(
    quantities.reduce<number>((total, quantity) => total + S2F(quantity), 0),
    DECIMAL_QUANTITY,
  )

/** Text without a number is no count of nothing. */
const isEmpty = ({ quantity }: CheckRow) => !quantity || parseFloat(String(quantity)) <= 0

/**
 * Enters a count in the row of its place. The first count of a place has a row of its own, at the end;
 * rows that were counted down to nothing go then.
 */
export function enterCount(rows: CheckRow[], counted: CheckRow): CheckRow[] {
  const known = rowAt(rows, counted)
  if (!known) return [...rows, counted].filter((row) => !isEmpty(row))
  const { quantity, batch } = counted
  return rows.map((row) => (row === known ? { ...row, quantity, batch } : row))
}

/**
 * What to tell of counts of 0 that are not in the check: of one that was just `counted`, and of those that went as
 * others were counted, where the books go on holding some of the goods.
 */
export function tellLeftOut(before: CheckRow[], after: CheckRow[], counted?: CheckRow): string {
  const isOut = (row: CheckRow) => row.quantity !== '' && !rowAt(after, row)
  const gone = before.filter((row) => S2F(row.stock_quantity) && isOut(row))
  const out = counted && isOut(counted) ? [...gone, counted] : gone
  if (!gone.length) return out.length ? '数量为0，未列入盘点！' : ''
  const names = out.map(({ ware, prop_value_name }) =>
    [ware.name, prop_value_name].join(' ').trim(),
  )
  return `数量为0，未列入盘点：${names.join('、')}`
}

/** A count of a line of the stock list; an empty text is none. */
export const countOf = (
  { ware_id, ware, stock, position, quantity: stock_quantity, ...row }: StockRow,
  quantity: unknown,
  batch: CheckBatch[] = [],
): CheckRow => ({
  ware_id,
  ware,
  prop_value_id: S2S(row.prop_value_id),
  prop_value_name: S2S(row.prop_value_name),
  stock_id: S2I(row.stock_id),
  stock_name: S2S(stock?.name),
  position_id: S2I(row.position_id),
  position_name: S2S(position?.name),
  stock_quantity,
  stock_batch: row.batch ?? [],
  quantity: quantity === '' ? '' : Math.max(sum(quantity), 0),
  batch,
})

/** Counts what was scanned in a store: one piece, or all those of a carton. */
export function countScanned(
  rows: CheckRow[],
  found: SearchBasicResult & { basic: NonNullable<SearchBasicResult['basic']> },
  store: { id: number; name: string },
): CheckRow[] {
  const { basic, unitrate } = found
  const prop_value_id = S2S(found.prop_value_id)
  const place = { ware_id: basic.id, prop_value_id, stock_id: store.id, position_id: 0 }
  const known = rowAt(rows, place)
  return enterCount(rows, {
    ...place,
    ware: basic as Ware,
    prop_value_name: S2S(found.prop_value_name),
    stock_name: store.name,
    position_name: '',
    stock_quantity: S2F(basic.stockquantity),
    stock_batch: [],
    quantity: sum(known?.quantity, S2F(unitrate) || 1),
    batch: known?.batch ?? [],
  })
}

/** Rows counted elsewhere, with the pieces that were scanned here since they were given away. */
export function takeBack(back: CheckRow[], given: CheckRow[], now: CheckRow[]): CheckRow[] {
  let rows = back
  for (const row of now) {
    const since = sum(row.quantity, -S2F(rowAt(given, row)?.quantity))
    const there = rowAt(rows, row)
    const quantity = sum(there?.quantity, since)
    if (since) rows = enterCount(rows, { ...row, quantity, batch: there?.batch ?? row.batch })
  }
  return rows
}

/** A count may have been typed as text. None at all is not one of 0. */
const textOf = ({ quantity, batch = [] }: CheckRow) =>
  JSON.stringify([quantity, ...batch.map((row) => row.quantity)].map(String)) +
  JSON.stringify(batch.map((row) => ({ ...row, quantity: 0 })))

const isSame = (row: CheckRow, other?: CheckRow) => !!other && textOf(row) === textOf(other)

/** Whether the same was counted in both. */
export const areSame = (rows: CheckRow[] = [], others: CheckRow[] = []) =>
  rows.length === others.length && rows.every((row) => isSame(row, rowAt(others, row)))

/**
 * The rows as others have left them on the server, beside what the books say by now, and what was counted here. A row
 * was not where it is as the check has `said` all along; one counted in both places keeps what was counted here.
 */
export function withOthers(here: CheckRow[], said: CheckRow[][], there: CheckRow[]): CheckRow[] {
  const known = here.flatMap((row) => {
    const theirs = rowAt(there, row)
    if (said.every((rows) => isSame(row, rowAt(rows, row)))) return theirs ?? []
    const { quantity, batch } = row
    return { ...row, ...theirs, quantity, batch }
  })
  const added = there.filter((row) => !rowAt(here, row) && !said.some((rows) => rowAt(rows, row)))
  return [...known, ...added]
}
