import { S2F, S2I, S2S } from '@/core/comDriver'
import {
  KVS_BASICTYPE_CLIENT_KIND,
  KVS_BASICTYPE_PROP,
  KVS_BASICTYPE_PROP_VALUE,
  KVS_BASICTYPE_WARE,
  KVS_BASICTYPE_WARE_TAG,
} from '@/core/constants'
import type { Basic, EditPlug } from '@/server/contract'
import { requireRecord, recordsOf } from './records'
import { Refusal } from './refusal'
import { uploadPolicy } from './storage'
import type { Company, World } from './world'

const existingRecords = (company: Company, basictype: number) =>
  recordsOf(company, basictype).filter(({ deleted }) => !deleted)

const unitNames = ['个', '件', '瓶', '罐', '盒', '包', '袋', '桶', '支', '块', '提', '箱']

/** The choices in the edit form of a ware: units, tags, properties, customer grades and so on. */
export const wareFormOptions = (company: Company): EditPlug => ({
  minorder: 1,
  handorder: 1,
  unit: unitNames,
  tag: existingRecords(company, KVS_BASICTYPE_WARE_TAG),
  prop: existingRecords(company, KVS_BASICTYPE_PROP),
  pricetype: company.pricetype,
  client_kind: existingRecords(company, KVS_BASICTYPE_CLIENT_KIND),
  upload: uploadPolicy,
})

interface Part {
  barcode?: string
  unitname?: string
  unitrate?: unknown
}

/** All barcodes of a ware, including those of its units and SKUs. */
const barcodesOf = (ware: Basic) =>
  [ware, ...((ware.unit ?? []) as Part[]), ...((ware.sku ?? []) as Part[])]
    .map(({ barcode }) => barcode)
    .filter(Boolean)

export function checkWare(company: Company, ware: Basic) {
  for (const { unitname, unitrate } of (ware.unit ?? []) as Part[])
    if (unitname && S2F(unitrate) <= 0) throw new Refusal(`请输入${unitname}的换算率！`)

  const others = existingRecords(company, KVS_BASICTYPE_WARE).filter(({ id }) => id !== ware.id)
  const used = new Set(others.flatMap(barcodesOf))
  for (const code of barcodesOf(ware)) {
    if (used.has(code)) throw new Refusal(`条码${code}已被使用！`)
    used.add(code)
  }
}

/** The form sends 0 if there is no barcode. */
const readBarcode = (sent: unknown) => S2S(sent).trim().replace(/^0$/, '')

interface SentProp {
  prop_id: number
  prop_value_id: string
}

/**
 * Converts fields from the edit form to what is stored. The form sends pictures as addresses, and tags,
 * properties and their values as ids.
 */
const fieldReaders: Record<
  string,
  (sent: never, world: World, company: Company, before: Basic) => object
> = {
  image: (addresses: string[]) => ({
    image: addresses.map((imagepath) => ({ imagepath })),
    imagepath: addresses[0] ?? '',
  }),

  tag: (ids: number[], _, company) => ({
    tag: existingRecords(company, KVS_BASICTYPE_WARE_TAG).filter(({ id }) => ids.includes(id)),
  }),

  barcode: (barcode: unknown) => ({ barcode: readBarcode(barcode) }),

  unit: (units: Basic[]) => ({
    unit: units.map((unit) => ({
      ...unit,
      barcode: readBarcode(unit.barcode),
      unitrate: S2F(unit.unitrate),
      saleunit: S2I(unit.saleunit),
    })),
  }),

  prop: (props: SentProp[], _, company) => ({
    prop: props.map(({ prop_id, prop_value_id }) => {
      const { name, props: values } = requireRecord(company, KVS_BASICTYPE_PROP, prop_id)
      const ids = prop_value_id.split(',').map(Number)
      return { id: prop_id, name, detail: (values as Basic[]).filter(({ id }) => ids.includes(id)) }
    }),
  }),

  sku: (skus: Basic[], world, company, before) => ({
    sku: skus.map((sku) => {
      const ids = String(sku.prop_value_id).split(',')
      const names = ids.map((id) => requireRecord(company, KVS_BASICTYPE_PROP_VALUE, id).name)
      const previous = ((before.sku ?? []) as Basic[]).find(({ id }) => id === sku.id)
      const id = sku.id || world.nextId++
      return { ...previous, ...sku, id, prop_value_name: names.join(',') }
    }),
  }),
}

/** Returns the sent fields that `fieldReaders` converts, as they are stored. Leaves out all other sent fields. */
export const readSentWare = (
  world: World,
  company: Company,
  before: Basic,
  sent: Record<string, unknown>,
): object =>
  Object.assign(
    {},
    ...Object.keys(fieldReaders)
      .filter((member) => sent[member] != null)
      .map((member) => fieldReaders[member](sent[member] as never, world, company, before)),
  )
