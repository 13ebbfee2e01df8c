import { getBasicAction } from '@/actions/registry/basic'
import {
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_CLIENT,
  KVS_BASICTYPE_WARE,
  SEARCH_BY_BARCODE,
  SEARCH_BY_CODE,
  SEARCH_BY_ID,
  SEARCH_BY_NAME,
} from '@/core/constants'
import { partnerKinds } from '@/trade'
import type {
  Basic,
  BasicListParam,
  ClassRow,
  ListData,
  ListParam,
  SearchBasicResult,
} from '@/server/contract'
import { addressesOf } from '../customers/addresses'
import { partnerBalances, quantityAt, stockByWare } from '../ledger'
import { requireRecord, recordsOf } from '../records'
import { requireRight } from '../rights'
import type { Company } from '../world'
import type { Caller, CallerMethods } from './caller'

/** One page of a list. The first page is 0. */
export function pageOf<Row>(rows: Row[], { pageid = 0, pagesize = 30 }: ListParam): ListData<Row> {
  return {
    list: {
      detail: rows.slice(pageid * pagesize, (pageid + 1) * pagesize),
      foot: { totalpage: Math.ceil(rows.length / pagesize) },
    },
  }
}

const searchedFields = ['name', 'code', 'pinyin', 'barcode']

/** Whether a record matches a search text. An empty text matches every record. */
export function matchesSearch(record: Basic, searchstr: unknown): boolean {
  const text = String(searchstr ?? '')
    .trim()
    .toLowerCase()
  const values = searchedFields.map((field) => record[field])
  const barcodes = unitsAndSkus(record).map(({ barcode }) => barcode)
  return [...values, ...barcodes].some((value) =>
    String(value ?? '')
      .toLowerCase()
      .includes(text),
  )
}

/** The additional units and the SKUs of a ware. Each can have its own barcode. */
const unitsAndSkus = ({ unit, sku }: Basic) =>
  [unit, sku].flatMap((parts) => (parts ?? []) as Omit<SearchBasicResult, 'basic'>[])

/** Compares records by the order that the staff have set. Of equal ones, the newest comes first. */
const compareRecords = (a: Basic, b: Basic) => (a.orderno ?? 0) - (b.orderno ?? 0) || b.id - a.id

/** The ids of a class and of all classes below it. */
export const subclassIds = (company: Company, id: number) =>
  new Set(
    recordsOf(company, KVS_BASICTYPE_ASSIGN)
      .filter(({ path }) => String(path).split(',').includes(String(id)))
      .map((record) => record.id),
  )

type RecordFilter = Pick<BasicListParam, 'basictype'> & Partial<BasicListParam> & ListParam

/** The sorted records that match the filters of a list. */
export function findRecords(company: Company, param: RecordFilter): Basic[] {
  const { basictype, subtype, accounttype, searchstr } = param
  const isClass = basictype === KVS_BASICTYPE_ASSIGN
  const { parentid = 0 } = param
  const classes = subclassIds(company, parentid)
  const isInClass = ({ parent_id = 0 }: Basic) => {
    if (isClass) return !param.treemode || parent_id === parentid
    return !parentid || classes.has(parent_id)
  }
  const partners = [param.clienttype ?? 0].flat().filter(Boolean)
  const matchesFlag = (flag: number | undefined, value: unknown) =>
    flag === undefined || flag === -1 || value === flag

  const rows = recordsOf(company, basictype).filter(
    (record) =>
      !record.deleted &&
      (!isClass || !subtype || record.subtype === subtype) &&
      (!accounttype?.length || accounttype.includes(Number(record.accounttype))) &&
      (!partners.length || partners.includes(Number(record.clienttype))) &&
      (!param.stock_id || !record.stock_id || record.stock_id === param.stock_id) &&
      matchesFlag(param.isstop, record.isstop) &&
      matchesFlag(param.isactive, record.isactive) &&
      (!param.brand_id || record.brand_id === param.brand_id) &&
      (!param.tag_id ||
        (record.tag as Basic[] | undefined)?.some(({ id }) => id === param.tag_id)) &&
      isInClass(record) &&
      matchesSearch(record, searchstr),
  )
  return rows.sort(compareRecords)
}

/** Adds to each partner the debts between them and the company. Other records stay as they are. */
function withBalances(company: Company, basictype: number, records: Basic[]): Basic[] {
  if (basictype !== KVS_BASICTYPE_CLIENT && !partnerKinds[basictype]) return records
  const open = partnerBalances(company)
  return records.map((partner) => ({ ...partner, ...open.get(partner.id) }))
}

/** Data source of the record lists. */
export function basicList(caller: Caller, param: RecordFilter): ListData<Basic> {
  const { basictype, accounttype, select } = param
  const right = getBasicAction(basictype, 'list', accounttype?.[0])
  if (right && !select) requireRight(caller, right)

  const page = pageOf(findRecords(caller.company, param), param)
  page.list.detail = withBalances(caller.company, basictype, page.list.detail)
  if (basictype === KVS_BASICTYPE_WARE) {
    const stock = stockByWare(caller.company)
    page.list.detail = page.list.detail.map((ware) => ({
      ...ware,
      clientprice: ware.retailprice,
      stockquantity: stock.get(ware.id) ?? 0,
    }))
  }
  return param.class ? { ...page, class: classesOf(caller.company, basictype) } : page
}

/** The contacts of a partner, with their delivery addresses. */
export const partnerContacts = ({ world, company }: Caller, { client_id }: { client_id: number }) =>
  addressesOf(world, requireRecord(company, KVS_BASICTYPE_CLIENT, client_id))

/** The classes for records of one type. */
export const classesOf = ({ records }: Company, subtype: number) =>
  (records[KVS_BASICTYPE_ASSIGN] ?? []).filter(
    (record) => record.subtype === subtype && !record.deleted,
  ) as unknown as ClassRow[]

/** The field that each type of search compares. */
const comparedFields: Record<number, string | undefined> = {
  [SEARCH_BY_CODE]: 'code',
  [SEARCH_BY_NAME]: 'name',
  [SEARCH_BY_BARCODE]: 'barcode',
  [SEARCH_BY_ID]: 'id',
}

export const basicMethods: CallerMethods = {
  /** Finds a record by code, name, barcode or id. With `stock_id`, the result also has the stock in that store. */
  searchBasic({ company }, { basictype, searchtype, searchstr, stock_id }) {
    const withStock = (basic: Basic, prop_value_id = '') => {
      const place = { ware_id: basic.id, prop_value_id, stock_id: Number(stock_id) }
      const [withBalance] = withBalances(company, basictype, [basic])
      return stock_id ? { ...withBalance, stockquantity: quantityAt(company, place) } : withBalance
    }
    const field = comparedFields[searchtype] ?? 'name'
    const wanted = String(searchstr)
    // Deleted records are still found by id, marked as `deleted`.
    const isSearchable = (record: Basic) => field === 'id' || !record.deleted
    for (const basic of recordsOf(company, basictype).filter(isSearchable)) {
      if (String(basic[field]) === wanted) return { basic: withStock(basic) }
      if (field !== 'barcode') continue
      const part = unitsAndSkus(basic).find(({ barcode }) => barcode === wanted)
      if (!part) continue
      const { unitno, unitrate, unitname, barcode, prop_value_id, prop_value_name } = part
      const found = { unitno, unitrate, unitname, barcode, prop_value_id, prop_value_name }
      return { basic: withStock(basic, prop_value_id), ...found }
    }
    return {}
  },

  getBasicList({ company }, { basictype, subtype, updateflag = -1, pageid, pagesize }) {
    const rows = recordsOf(company, basictype).filter(
      (record) =>
        Number(record.updateflag) > updateflag && (!subtype || record.subtype === subtype),
    )
    return pageOf(rows, { pageid, pagesize }).list
  },
}
