import { parseNumericParams } from '@/core/parseResponse'
import type { PageName } from '@/core/pages'
import { basicPages } from './basic'
import { billPages, billEditor } from './bills'
import { customerPages } from './customers'
import type { PageDescription, PageRows } from './description'
import { tradePages } from './trade'

export type { ComponentDescription, PageDescription } from './description'

const pages: PageRows = { ...billPages, ...basicPages, ...tradePages }
/** The pages of customers, and a kind of bill that can only be opened from the list of bills. */
const extraPages: PageRows = { billRecharge: billEditor('lx-bill-recharge'), ...customerPages }

const lookup =
  (table: PageRows) =>
  (name: string, param: object = {}): PageDescription | undefined =>
    Object.hasOwn(table, name)
      ? table[name as PageName]?.(parseNumericParams(param) as never)
      : undefined

/** The description of a page, given the parameters it is opened with; undefined for an unknown name. */
export const getPageDescription = lookup(pages)

/** The same for pages that are not in the main table. */
export const getExtraPage = lookup(extraPages)
