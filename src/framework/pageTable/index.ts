import { parseNumericParams } from '@/core/parseResponse'
import type { PageName } from '@/core/pages'
import { basicPages } from './basic'
import { billPages, billEditor } from './bills'
import { customerPages } from './customers'
import type { PageDescription, PageRows } from './description'
import { tradePages } from './trade'

export type { ComponentDescription, PageDescription } from './description'

const pages: PageRows = { ...billPages, ...basicPages, ...tradePages }
/** The customers' pages, and a bill that only the list of bills opens. */
const extraPages: PageRows = { billRecharge: billEditor('lx-bill-recharge'), ...customerPages }

const lookup =
  (table: PageRows) =>
  (name: string, param: object = {}): PageDescription | undefined =>
    Object.hasOwn(table, name)
      ? table[name as PageName]?.(parseNumericParams(param) as never)
      : undefined

/** The components of a page by its name, with what its opener gave them; nothing for an unknown name. */
export const getPageDescription = lookup(pages)

/** The same for the pages that are asked for where the table has none. */
export const getExtraPage = lookup(extraPages)
