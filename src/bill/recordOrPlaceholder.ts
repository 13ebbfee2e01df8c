import { S2I } from '@/core/comDriver'

/**
 * Returns a record that a bill refers to. If it was deleted, a placeholder with its id is returned, so that saving the
 * bill keeps the reference.
 */
export function recordOrPlaceholder<Record extends { id?: number; name?: string }>(
  record: Partial<Record> | undefined,
  id: unknown,
): Partial<Record> | undefined {
  if (record?.id) return record
  return S2I(id) ? ({ id: S2I(id), name: '已删除' } as Partial<Record>) : undefined
}
