import { readParam } from '@/core/answer'
import type { PageName } from '@/core/pages'
import { basicPages } from './basic'
import { billPages, editor } from './bills'
import { customerPages } from './customers'
import type { PageDescription, PageRows } from './description'
import { tradePages } from './trade'

export type { ComponentDescription, PageDescription } from './description'

const pages: PageRows = { ...billPages, ...basicPages, ...tradePages }
/** The customers' pages, and a bill that only the list of bills opens. */
const furtherPages: PageRows = { billRecharge: editor('lx-bill-recharge'), ...customerPages }

const look =
  (table: PageRows) =>
  (name: string, param: object = {}): PageDescription | undefined =>
    Object.hasOwn(table, name) ? table[name as PageName]?.(readParam(param) as never) : undefined

/** The components of a page by its name, with what its opener gave them; nothing for an unknown name. */
export const getPageDescription = look(pages)

/** The same for the pages that are asked for where the table has none. */
export const getFurtherPage = look(furtherPages)
