import type { Method } from '@/core/protocol'

/** One request for all data sources of a page. The keys of `components` are component ids. */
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
  /** Whether to return the classes, too. */
  class?: boolean
  /** 0 for all. */
  classid?: number
  /** Starts at 0. */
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
  /** Ids from the top class to this one, e.g. "1,2,4". */
  path: string
}

export interface PageDataMethods {
  getPageData: Method<PageDataRequest, PageDataReply>
}
