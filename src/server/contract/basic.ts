import type { Done, Method } from '@/core/protocol'
import type { ClassRow, ListData, ListParam } from './pageData'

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

/** What a list of records may be narrowed to, and which page of it. */
export interface BasicListOptions {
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
  /** Partners of these kinds only; 0 is every kind. */
  clienttype?: number | number[]
  /** Positions of one store only. */
  stock_id?: number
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

/** A record to edit, with what its form offers beside it. */
export interface BasicEditData {
  basic: Omit<Basic, 'id' | 'name'> & { id?: number; name?: string }
  plug?: EditPlug
}

export interface EditPlug {
  /** The classes of the edited class's type. */
  assign?: Named[]
  tag?: Named[]
  client_kind?: (Named & { discount?: number })[]
  prop?: (Named & { props?: Named[] })[]
  /** What base units are called. */
  unit?: string[]
  /** How the company's special sale prices work. */
  pricetype?: number
  minorder?: number
  handorder?: number
  /** Where pictures go. */
  upload?: unknown
}

type Named = Pick<Basic, 'id' | 'name'>

/** The data sources of the records' pages, where they are asked for something that no screen shows. */
export interface BasicSources {
  basicList: { param: Partial<BasicListParam> & ListParam; data: ListData<Basic> }
  basicEdit: {
    param: { basictype: number; subtype?: number; basicid?: number }
    data: BasicEditData
  }
}

/** What nothing reads yet stays as the server sends it. */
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
