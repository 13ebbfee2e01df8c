import { getWarePropValueName, getWareUnitName, type Ware } from '@/trade'
import { forEachConcurrently } from '@/core/concurrency'
import { S2I, S2S } from '@/core/comDriver'
import {
  KVS_BASICTYPE_ACCOUNT,
  KVS_BASICTYPE_BRANCH,
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_PERSON,
  KVS_BASICTYPE_POSITION,
  KVS_BASICTYPE_STOCK,
  KVS_BASICTYPE_WARE,
} from '@/core/constants'
import { lxapp } from '@/core/lxapp'
import type { Basic } from './contract'

/** A bill or one of its rows, with the ids of other records, e.g. `client_id`. */
type RecordWithIds = Record<string, unknown>
type BillWithRows = { detail?: object[] }

/**
 * The fields of a bill's header that contain records, with the types of these records. The server sends only the ids,
 * e.g. `client_id`. `fillBill` loads the records, e.g. into `client`.
 */
export const headerRecordTypes: Record<string, number> = {
  client: KVS_BASICTYPE_CLIENT,
  stock: KVS_BASICTYPE_STOCK,
  stock_in: KVS_BASICTYPE_STOCK,
  stock_out: KVS_BASICTYPE_STOCK,
  position_in: KVS_BASICTYPE_POSITION,
  position_out: KVS_BASICTYPE_POSITION,
  person: KVS_BASICTYPE_PERSON,
  branch: KVS_BASICTYPE_BRANCH,
  bank: KVS_BASICTYPE_ACCOUNT,
  express: KVS_BASICTYPE_CLIENT,
  express_account: KVS_BASICTYPE_ACCOUNT,
}

/** The fields of a row that contain records, with the types of these records. `fillBillDetail` loads the records. */
export const rowRecordTypes: Record<string, number> = {
  ware: KVS_BASICTYPE_WARE,
  account: KVS_BASICTYPE_ACCOUNT,
}
/** The records of which a row gets only the name, e.g. `stock_name` for `stock`, with their types. */
export const rowNameTypes: Record<string, number> = {
  stock: KVS_BASICTYPE_STOCK,
  stock_in: KVS_BASICTYPE_STOCK,
  stock_out: KVS_BASICTYPE_STOCK,
  position_in: KVS_BASICTYPE_POSITION,
  position_out: KVS_BASICTYPE_POSITION,
  provider: KVS_BASICTYPE_CLIENT,
}

/** Loads a complete record. The cache may contain a short version of the record, which is not enough for a bill. */
async function loadRecord(basictype: number, id: unknown) {
  const record = await lxapp.cache[basictype]?.getData(id, true)
  return (record ?? {}) as Basic
}

export async function loadRecordName(basictype: number, id: unknown) {
  const record = (await lxapp.cache[basictype]?.getData(id)) as Basic | undefined
  return S2S(record?.name)
}

/** Lists the records that a bill or row refers to. The keys of `typeByField` are field names without `_id`. */
export const referencesIn = (record: RecordWithIds, typeByField: Record<string, number>) =>
  Object.entries(typeByField)
    .map(([field, basictype]) => ({ field, basictype, id: record[`${field}_id`] }))
    .filter(({ id }) => S2I(id))

async function addRecords(target: RecordWithIds, typeByField: Record<string, number>) {
  for (const { field, basictype, id } of referencesIn(target, typeByField))
    target[field] = await loadRecord(basictype, id)
}

/** Loads the records that a bill's header refers to, and adds them to the bill, e.g. `client` for `client_id`. */
export async function fillBill<Bill extends object>(bill?: Bill): Promise<Bill | undefined> {
  if (bill) await addRecords(bill as RecordWithIds, headerRecordTypes)
  return bill
}

export async function fillBillDetails<Row extends object>(
  rows?: Row[],
): Promise<Row[] | undefined> {
  for (const row of rows ?? []) await fillBillDetail(row)
  return rows
}

/** Adds the records and names that a row refers to. A goods row also gets the names of its units and of its SKU. */
export async function fillBillDetail<Row extends object>(row?: Row): Promise<Row | undefined> {
  if (!row) return
  const fields = row as RecordWithIds
  await addRecords(fields, rowRecordTypes)
  if (S2I(fields.ware_id)) addUnitAndSkuNames(fields)
  await addRecordNames(fields)
  return row
}

async function addRecordNames(row: RecordWithIds) {
  for (const { field, basictype, id } of referencesIn(row, rowNameTypes)) {
    const { name } = await loadRecord(basictype, id)
    row[`${field}_name`] = S2S(name)
  }
}

/** `row.ware` must already be loaded, because it contains the names. */
function addUnitAndSkuNames(row: RecordWithIds) {
  const ware = row.ware as Ware
  row.unitname = getWareUnitName(ware, row.unitno)
  row.originunitname = getWareUnitName(ware, row.originunitno)
  row.prop_value_name = getWarePropValueName(ware, row.prop_value_id)
}

/**
 * Loads the records that the given bills refer to into the caches, several at the same time. Without this function,
 * they would be loaded one by one, which takes too long for long bills. Failures are ignored, because the callers
 * request missing records again.
 */
export async function preloadRecords(...bills: (BillWithRows | undefined)[]) {
  // The map contains each record only once, although many rows may refer to the same record.
  const uniqueReferences = new Map<string, { basictype: number; id: unknown }>()
  for (const { basictype, id } of bills.flatMap(allReferencesIn))
    uniqueReferences.set(`${basictype},${String(id)}`, { basictype, id })
  await forEachConcurrently([...uniqueReferences.values()], ({ basictype, id }) =>
    loadRecord(basictype, id).catch(() => undefined),
  )
}

function allReferencesIn(bill?: BillWithRows) {
  if (!bill) return []
  const rows = bill.detail ?? []
  const rowTypes = { ...rowRecordTypes, ...rowNameTypes }
  return [
    ...referencesIn(bill as RecordWithIds, headerRecordTypes),
    ...rows.flatMap((row) => referencesIn(row as RecordWithIds, rowTypes)),
  ]
}
