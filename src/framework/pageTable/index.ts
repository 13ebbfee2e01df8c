import { basicPages } from './basic'
import { billPages } from './bills'
import type { PageDescription, PageKeys, PageRow } from './description'
import { tradePages } from './trade'

export type { ComponentDescription, PageDescription } from './description'

const pages: Record<string, PageRow> = { ...billPages, ...basicPages, ...tradePages }

/** The components of a page by its name, with what its opener gave them; nothing for an unknown name. */
export const getPageDescription = (
  name: string,
  param: PageKeys = {},
): PageDescription | undefined => (Object.hasOwn(pages, name) ? pages[name](param) : undefined)
