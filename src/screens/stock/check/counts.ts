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

/** Finds the row for the same goods at the same place. For goods without SKUs, `prop_value_id` is undefined or ''. */
export const findSameRow = <Row extends CheckRowKey>(rows: Row[], key: CheckRowKey) =>
  rows.find(
    (row) =>
      row.ware_id === key.ware_id &&
      S2S(row.prop_value_id) === S2S(key.prop_value_id) &&
      row.stock_id === key.stock_id &&
      S2I(row.position_id) === S2I(key.position_id),
  )

/** Adds up quantities, given as numbers or strings. */
export const sumQuantities = (...quantities: unknown[]) =>
  F2F(
    quantities.reduce<number>((total, quantity) => total + S2F(quantity), 0),
    DECIMAL_QUANTITY,
  )

export const subtractQuantity = (quantity: unknown, subtracted: unknown) =>
  sumQuantities(quantity, -S2F(subtracted))

/** Whether the quantity is 0 or empty. Unfinished input such as "." does not count as 0. */
const isZeroOrEmpty = ({ quantity }: CheckRow) => !quantity || parseFloat(String(quantity)) <= 0

const withoutEmptyRows = (rows: CheckRow[]) => rows.filter((row) => !isZeroOrEmpty(row))

/**
 * Enters the counted quantity of goods into the rows of a stock check. A row whose quantity becomes 0 stays until the
 * next row is added.
 */
export function enterCount(rows: CheckRow[], counted: CheckRow): CheckRow[] {
  const oldRow = findSameRow(rows, counted)
  if (!oldRow) return withoutEmptyRows([...rows, counted])
  const { quantity, batch } = counted
  const newRow = { ...oldRow, quantity, batch }
  return rows.map((row) => (row === oldRow ? newRow : row))
}

/**
 * Returns a message about goods that are missing in `newRows` because their quantity is 0. Returns an empty text if
 * there are none. Goods other than `enteredRow` are only mentioned if the system has them in stock.
 */
export function leftOutGoodsMessage(
  oldRows: CheckRow[],
  newRows: CheckRow[],
  enteredRow?: CheckRow,
): string {
  const relevantRows = oldRows.filter(({ stock_quantity }) => S2F(stock_quantity))
  if (enteredRow) relevantRows.push(enteredRow)
  const countedRows = relevantRows.filter(({ quantity }) => quantity !== '')
  const leftOutRows = countedRows.filter((row) => !findSameRow(newRows, row))
  if (!leftOutRows.length) return ''
  // The user has just entered these goods, so the message needs no names.
  const isOnlyEnteredRow = leftOutRows.every((row) => row === enteredRow)
  if (isOnlyEnteredRow) return '数量为0，未列入盘点！'
  const names = leftOutRows.map(({ ware, prop_value_name }) =>
    [ware.name, prop_value_name].join(' ').trim(),
  )
  return `数量为0，未列入盘点：${names.join('、')}`
}

/** Creates a row of the stock check from a row of the stock list. An empty `quantity` means "not counted". */
export const createCheckRow = (
  stockRow: StockRow,
  quantity: unknown = 0,
  batch: CheckBatch[] = [],
): CheckRow => ({
  ware_id: stockRow.ware_id,
  ware: stockRow.ware,
  prop_value_id: S2S(stockRow.prop_value_id),
  prop_value_name: S2S(stockRow.prop_value_name),
  stock_id: S2I(stockRow.stock_id),
  stock_name: S2S(stockRow.stock?.name),
  position_id: S2I(stockRow.position_id),
  position_name: S2S(stockRow.position?.name),
  stock_quantity: stockRow.quantity,
  stock_batch: stockRow.batch ?? [],
  quantity: quantity === '' ? '' : Math.max(sumQuantities(quantity), 0),
  batch,
})

export type FoundWare = SearchBasicResult & { basic: NonNullable<SearchBasicResult['basic']> }

/** Adds scanned goods to the counts: one piece, or all pieces of a carton if the barcode belongs to a carton. */
export function addScannedGoods(
  rows: CheckRow[],
  found: FoundWare,
  store: { id: number; name: string },
): CheckRow[] {
  const { basic, unitrate } = found
  const prop_value_id = S2S(found.prop_value_id)
  const rowKey = { ware_id: basic.id, prop_value_id, stock_id: store.id, position_id: 0 }
  const oldRow = findSameRow(rows, rowKey)
  const pieces = S2F(unitrate) || 1
  return enterCount(rows, {
    ...rowKey,
    ware: basic as Ware,
    prop_value_name: S2S(found.prop_value_name),
    stock_name: store.name,
    position_name: '',
    stock_quantity: S2F(basic.stockquantity),
    stock_batch: [],
    quantity: sumQuantities(oldRow?.quantity, pieces),
    batch: oldRow?.batch ?? [],
  })
}

/**
 * Adds the quantities that were counted in the stock check while the user was counting on another page or sheet, e.g.
 * through scans. The rows returned from there do not include these quantities.
 *
 * `rowsBefore` are the rows of the stock check when the other page was opened, `currentRows` are its rows now.
 */
export function addRowsCountedMeanwhile(
  returnedRows: CheckRow[],
  rowsBefore: CheckRow[],
  currentRows: CheckRow[],
): CheckRow[] {
  let rows = returnedRows
  for (const row of currentRows) {
    const rowBefore = findSameRow(rowsBefore, row)
    const scannedQuantity = subtractQuantity(row.quantity, rowBefore?.quantity)
    if (!scannedQuantity) continue
    const returnedRow = findSameRow(rows, row)
    const quantity = sumQuantities(returnedRow?.quantity, scannedQuantity)
    const batch = returnedRow?.batch ?? row.batch
    rows = enterCount(rows, { ...row, quantity, batch })
  }
  return rows
}

/** The counts of a row as text, for comparisons. A typed "5" equals the number 5, but an empty count differs from 0. */
function comparableText({ quantity, batch = [] }: CheckRow) {
  const batches = batch.map((row) => ({ ...row, quantity: String(row.quantity) }))
  return JSON.stringify([String(quantity), batches])
}

/** Whether the list `others` has the same quantity and the same batches for the goods of this row. */
function hasSameCountIn(others: CheckRow[], row: CheckRow) {
  const other = findSameRow(others, row)
  return !!other && comparableText(row) === comparableText(other)
}

/** The rows may be in any sequence. */
export const haveSameCounts = (rows: CheckRow[] = [], others: CheckRow[] = []) =>
  rows.length === others.length && rows.every((row) => hasSameCountIn(others, row))

/**
 * Merges the counts of this page with the rows on the server, which other users may have changed:
 * - A row that was changed here keeps its count.
 * - A row that was not changed here takes over the count on the server, or is removed if the server no longer has it.
 * - Rows that other users have added are appended.
 *
 * `knownVersions` are the lists of rows that may have been on the server before other users changed them. If a response
 * got lost, nobody knows which of them the server had last. So a row counts as changed here if its count differs from
 * at least one of these lists.
 */
export function mergeCounts(
  ownRows: CheckRow[],
  knownVersions: CheckRow[][],
  serverRows: CheckRow[],
): CheckRow[] {
  const isUnchanged = (row: CheckRow) =>
    knownVersions.every((version) => hasSameCountIn(version, row))
  const wasKnown = (row: CheckRow) => knownVersions.some((version) => findSameRow(version, row))

  const mergedRows = ownRows.flatMap((row) => {
    const serverRow = findSameRow(serverRows, row)
    if (isUnchanged(row)) return serverRow ? [serverRow] : []
    const { quantity, batch } = row
    return [{ ...row, ...serverRow, quantity, batch }]
  })
  const addedByOthers = serverRows.filter((row) => !findSameRow(ownRows, row) && !wasKnown(row))
  return [...mergedRows, ...addedByOthers]
}
