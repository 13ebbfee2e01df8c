import { openPage } from '@/core/appDriver'
import type { FilterRow } from '../../filter/filterRows'

async function pickBillType() {
  const picked = await openPage('billSelect')
  if (!picked) return undefined
  const { id, name } = picked.data
  return { value: [id], name }
}

/** The filter row that limits a list to one kind of bill. */
export const billTypeFilter: FilterRow = {
  key: 'billtypes',
  caption: '单据类型',
  initial: [],
  pick: pickBillType,
}
