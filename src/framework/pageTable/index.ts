import { parseNumericParams } from '@/core/parseResponse'
import type { PageName } from '@/core/pages'
import { basicPages } from './basic'
import { billPages, billEditor } from './bills'
import { customerPages } from './customers'
import type { PageDescription, PageRows } from './description'
import { tradePages } from './trade'

export type { ComponentDescription, PageDescription } from './description'

/** The pages for staff. Customers use some of these pages too, e.g. the search for goods. */
const pages: PageRows = { ...billPages, ...basicPages, ...tradePages }
/** The pages for `getExtraPageDescription`: the recharge bill, and pages for customers, e.g. to pay an order. */
const extraPages: PageRows = { billRecharge: billEditor('lx-bill-recharge'), ...customerPages }

function findDescription(
  table: PageRows,
  name: string,
  param: object,
): PageDescription | undefined {
  if (!Object.hasOwn(table, name)) return undefined
  const describePage = table[name as PageName]
  return describePage?.(parseNumericParams(param) as never)
}

export const getPageDescription = (name: string, param: object = {}) =>
  findDescription(pages, name, param)

export const getExtraPageDescription = (name: string, param: object = {}) =>
  findDescription(extraPages, name, param)
