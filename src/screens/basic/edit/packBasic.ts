import { S2S } from '@/core/comDriver'
import type { BasicEditData } from '@/server/contract'
import { nameField } from './fields'
import type { EditState, Fault, Kind } from './kind'
import { kindOf } from './kinds'

const fieldsOf = ({ cards }: Kind) => cards.flatMap(({ fields = [] }) => fields)

/** Puts a loaded record into the editor. */
export function setRecord(editing: EditState, { basic = {}, plug }: BasicEditData) {
  Object.assign(editing, { basic, plug: plug ?? {}, contact: 0, contactOpen: false })
  // `ismain` marks the default warehouse. The server sends it as a number but has to get it back as text.
  if (basic.ismain != null) basic.ismain = String(basic.ismain)
  kindOf(editing.basictype).prepareForForm?.(editing)
}

/** Returns why the record cannot be saved, or undefined if it can. */
export function findFault(editing: EditState): Fault | undefined {
  const kind = kindOf(editing.basictype)
  // Every record needs a name. The field is added here because some types have no form, and so no field for it.
  for (const field of [nameField(), ...fieldsOf(kind)]) {
    const shownKey = 'nameKey' in field ? field.nameKey : field.key
    const isEmpty = !editing.basic[shownKey]
    if (field.requiredMessage && isEmpty) return { message: field.requiredMessage, key: field.key }
  }
  return kind.check?.(editing)
}

const commonMembers = ['code', 'name', 'orderno', 'pinyin', 'memo']

/** Returns the data to save. Members that are undefined do not get into the request. */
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
