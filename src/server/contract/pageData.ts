import type { Method } from '@/core/protocol'

/** A request for one or more data sources. The response has the same keys in `components`. */
export interface PageDataRequest {
  pageid: number
  components: Record<string, { servermethod: string; [key: string]: unknown }>
  tenant_app_id?: number
}

export interface PageDataReply {
  components: Record<string, { servermethod: string; data?: unknown }>
}

/** Parameters of every paged list. */
export interface ListParam {
  /** Whether to return the categories, too. */
  class?: boolean
  /** The category; 0 for all. */
  classid?: number
  /** The page of the list, starting at 0. */
  pageid?: number
  pagesize?: number
  searchstr?: string
}

export interface ListData<Row = unknown, Foot = object> {
  class?: ClassRow[]
  list: { detail: Row[]; foot: Foot & { totalpage: number } }
}

export interface ClassRow {
  id: number
  name: string
  parent_id: number
  /** The ids from the top category down to this category, e.g. "1,2,4". */
  path: string
}

export interface PageDataMethods {
  getPageData: Method<PageDataRequest, PageDataReply>
}
