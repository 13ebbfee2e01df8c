import type { Method } from '@/core/protocol'

/** One call for all data sources of a page, by component id. */
export interface PageDataRequest {
  pageid: number
  components: Record<string, { servermethod: string; [key: string]: unknown }>
  tenant_app_id?: number
}

export interface PageDataReply {
  components: Record<string, { servermethod: string; data?: unknown }>
}

/** What a paged list adds to the request of its source. */
export interface ListParam {
  /** Answer the classes too. */
  class?: boolean
  /** 0 for all. */
  classid?: number
  /** From 0. */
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
  /** The ids from the top class down to this one, as "1,2,4". */
  path: string
}

export interface PageDataMethods {
  getPageData: Method<PageDataRequest, PageDataReply>
}
