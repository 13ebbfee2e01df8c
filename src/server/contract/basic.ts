import type { Done, Method } from '@/core/protocol'
import type { ClassRow, ListData, ListParam } from './pageData'

/** A record such as a ware or a customer. Each type of record has further fields of its own. */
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
  /** Which field `searchstr` is compared with. */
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

/** Filters for a list of records, and which page of the list to load. */
export interface BasicListOptions {
  mode?: number
  subtype?: number
  updateflag?: number
  pageid?: number
  pagesize?: number
}

/** Parameters of the data source `basicList`, in addition to those in `ListParam`. */
export interface BasicListParam {
  basictype: number
  subtype?: number
  accounttype?: number[]
  /** Only customers or suppliers of these types; 0 for all. */
  clienttype?: number | number[]
  /** Only positions (such as shelves) in this store. */
  stock_id?: number
  /** 1 for discontinued records, 0 for all others, -1 for both. */
  isstop: number
  isactive: number
  tag_id: number
  brand_id: number
  parentid: number
  /** With 1, only records directly under `parentid`. */
  treemode: number
  select?: boolean
}

/** A record to edit, with the lists and rules that its form needs. */
export interface BasicEditData {
  basic: Omit<Basic, 'id' | 'name'> & { id?: number; name?: string }
  plug?: EditPlug
}

export interface EditPlug {
  /** The categories of the same type, if the record is itself a category. */
  assign?: Named[]
  tag?: Named[]
  client_kind?: (Named & { discount?: number })[]
  prop?: (Named & { props?: Named[] })[]
  /** The usual names of base units. */
  unit?: string[]
  /** The kind of special sale prices that the company uses. */
  pricetype?: number
  minorder?: number
  handorder?: number
  /** Settings for the upload of pictures. */
  upload?: unknown
}

type Named = Pick<Basic, 'id' | 'name'>

/** The data sources for basic records. `askSource` can load them. */
export interface BasicSources {
  basicList: { param: Partial<BasicListParam> & ListParam; data: ListData<Basic> }
  basicEdit: {
    param: { basictype: number; subtype?: number; basicid?: number }
    data: BasicEditData
  }
}

/** The type `unknown` stands for results that the client does not use yet. */
export interface BasicMethods {
  searchBasic: Method<SearchBasicParam, SearchBasicResult>
  getBasicList: Method<
    BasicListOptions & { basictype: number; type: number },
    { detail: Basic[]; foot: { totalpage?: number } }
  >
  getListPlug: Method<{ actionid: number }, { assign?: ClassRow[] } | null>
  getBasicEdit: Method<object, unknown>
  saveBasic: Method<
    { basictype: number; basicid?: number; name: string; [field: string]: unknown },
    { basicid: number }
  >
  deleteBasic: Method<{ basictype: number; basicid: number }, Done>
  changeBasicState: Method<{ basictype: number; basicid: number; state: number }, Done>
  basicBatch: Method<{ basictype: number; actiontype: number; basics: unknown }, Done>
  importBasic: Method<
    { actionid: number; basictype: number; file: unknown; synctype: number },
    unknown
  >
  getImportResult: Method<{ logid: number }, unknown>
  getUploadParam: Method<object, unknown>
  getAlbumList: Method<object, unknown>

  saveStore: Method<
    { basicid: number; lng: number; lat: number; home_page: unknown; plq_ware_style: unknown },
    Done
  >
  saveTenant: Method<object, Done>
  saveTenantApp: Method<object, Done>

  getAccountList: Method<{ accounttype: number }, unknown>
  updateAccountInit: Method<{ account_id: number; sumto00: number }, Done>
  removeAccountName: Method<{ client_id: number }, Done>
  activateAccountName: Method<{ client_id: number }, Done>
  getClientByAccountName: Method<{ accountname: string }, unknown>
  updateClientInit: Method<
    {
      client_id: number
      receivesumto00: number
      prereceivesumto00: number
      payablesumto00: number
      prepayablesumto00: number
      balancesumto00: number
    },
    Done
  >

  getFreightList: Method<{ mode: number }, unknown>
  getFreightEdit: Method<{ id: number }, unknown>
  saveFreights: Method<object, Done>
  deleteFreight: Method<{ id: number }, Done>
}
