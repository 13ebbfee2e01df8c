import { S2S } from '@/core/comDriver'
import type { BasicEditData } from '@/server/contract'
import { nameField, type Field } from './fields'
import type { EditState, Fault, Kind } from './kind'
import { kindOf } from './kinds'

const fieldsOf = ({ cards }: Kind) => cards.flatMap(({ fields = [] }) => fields)

/** Puts a loaded record into the form. */
export function fillForm(editing: EditState, { basic = {}, plug }: BasicEditData) {
  // `ismain` marks the default warehouse. The server sends it as a number but has to get it back as text.
  if (basic.ismain != null) basic.ismain = String(basic.ismain)
  Object.assign(editing, { basic, plug: plug ?? {}, contact: 0, contactOpen: false })
  kindOf(editing.basictype).prepareForForm?.(editing)
}

/** Whether a field of the form is empty. If it refers to another record, such as a brand, it shows the name of that record. */
function isFieldEmpty(field: Field, { basic }: EditState) {
  const shownKey = field.entry === 'record' ? field.nameKey : field.key
  return !basic[shownKey]
}

/** Returns why the record cannot be saved, or undefined if it can. */
export function findFault(editing: EditState): Fault | undefined {
  const kind = kindOf(editing.basictype)
  // Every record needs a name. The field is added here because some types have no form, and so no field for it.
  for (const field of [nameField(), ...fieldsOf(kind)]) {
    const { key, requiredMessage } = field
    if (requiredMessage && isFieldEmpty(field, editing)) return { message: requiredMessage, key }
  }
  return kind.check?.(editing)
}

const commonMembers = ['code', 'name', 'orderno', 'pinyin', 'memo']

/** Returns the data to save: the fields of the form, and the fields that the server expects back unchanged. */
export function createDataToSave(editing: EditState) {
  const { subtype, basictype, basicid, basic } = editing
  const kind = kindOf(basictype)
  const unconvertedFields = fieldsOf(kind).filter(({ isConvertedByKind }) => !isConvertedByKind)
  const formMembers = unconvertedFields.map(({ key }) => key)
  const members = [...commonMembers, ...formMembers, ...(kind.extraMembers ?? [])]
  return {
    subtype,
    basictype,
    basicid,
    name: S2S(basic.name),
    ...Object.fromEntries(members.map((member) => [member, basic[member]])),
    ...kind.convertForServer?.(editing),
  }
}

export type DataToSave = ReturnType<typeof createDataToSave> & { code?: unknown; pinyin?: unknown }
