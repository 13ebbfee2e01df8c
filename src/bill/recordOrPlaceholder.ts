import { S2I } from '@/core/comDriver'

/**
 * Returns a record that a bill refers to, e.g. its customer. If that record no longer exists, returns a placeholder
 * with its id instead, so that saving the bill keeps the reference. Returns undefined if the bill refers to no record.
 */
export function recordOrPlaceholder<Record extends { id?: number; name?: string }>(
  record: Partial<Record> | undefined,
  id: unknown,
): Partial<Record> | undefined {
  if (record?.id) return record
  if (S2I(id)) return { id: S2I(id), name: '已删除' } as Partial<Record>
}
