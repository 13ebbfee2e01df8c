/*
 * Filters a list by one kind of bill; the id picked on another page becomes a one-element array,
 * like the empty `initial`.
 */
import { openPage } from '@/core/appDriver'
import type { FilterRow } from '../../filter/filterRows'

async function pickBillType() {
  const picked = await openPage('billSelect')
  if (!picked) return undefined
  const { id, name } = picked.data
  return { value: [id], name }
}

export const billTypeFilter: FilterRow = {
  key: 'billtypes',
  caption: '单据类型',
  initial: [],
  pick: pickBillType,
}
