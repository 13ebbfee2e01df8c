import { showPage } from '@/core/appDriver'
import type { FilterRow } from '../../filter/rows'

/** Narrows a list to bills of one kind. */
export const billType: FilterRow = {
  key: 'billtypes',
  caption: '单据类型',
  initial: [],
  async pick() {
    const result = await showPage({ page: 'billSelect', dyncMode: true, select: true })
    return result?.success ? { value: [result.data.id], name: result.data.name } : undefined
  },
}
