/*
 * Builds the shop's designed pages from a fixed table. `webPage` looks up the design by page id,
 * picks the goods on sale that carry its tag, and returns a header, a notice bar and a goods
 * chart. Prices and stock come from `wareRows`, so they depend on the visitor.
 */
import * as c from '@/core/constants'
import type { Basic, PageControlConfig, WebPageConfig } from '@/server/contract'
import { findRecords } from '../methods/basic'
import type { Visitor } from './caller'
import { wareRows, onSaleFilter } from './goods'

/** A page that a company has designed: a notice with a link to another page, and goods with a tag. */
interface Design {
  title: string
  notice: string
  /**
   * Must be a key of `designs`, otherwise the notice links to a page for which `webPage` returns
   * null.
   */
  leadsTo: number
  tag: string
  sub_type: string
}

const designs: Record<number, Design | undefined> = {
  1: {
    title: '本周特价',
    notice: '新品到货，点此查看',
    leadsTo: 2,
    tag: '促销',
    sub_type: c.PAGE_CONTROL_WARE_CHART_R12,
  },
  2: {
    title: '新品推荐',
    notice: '本周特价，点此查看',
    leadsTo: 1,
    tag: '新品',
    sub_type: c.PAGE_CONTROL_WARE_CHART_LR,
  },
}

const header: PageControlConfig = {
  type: c.PAGE_CONTROL_HEADER,
  left: { type: c.PAGE_CONTROL_HEADER_BUTTON_CLOSE },
  title: { type: c.PAGE_CONTROL_HEADER_TITLE_NAME },
  right: { type: c.PAGE_CONTROL_HEADER_BUTTON_CART },
}

/** A designed page with its goods, at the visitor's prices. */
export function webPage(visitor: Visitor, page_id: number): WebPageConfig | null {
  const design = designs[page_id]
  if (!design) return null
  const { title, notice, leadsTo, tag, sub_type } = design
  // Tags are matched by their exact name, so renaming a tag empties the chart. Of the matches, the
  // first eight are shown.
  const wares = findRecords(visitor.company, onSaleFilter).filter((ware) =>
    (ware.tag as Basic[]).some(({ name }) => name === tag),
  )
  const link = { type: c.PAGE_CONTROL_LINKTYPE_PAGE, id: leadsTo }
  return {
    content: {
      title,
      controls: [
        header,
        { type: c.PAGE_CONTROL_NOTICE_BAR, message: notice, link, space: 10 },
        { type: c.PAGE_CONTROL_WARE_CHART, sub_type, wares: wareRows(visitor, wares.slice(0, 8)) },
      ],
    },
  }
}
