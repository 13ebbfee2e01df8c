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

/** Adds up quantities, which may also be typed texts. */
export const sum = (...quantities: unknown[]) =>
  F2F(
    quantities.reduce<number>((total, quantity) => total + S2F(quantity), 0),
    DECIMAL_QUANTITY,
  )

/** Whether the quantity is 0 or empty. Text without a number, such as ".", is unfinished input and not 0. */
const isZero = ({ quantity }: CheckRow) => !quantity || parseFloat(String(quantity)) <= 0

/**
 * Enters a count into the row for the same goods and place. Goods without a row get a new one, unless their count is 0.
 * A row that was changed to 0 stays in the list at first. It is removed when goods without a row are entered.
 */
export function enterCount(rows: CheckRow[], counted: CheckRow): CheckRow[] {
  const oldRow = findSameRow(rows, counted)
  if (!oldRow) return [...rows, counted].filter((row) => !isZero(row))
  const { quantity, batch } = counted
  return rows.map((row) => (row === oldRow ? { ...row, quantity, batch } : row))
}

/**
 * `enterCount` leaves out goods with a count of 0. This function returns a message about them, or an empty text if the
 * user needs no message. The message is about `enteredRow`, which the user has just entered, and about older rows whose
 * goods are in stock according to the system.
 */
export function leftOutMessage(
  oldRows: CheckRow[],
  newRows: CheckRow[],
  enteredRow?: CheckRow,
): string {
  const isLeftOut = (row: CheckRow) => row.quantity !== '' && !findSameRow(newRows, row)
  const removedRows = oldRows.filter((row) => S2F(row.stock_quantity) && isLeftOut(row))
  const leftOutRows = [...removedRows]
  if (enteredRow && isLeftOut(enteredRow)) leftOutRows.push(enteredRow)
  if (!leftOutRows.length) return ''
  // The user knows which goods were just entered. Names are only needed for other goods.
  if (!removedRows.length) return '数量为0，未列入盘点！'
  const names = leftOutRows.map(({ ware, prop_value_name }) =>
    [ware.name, prop_value_name].join(' ').trim(),
  )
  return `数量为0，未列入盘点：${names.join('、')}`
}

/** Creates a row of the check from a row of the stock list. An empty quantity means that the goods were not counted. */
export const createCheckRow = (
  stockRow: StockRow,
  quantity: unknown,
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
  quantity: quantity === '' ? '' : Math.max(sum(quantity), 0),
  batch,
})

/** Adds scanned goods to the counts: one piece, or all pieces of a carton if the barcode belongs to a carton. */
export function addScannedGoods(
  rows: CheckRow[],
  found: SearchBasicResult & { basic: NonNullable<SearchBasicResult['basic']> },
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
    quantity: sum(oldRow?.quantity, pieces),
    batch: oldRow?.batch ?? [],
  })
}

/**
 * Scanned goods can be added to the check while the user counts on another page, for example if the user opened that
 * page before the server had responded to the scan. The other page does not know these goods. This function adds them
 * to the rows that the other page has returned.
 *
 * `rowsBefore` are the rows of the check when the other page was opened, `currentRows` those of now.
 */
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

/** The counts of a row as text, for comparisons. A typed "5" equals the number 5, but an empty count differs from 0. */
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
 * Merges the counts of this page with the rows on the server, which others may have changed:
 * - A row that was changed here keeps its count.
 * - A row that was not changed here takes over the count on the server, or is removed if the server no longer has it.
 * - Rows that others have added are appended.
 *
 * `knownVersions` are the lists of rows that this page has loaded or sent. A row counts as changed here if it differs
 * from any of them.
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
    if (isUnchanged(row)) return serverRow ? [serverRow] : []
    const { quantity, batch } = row
    return [{ ...row, ...serverRow, quantity, batch }]
  })
  const addedByOthers = serverRows.filter((row) => !findSameRow(ownRows, row) && !wasKnown(row))
  return [...mergedRows, ...addedByOthers]
}
