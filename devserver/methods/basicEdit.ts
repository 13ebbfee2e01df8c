import { getBasicAction } from '@/actions/registry/basic'
import { isOA } from '@/core/comDriver/list'
import {
  KVS_BASICTYPE_AREA,
  KVS_BASICTYPE_ASSIGN,
  KVS_BASICTYPE_BRANCH,
  KVS_BASICTYPE_BRAND,
  KVS_BASICTYPE_CLIENT_KIND,
  KVS_BASICTYPE_CLIENT_SERVICE,
  KVS_BASICTYPE_PERSON,
  KVS_BASICTYPE_PROP,
  KVS_BASICTYPE_PROP_VALUE,
  KVS_BASICTYPE_SHOP,
  KVS_BASICTYPE_STOCK,
  KVS_BASICTYPE_WARE,
} from '@/core/constants'
import { partnerKinds } from '@/trade'
import type { Basic, BasicEditData } from '@/server/contract'
import { createRecord, requireRecord, recordsOf, tableOf } from '../records'
import { Refusal } from '../refusal'
import { requireRight } from '../rights'
import { pinyinInitials } from '../pinyinInitials'
import { pricesWithCustomers, storePrices } from '../warePrices'
import { checkWare, readSentWare, wareFormOptions } from '../wares'
import type { Company } from '../world'
import type { Caller, CallerMethods } from './caller'

/** Fields that refer to another record: the field with its id, its type, and the field that shows its name. */
const references: [id: string, basictype: number, name: string][] = [
  ['client_kind_id', KVS_BASICTYPE_CLIENT_KIND, 'client_kind_name'],
  ['service_id', KVS_BASICTYPE_CLIENT_SERVICE, 'service_name'],
  ['person_id', KVS_BASICTYPE_PERSON, 'person_name'],
  ['area_id', KVS_BASICTYPE_AREA, 'area_name'],
  ['branch_id', KVS_BASICTYPE_BRANCH, 'branch_name'],
  ['stock_id', KVS_BASICTYPE_STOCK, 'stock_name'],
  ['store_id', KVS_BASICTYPE_SHOP, 'stores'],
  ['brand_id', KVS_BASICTYPE_BRAND, 'brand'],
  ['parent_id', KVS_BASICTYPE_ASSIGN, 'assign_name'],
  // Goods use other field names for the same records.
  ['stock_id', KVS_BASICTYPE_STOCK, 'stock'],
  ['parent_id', KVS_BASICTYPE_ASSIGN, 'parent_name'],
]

const referencedNames = (company: Company, record: Basic) =>
  Object.fromEntries(
    references.flatMap(([id, basictype, name]) => {
      const named = tableOf(company, basictype).find((entry) => entry.id === record[id])
      return named ? [[name, named.name]] : []
    }),
  )

interface EditRequest {
  basictype: number
  subtype?: number
  basicid?: number
}

/** Data source of the edit form: the record with the names of all records it refers to, or an empty record. */
export function basicEdit(
  caller: Caller,
  { basictype, subtype, basicid }: EditRequest,
): BasicEditData {
  const { company } = caller
  const classes = recordsOf(company, KVS_BASICTYPE_ASSIGN)
  const plug = { assign: classes.filter((entry) => entry.subtype === subtype && !entry.deleted) }
  if (basictype === KVS_BASICTYPE_WARE) Object.assign(plug, wareFormOptions(company))
  if (!basicid) return { basic: { name: '', code: '', pinyin: '', memo: '' }, plug }

  const record = requireRecord(company, basictype, basicid)
  requireRight(caller, getBasicAction(basictype, 'edit', record.accounttype))
  const basic = { ...record, ...referencedNames(company, record) }
  if (basictype === KVS_BASICTYPE_WARE) basic.price = pricesWithCustomers(company, record)
  return { basic, plug }
}

/** Whether an object, or an object nested in it, refers to a record by its id. SKUs list several ids, e.g. "12,15". */
function mentions(entry: unknown, id: number): boolean {
  if (!isOA(entry)) return false
  return Object.entries(entry).some(([key, value]) => {
    const isId = key === 'id' || key.endsWith('_id')
    return (isId && String(value).split(',').includes(String(id))) || mentions(value, id)
  })
}

/** Refuses to delete a record or a part of it while a bill, a stock check or another record refers to it. */
function requireUnused({ records, bills, checks }: Company, record: Basic, part = record) {
  const others = Object.values(records)
    .flat()
    .filter((other) => other !== record && !other.deleted)
  if (mentions([...others, ...bills, ...checks], part.id))
    throw new Refusal(`${part.name}已被使用，不能删除！`)
}

/**
 * Prepares the edited values of a property for saving: gives new ones an id, and refuses to remove one that is
 * in use.
 */
function updatePropertyValues({ world, company }: Caller, record: Basic, changed: Basic) {
  const values = (changed.props ??= []) as Basic[]
  for (const value of (record.props ?? []) as Basic[])
    if (!values.some(({ id }) => id === value.id)) requireUnused(company, record, value)
  for (const value of values) value.id ??= world.nextId++
}

/** Fields that the form sends as text, but that are stored as numbers. */
const numericFields = ['orderno', 'discount', 'saleper', 'ismain']

const convertNumericFields = (fields: Record<string, unknown>) => {
  for (const field of numericFields) if (field in fields) fields[field] = Number(fields[field]) || 0
}

/** Sets the path of a class and of all classes below it. A path lists the ids from the top class down. */
function updateClassPaths(classes: Basic[], record: Basic) {
  const above = classes.find(({ id }) => id === record.parent_id)
  const parentPath = above ? String(above.path).split(',') : []
  if (parentPath.includes(String(record.id))) throw new Refusal('父类不能是本身')
  record.path = [...parentPath, record.id].join(',')
  for (const below of classes) if (below.parent_id === record.id) updateClassPaths(classes, below)
}

/** Adds a value to a property. The user does this while editing a ware. */
function addPropertyValue(caller: Caller, { name, prop_id }: { name: string; prop_id?: unknown }) {
  requireRight(caller, getBasicAction(KVS_BASICTYPE_WARE, 'edit'))
  const property = requireRecord(caller.company, KVS_BASICTYPE_PROP, prop_id)
  const value = { id: caller.world.nextId++, name }
  property.props = [...((property.props ?? []) as Basic[]), value]
  return { basicid: value.id }
}

export const basicEditMethods: CallerMethods = {
  saveBasic(caller, { basictype, basicid, ...fields }) {
    const { world, company } = caller
    if (basictype === KVS_BASICTYPE_PROP_VALUE) return addPropertyValue(caller, fields)
    const table = tableOf(company, basictype)
    const before = basicid ? requireRecord(company, basictype, basicid) : undefined
    const accounttype = before ? before.accounttype : fields.accounttype
    requireRight(caller, getBasicAction(basictype, before ? 'edit' : 'add', accounttype))

    if (!fields.name?.trim()) throw new Refusal('请输入名称！')
    const others = recordsOf(company, basictype).filter((other) => other !== before)
    if (fields.code && others.some(({ code, deleted }) => !deleted && code === fields.code))
      throw new Refusal(`编号${String(fields.code)}已被使用！`)

    const updateflag = world.nextId++
    const record = before ?? {
      ...createRecord(basictype, updateflag, fields.name, table.length),
      orderno: 0,
      clienttype: partnerKinds[basictype]?.[0],
    }
    convertNumericFields(fields)
    const changed: Basic = { ...record, ...fields, updateflag }
    if (basictype === KVS_BASICTYPE_WARE) {
      Object.assign(changed, readSentWare(world, company, record, fields))
      checkWare(company, changed)
      if (fields.price) storePrices(world, changed)
    }
    changed.code ||= record.code
    changed.pinyin ||= pinyinInitials(fields.name)
    if (basictype === KVS_BASICTYPE_ASSIGN) updateClassPaths([...others, changed], changed)
    if (basictype === KVS_BASICTYPE_PROP) updatePropertyValues(caller, record, changed)

    Object.assign(record, changed)
    if (!before) table.push(record)
    // There is only one default store.
    if (record.ismain) for (const other of others) other.ismain = 0
    return { basicid: record.id }
  },

  deleteBasic(caller, { basictype, basicid }) {
    const record = requireRecord(caller.company, basictype, basicid)
    requireRight(caller, getBasicAction(basictype, 'del', record.accounttype))
    requireUnused(caller.company, record)
    // A deleted store cannot stay the default store.
    Object.assign(record, { deleted: 1, ismain: 0 })
  },
}
