import { S2I } from '@/core/comDriver'

/** The record that a bill names by its id. One that is gone is still named, and goes back as it came. */
export function recordOrDeleted<Record extends { id?: number; name?: string }>(
  record: Partial<Record> | undefined,
  id: unknown,
): Partial<Record> | undefined {
  if (record?.id) return record
  return S2I(id) ? ({ id: S2I(id), name: '已删除' } as Partial<Record>) : undefined
}
