import { checkLimit } from '@/actions'
import { showPage, tapCounts } from '@/core/appDriver'

/** What leads to a page: its name, what it is opened with, and the right it takes. */
export interface PageEntry {
  page: string
  param?: Record<string, unknown>
  right?: number
}

export async function openEntry({ page, param, right }: PageEntry) {
  if (!(await tapCounts())) return
  if (!right || checkLimit(right)) void showPage({ ...param, page, dyncMode: true })
}
