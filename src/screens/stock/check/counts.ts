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

/** Finds the row for the same goods at the same place. A missing SKU or position equals an empty one. */
export const findSameRow = <Row extends CheckRowKey>(rows: Row[], key: CheckRowKey) =>
  rows.find(
    (row) =>
      row.ware_id === key.ware_id &&
      S2S(row.prop_value_id) === S2S(key.prop_value_id) &&
      row.stock_id === key.stock_id &&
      S2I(row.position_id) === S2I(key.position_id),
  )

export const sum = (...quantities: unknown[]) =>
  F2F(
    quantities.reduce<number>((total, quantity) => total + S2F(quantity), 0),
    DECIMAL_QUANTITY,
  )

/** Whether the quantity is 0 or empty. Text without a number, such as ".", is unfinished input and not 0. */
const isZero = ({ quantity }: CheckRow) => !quantity || parseFloat(String(quantity)) <= 0

/**
 * Puts a count into the row of the same goods and place. If there is no such row, the new row is appended, and all
 * rows with a count of 0 are removed.
 */
export function enterCount(rows: CheckRow[], counted: CheckRow): CheckRow[] {
  const oldRow = findSameRow(rows, counted)
  if (!oldRow) return [...rows, counted].filter((row) => !isZero(row))
  const { quantity, batch } = counted
  return rows.map((row) => (row === oldRow ? { ...row, quantity, batch } : row))
}

/**
 * The message about counts of 0 that are not part of the check; empty if there are none. It names `counted`, which
 * was just entered, and rows that `enterCount` removed although the system has some of these goods in stock.
 */
export function leftOutMessage(
  oldRows: CheckRow[],
  newRows: CheckRow[],
  counted?: CheckRow,
): string {
  const isLeftOut = (row: CheckRow) => row.quantity !== '' && !findSameRow(newRows, row)
  const removedRows = oldRows.filter((row) => S2F(row.stock_quantity) && isLeftOut(row))
  const isCountedLeftOut = !!counted && isLeftOut(counted)
  if (!removedRows.length) return isCountedLeftOut ? '数量为0，未列入盘点！' : ''
  const leftOutRows = isCountedLeftOut ? [...removedRows, counted] : removedRows
  const names = leftOutRows.map(({ ware, prop_value_name }) =>
    [ware.name, prop_value_name].join(' ').trim(),
  )
  return `数量为0，未列入盘点：${names.join('、')}`
}

/** Creates the row that counts an entry of the stock list. An empty quantity means that it was not counted. */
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

/** Adds scanned goods to the counts: one piece, or all pieces of a carton. */
export function addScannedGoods(
  rows: CheckRow[],
  found: SearchBasicResult & { basic: NonNullable<SearchBasicResult['basic']> },
  store: { id: number; name: string },
): CheckRow[] {
  const { basic, unitrate } = found
  const prop_value_id = S2S(found.prop_value_id)
  const rowKey = { ware_id: basic.id, prop_value_id, stock_id: store.id, position_id: 0 }
  const oldRow = findSameRow(rows, rowKey)
  return enterCount(rows, {
    ...rowKey,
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

/** Rows that were counted on another page, plus what was scanned here while that page was open. */
export function addCountedSince(
  returnedRows: CheckRow[],
  rowsBefore: CheckRow[],
  currentRows: CheckRow[],
): CheckRow[] {
  let rows = returnedRows
  for (const row of currentRows) {
    const rowBefore = findSameRow(rowsBefore, row)
    const countedSince = sum(row.quantity, -S2F(rowBefore?.quantity))
    if (!countedSince) continue
    const returnedRow = findSameRow(rows, row)
    const quantity = sum(returnedRow?.quantity, countedSince)
    const batch = returnedRow?.batch ?? row.batch
    rows = enterCount(rows, { ...row, quantity, batch })
  }
  return rows
}

/** The counts of a row as text, so that a typed "5" equals the number 5. An empty count is different from 0. */
function comparableText({ quantity, batch = [] }: CheckRow) {
  const batches = batch.map((row) => ({ ...row, quantity: String(row.quantity) }))
  return JSON.stringify([String(quantity), batches])
}

const hasSameCount = (row: CheckRow, other?: CheckRow) =>
  !!other && comparableText(row) === comparableText(other)

/** Whether both lists contain the same counts. */
export const haveSameCounts = (rows: CheckRow[] = [], others: CheckRow[] = []) =>
  rows.length === others.length && rows.every((row) => hasSameCount(row, findSameRow(others, row)))

/**
 * Merges the counts of this page with the rows now on the server, which others may have changed. A row that was not
 * changed here takes over the server's version, or is removed if it no longer exists there. A row that was changed
 * here keeps its count.
 * `knownVersions` are the rows that this page has loaded or sent so far.
 */
export function mergeCounts(
  ownRows: CheckRow[],
  knownVersions: CheckRow[][],
  serverRows: CheckRow[],
): CheckRow[] {
  const isUnchanged = (row: CheckRow) =>
    knownVersions.every((rows) => hasSameCount(row, findSameRow(rows, row)))
  const wasKnown = (row: CheckRow) => knownVersions.some((rows) => findSameRow(rows, row))

  const mergedRows = ownRows.flatMap((row) => {
    const serverRow = findSameRow(serverRows, row)
    if (isUnchanged(row)) return serverRow ?? []
    return { ...row, ...serverRow, quantity: row.quantity, batch: row.batch }
  })
  const addedByOthers = serverRows.filter((row) => !findSameRow(ownRows, row) && !wasKnown(row))
  return [...mergedRows, ...addedByOthers]
}
