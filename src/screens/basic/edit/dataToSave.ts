import { S2S } from '@/core/comDriver'
import type { BasicEditData } from '@/server/contract'
import { nameField, type Field } from './fields'
import type { EditState, Fault, Kind } from './kind'
import { recordKindOf } from './kinds'

const fieldsOf = ({ cards }: Kind) => cards.flatMap(({ fields = [] }) => fields)

export function fillForm(editing: EditState, { basic = {}, plug }: BasicEditData) {
  Object.assign(editing, { basic, plug: plug ?? {}, contact: 0, contactOpen: false })
  recordKindOf(editing.basictype).prepareForForm?.(editing)
}

/**
 * Whether a field is empty in the form. A field for another record, such as the brand, is empty if it shows no name.
 */
function isFieldEmpty(field: Field, { basic }: EditState) {
  const shownKey = field.entry === 'record' ? field.nameKey : field.key
  return !basic[shownKey]
}

/** Returns why the record cannot be saved, or undefined if it can. */
export function findFault(editing: EditState): Fault | undefined {
  const kind = recordKindOf(editing.basictype)
  // The name is required for all types of records, also for those with an empty form (see `recordKindOf`).
  for (const field of [nameField(), ...fieldsOf(kind)]) {
    const { key, requiredMessage } = field
    if (requiredMessage && isFieldEmpty(field, editing)) return { message: requiredMessage, key }
  }
  return kind.check?.(editing)
}

const commonKeys = ['code', 'name', 'orderno', 'pinyin', 'memo']

function keysSavedWithoutConversion(kind: Kind) {
  const formFields = fieldsOf(kind).filter(({ isConvertedByKind }) => !isConvertedByKind)
  const formKeys = formFields.map(({ key }) => key)
  return [...commonKeys, ...formKeys, ...(kind.extraKeys ?? [])]
}

export function createDataToSave(editing: EditState) {
  const { subtype, basictype, basicid, basic } = editing
  const kind = recordKindOf(basictype)
  const unconvertedEntries = keysSavedWithoutConversion(kind).map((key) => [key, basic[key]])
  return {
    subtype,
    basictype,
    basicid,
    name: S2S(basic.name),
    ...Object.fromEntries(unconvertedEntries),
    ...kind.convertForServer?.(editing),
  }
}

export type DataToSave = ReturnType<typeof createDataToSave> & { code?: unknown; pinyin?: unknown }
