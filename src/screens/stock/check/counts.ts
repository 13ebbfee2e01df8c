import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'
import type { Ware } from '@/trade'
import type {
  CheckBatch,
  CheckRowKey,
  CheckRow,
  SearchBasicResult,
  StockRow,
} from '@/server/contract'

/** The row that counts the same goods at the same place; what has no SKU or position may also lack the member. */
export const findSameRow = <Row extends CheckRowKey>(rows: Row[], place: CheckRowKey) =>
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
const isZero = ({ quantity }: CheckRow) => !quantity || parseFloat(String(quantity)) <= 0

/**
 * Enters a count in the row of its place. The first count of a place has a row of its own, at the end;
 * rows that were counted down to nothing go then.
 */
export function enterCount(rows: CheckRow[], counted: CheckRow): CheckRow[] {
  const oldRow = findSameRow(rows, counted)
  if (!oldRow) return [...rows, counted].filter((row) => !isZero(row))
  const { quantity, batch } = counted
  return rows.map((row) => (row === oldRow ? { ...row, quantity, batch } : row))
}

/**
 * What to tell of counts of 0 that are not in the check: of one that was just `counted`, and of those that went as
 * others were counted, where the books go on holding some of the goods.
 */
export function leftOutMessage(before: CheckRow[], after: CheckRow[], counted?: CheckRow): string {
  const isLeftOut = (row: CheckRow) => row.quantity !== '' && !findSameRow(after, row)
  const removedRows = before.filter((row) => S2F(row.stock_quantity) && isLeftOut(row))
  const leftOutRows = counted && isLeftOut(counted) ? [...removedRows, counted] : removedRows
  if (!removedRows.length) return leftOutRows.length ? '数量为0，未列入盘点！' : ''
  const names = leftOutRows.map(({ ware, prop_value_name }) =>
    [ware.name, prop_value_name].join(' ').trim(),
  )
  return `数量为0，未列入盘点：${names.join('、')}`
}

/** A count of a line of the stock list; an empty text is none. */
export const createCheckRow = (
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
export function addScannedGoods(
  rows: CheckRow[],
  found: SearchBasicResult & { basic: NonNullable<SearchBasicResult['basic']> },
  store: { id: number; name: string },
): CheckRow[] {
  const { basic, unitrate } = found
  const prop_value_id = S2S(found.prop_value_id)
  const place = { ware_id: basic.id, prop_value_id, stock_id: store.id, position_id: 0 }
  const oldRow = findSameRow(rows, place)
  return enterCount(rows, {
    ...place,
    ware: basic as Ware,
    prop_value_name: S2S(found.prop_value_name),
    stock_name: store.name,
    position_name: '',
    stock_quantity: S2F(basic.stockquantity),
    stock_batch: [],
    quantity: sum(oldRow?.quantity, S2F(unitrate) || 1),
    batch: oldRow?.batch ?? [],
  })
}

/** Rows counted elsewhere, with the pieces that were scanned here since they were given away. */
export function addCountedSince(
  returnedRows: CheckRow[],
  rowsBefore: CheckRow[],
  currentRows: CheckRow[],
): CheckRow[] {
  let rows = returnedRows
  for (const row of currentRows) {
    const countedSince = sum(row.quantity, -S2F(findSameRow(rowsBefore, row)?.quantity))
    const returnedRow = findSameRow(rows, row)
    const quantity = sum(returnedRow?.quantity, countedSince)
    if (countedSince)
      rows = enterCount(rows, { ...row, quantity, batch: returnedRow?.batch ?? row.batch })
  }
  return rows
}

/** A count may have been typed as text. None at all is not one of 0. */
const comparableText = ({ quantity, batch = [] }: CheckRow) =>
  JSON.stringify([quantity, ...batch.map((row) => row.quantity)].map(String)) +
  JSON.stringify(batch.map((row) => ({ ...row, quantity: 0 })))

const hasSameCount = (row: CheckRow, other?: CheckRow) =>
  !!other && comparableText(row) === comparableText(other)

/** Whether the same was counted in both. */
export const haveSameCounts = (rows: CheckRow[] = [], others: CheckRow[] = []) =>
  rows.length === others.length && rows.every((row) => hasSameCount(row, findSameRow(others, row)))

/**
 * The rows as others have left them on the server, beside what the books say by now, and what was counted here. A row
 * was not where it is as the check has `said` all along; one counted in both places keeps what was counted here.
 */
export function mergeCounts(
  ownRows: CheckRow[],
  knownVersions: CheckRow[][],
  serverRows: CheckRow[],
): CheckRow[] {
  const mergedRows = ownRows.flatMap((row) => {
    const serverRow = findSameRow(serverRows, row)
    if (knownVersions.every((rows) => hasSameCount(row, findSameRow(rows, row))))
      return serverRow ?? []
    const { quantity, batch } = row
    return { ...row, ...serverRow, quantity, batch }
  })
  const addedByOthers = serverRows.filter(
    (row) => !findSameRow(ownRows, row) && !knownVersions.some((rows) => findSameRow(rows, row)),
  )
  return [...mergedRows, ...addedByOthers]
}
