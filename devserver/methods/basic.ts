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
import { partnerKinds } from '@/core/partnerKinds'
import type {
  Basic,
  BasicListParam,
  ClassRow,
  ListData,
  ListParam,
  SearchBasicResult,
} from '@/server/contract'
import { stockOf } from '../ledger'
import { Refusal } from '../refusal'
import { requireRight } from '../rights'
import { letters } from '../letters'
import { createRecord } from '../seed/records'
import type { Company } from '../world'
import type { Caller, CallerMethods } from './caller'

/** The records of a type; partners of every kind lie together. */
const tableOf = ({ records }: Company, basictype: number): Basic[] =>
  (records[partnerKinds[basictype] ? KVS_BASICTYPE_CLIENT : basictype] ??= [])

function recordsOf(company: Company, basictype: number): Basic[] {
  const kinds = partnerKinds[basictype]
  return tableOf(company, basictype).filter(
    ({ clienttype }) => !kinds || kinds.includes(Number(clienttype)),
  )
}

/** One page of rows, counted from 0. */
export function pageOf<Row>(rows: Row[], { pageid = 0, pagesize = 30 }: ListParam): ListData<Row> {
  return {
    list: {
      detail: rows.slice(pageid * pagesize, (pageid + 1) * pagesize),
      foot: { totalpage: Math.ceil(rows.length / pagesize) },
    },
  }
}

const searched = ['name', 'code', 'pinyin', 'barcode']

/** Whether a record is found by what somebody typed; nothing typed finds all. */
function isFound(record: Basic, searchstr: unknown): boolean {
  const text = String(searchstr ?? '')
    .trim()
    .toLowerCase()
  const values = searched.map((field) => record[field])
  return [...values, ...partsOf(record).map(({ barcode }) => barcode)].some((value) =>
    String(value ?? '')
      .toLowerCase()
      .includes(text),
  )
}

/** The further units and the SKUs of a ware: each has a barcode of its own. */
const partsOf = ({ unit, sku }: Basic) =>
  [unit, sku].flatMap((parts) => (parts ?? []) as Omit<SearchBasicResult, 'basic'>[])

/** The source of the record list. */
export function basicList(
  caller: Caller,
  param: Pick<BasicListParam, 'basictype'> & Partial<BasicListParam> & ListParam,
): ListData<Basic> {
  const { basictype, subtype, accounttype, select, searchstr } = param
  const right = getBasicAction(basictype, 'list', accounttype?.[0])
  if (right && !select) requireRight(caller, right)

  const isClass = basictype === KVS_BASICTYPE_ASSIGN
  const under = (record: Basic) =>
    isClass
      ? !param.treemode || record.parent_id === (param.parentid ?? 0)
      : !param.parentid ||
        String(record.parent_path ?? '')
          .split(',')
          .includes(`${param.parentid}`)

  const rows = recordsOf(caller.company, basictype).filter(
    (record) =>
      !record.deleted &&
      (!isClass || !subtype || record.subtype === subtype) &&
      (!accounttype?.length || accounttype.includes(Number(record.accounttype))) &&
      ([undefined, -1].includes(param.isstop) || record.isstop === param.isstop) &&
      ([undefined, -1].includes(param.isactive) || record.isactive === param.isactive) &&
      (!param.brand_id || record.brand_id === param.brand_id) &&
      (!param.tag_id ||
        (record.tag as Basic[] | undefined)?.some(({ id }) => id === param.tag_id)) &&
      under(record) &&
      isFound(record, searchstr),
  )
  const page = pageOf(rows, param)
  if (basictype === KVS_BASICTYPE_WARE) {
    const stock = stockOf(caller.company)
    page.list.detail = page.list.detail.map((ware) => ({
      ...ware,
      clientprice: ware.retailprice,
      stockquantity: stock.get(ware.id) ?? 0,
    }))
  }
  return param.class ? { ...page, class: classesOf(caller.company, basictype) } : page
}

const classesOf = ({ records }: Company, subtype: number) =>
  (records[KVS_BASICTYPE_ASSIGN] ?? []).filter(
    (record) => record.subtype === subtype,
  ) as unknown as ClassRow[]

/** The field that a kind of search compares. */
const fields: Record<number, string | undefined> = {
  [SEARCH_BY_CODE]: 'code',
  [SEARCH_BY_NAME]: 'name',
  [SEARCH_BY_BARCODE]: 'barcode',
  [SEARCH_BY_ID]: 'id',
}

export const basicMethods: CallerMethods = {
  searchBasic({ company }, { basictype, searchtype, searchstr }) {
    const field = fields[searchtype] ?? 'name'
    const wanted = String(searchstr)
    for (const basic of recordsOf(company, basictype)) {
      if (String(basic[field]) === wanted) return { basic }
      const part = field === 'barcode' && partsOf(basic).find(({ barcode }) => barcode === wanted)
      if (part) {
        const { unitno, unitrate, unitname, barcode, prop_value_id, prop_value_name } = part
        return { basic, unitno, unitrate, unitname, barcode, prop_value_id, prop_value_name }
      }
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

  saveBasic(caller, { basictype, basicid, ...fields }) {
    const word = basicid ? 'edit' : 'add'
    requireRight(caller, getBasicAction(basictype, word, fields.accounttype))
    if (!fields.name.trim()) throw new Refusal('请输入名称！')
    const { world, company } = caller
    const updateflag = world.nextId++
    if (!basicid) {
      const clienttype = partnerKinds[basictype]?.[0]
      const table = tableOf(company, basictype)
      const record = createRecord(basictype, updateflag, fields.name, table.length)
      table.push(Object.assign(record, { clienttype }, fields))
      return { basicid: updateflag }
    }
    const pinyin = letters(fields.name)
    Object.assign(own(company, basictype, basicid), { pinyin }, fields, { updateflag })
    return { basicid }
  },

  deleteBasic(caller, { basictype, basicid }) {
    const record = own(caller.company, basictype, basicid)
    requireRight(caller, getBasicAction(basictype, 'del', record.accounttype))
    if (basictype === KVS_BASICTYPE_WARE && stockOf(caller.company).get(basicid))
      throw new Refusal('该商品已有业务发生，不能删除！')
    record.deleted = 1
  },
}

/** A record of the caller's own company. */
function own(company: Company, basictype: number, id: number): Basic {
  const record = recordsOf(company, basictype).find((entry) => entry.id === Number(id))
  if (!record) throw new Refusal('记录不存在！')
  return record
}
