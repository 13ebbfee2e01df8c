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

/** A bill or a row of a bill. It contains the ids of other records, e.g. that of the customer in `client_id`. */
type RecordWithIds = Record<string, unknown>

/** The records that a bill's header refers to, with their basic types. The id of `client`, for example, is `client_id`. */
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

/** The records that are added to a row of a bill. */
export const rowRecordTypes: Record<string, number> = {
  ware: KVS_BASICTYPE_WARE,
  account: KVS_BASICTYPE_ACCOUNT,
}
/** For these records, only the name is added to a row, e.g. `stock_name`. */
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
  const mustBeComplete = true
  const record = await lxapp.cache[basictype]?.getData(id, mustBeComplete)
  return (record ?? {}) as Basic
}

export async function loadRecordName(basictype: number, id: unknown) {
  const record = (await lxapp.cache[basictype]?.getData(id)) as Basic | undefined
  return S2S(record?.name)
}

/** Lists the ids in a bill or row that refer to records of the given `types`. */
export const referencesIn = (record: RecordWithIds, types: Record<string, number>) =>
  Object.entries(types)
    .map(([field, basictype]) => ({ field, basictype, id: record[`${field}_id`] }))
    .filter(({ id }) => S2I(id))

/** Adds the records that a bill's header refers to, e.g. `client` for `client_id`. */
export async function fillBill<Bill extends object>(bill?: Bill): Promise<Bill | undefined> {
  if (!bill) return bill
  const record = bill as RecordWithIds
  for (const { field, basictype, id } of referencesIn(record, headerRecordTypes))
    record[field] = await loadRecord(basictype, id)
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
  const record = row as RecordWithIds
  for (const { field, basictype, id } of referencesIn(record, rowRecordTypes))
    record[field] = await loadRecord(basictype, id)
  if (S2I(record.ware_id)) addUnitAndSkuNames(record)
  for (const { field, basictype, id } of referencesIn(record, rowNameTypes)) {
    const { name } = await loadRecord(basictype, id)
    record[`${field}_name`] = S2S(name)
  }
  return row
}

function addUnitAndSkuNames(row: RecordWithIds) {
  const ware = row.ware as Ware
  row.unitname = getWareUnitName(ware, row.unitno)
  row.originunitname = getWareUnitName(ware, row.originunitno)
  row.prop_value_name = getWarePropValueName(ware, row.prop_value_id)
}

/**
 * Loads all records that the given bills refer to into the caches, several at the same time. `fillBill` alone would load
 * them one after the other, which takes many seconds for a long bill on a weak network. Failures are ignored, because
 * `fillBill` requests the missing records again.
 */
export async function preloadRecords(...bills: ({ detail?: object[] } | undefined)[]) {
  // Many rows refer to the same record. The map contains each record once, so that it is loaded only once.
  const references = new Map<string, { basictype: number; id: unknown }>()
  const addReferences = (record: RecordWithIds, types: Record<string, number>) => {
    for (const { basictype, id } of referencesIn(record, types))
      references.set(`${basictype},${String(id)}`, { basictype, id })
  }
  for (const bill of bills) {
    if (!bill) continue
    addReferences(bill as RecordWithIds, headerRecordTypes)
    for (const row of bill.detail ?? [])
      addReferences(row as RecordWithIds, { ...rowRecordTypes, ...rowNameTypes })
  }
  await forEachConcurrently([...references.values()], ({ basictype, id }) =>
    loadRecord(basictype, id).catch(() => undefined),
  )
}
