import type { Done, Method } from '@/core/protocol'

/** A basic record; each kind adds fields of its own. */
export interface Basic {
  id: number
  name: string
  code?: string
  pinyin?: string
  orderno?: number
  memo?: string
  isstop?: number
  deleted?: number
  updateflag?: number
  parent_id?: number
  clienttype?: number
  [field: string]: unknown
}

export interface SearchBasicParam {
  basictype: number
  /** What `searchstr` is compared with. */
  searchtype: number
  searchstr: string | number
  [key: string]: unknown
}

export interface SearchBasicResult {
  basic?: Basic
  unitno?: number
  unitrate?: number
  unitname?: string
  barcode?: string
  prop_value_id?: string
  prop_value_name?: string
}

export interface GetBasicListParam {
  basictype: number
  type: number
  mode?: number
  subtype?: number
  updateflag?: number
  pageid?: number
  pagesize?: number
}

/** What the record list sends to the source `basicList`, beside its paging keys. */
export interface BasicListParam {
  basictype: number
  subtype?: number
  accounttype?: number[]
  /** -1 for all. */
  isstop: number
  isactive: number
  tag_id: number
  brand_id: number
  parentid: number
  /** 1 answers only what lies right under `parentid`. */
  treemode: number
  select?: boolean
}

export interface BasicMethods {
  searchBasic: Method<SearchBasicParam, SearchBasicResult>
  getBasicList: Method<GetBasicListParam, { detail: Basic[]; foot: { totalpage?: number } }>
  saveBasic: Method<
    { basictype: number; basicid?: number; name: string; [field: string]: unknown },
    { basicid: number }
  >
  deleteBasic: Method<{ basictype: number; basicid: number }, Done>
}
