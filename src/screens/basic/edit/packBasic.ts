import { S2S } from '@/core/comDriver'
import type { BasicEditData } from '@/server/contract'
import { nameField, type Field } from './fields'
import type { EditState, Fault, Kind } from './kind'
import { kindOf } from './kinds'

const fieldsOf = ({ cards }: Kind) => cards.flatMap(({ fields = [] }) => fields)

/** Puts a loaded record into the editor. */
export function setRecord(editing: EditState, { basic = {}, plug }: BasicEditData) {
  const { ismain } = basic
  Object.assign(editing, { basic, plug: plug ?? {}, contact: 0, contactOpen: false })
  if (ismain != null) basic.ismain = String(ismain)
  kindOf(editing.basictype).prepareForForm?.(editing)
}

export function findFault(editing: EditState): Fault | undefined {
  const kind = kindOf(editing.basictype)
  const isEmpty = (field: Field) => !editing.basic['nameKey' in field ? field.nameKey : field.key]
  const missing = [nameField(), ...fieldsOf(kind)].find(
    (field) => field.requiredMessage && isEmpty(field),
  )
  if (missing) return { message: S2S(missing.requiredMessage), key: missing.key }
  return kind.check?.(editing)
}

const commonMembers = ['code', 'name', 'orderno', 'pinyin', 'memo']

/** The data to save. Fields that are undefined are left out of the request. */
export function packBasic(editing: EditState) {
  const { subtype, basictype, basicid, basic } = editing
  const kind = kindOf(basictype)
  const fields = fieldsOf(kind).filter(({ isPackedByKind }) => !isPackedByKind)
  const members = [...commonMembers, ...fields.map(({ key }) => key), ...(kind.extraMembers ?? [])]
  return {
    subtype,
    basictype,
    basicid,
    name: S2S(basic.name),
    ...Object.fromEntries(members.map((member) => [member, basic[member]])),
    ...kind.pack?.(editing),
  }
}

export type PackedBasic = ReturnType<typeof packBasic> & { code?: unknown; pinyin?: unknown }
