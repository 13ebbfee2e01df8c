/*
 * Moves a record between the server and the editor: `takeRecord` puts a loaded one into the
 * editing state, `findFault` checks it, and `packBasic` builds the request. What differs between
 * types comes from the `Kind` that `kindOf` returns for the `basictype`.
 */
import { S2S } from '@/core/comDriver'
import type { BasicEditData } from '@/server/contract'
import { name } from './fields'
import type { Editing, Fault, Kind } from './kind'
import { kindOf } from './kinds'

/**
 * A card that has only a block contributes no fields. Hidden cards count as well, since `shown` is
 * not looked at.
 */
const fieldsOf = ({ cards }: Kind) => cards.flatMap(({ fields = [] }) => fields)

/** Takes over what the server has answered. */
export function takeRecord(editing: Editing, { basic = {}, plug }: BasicEditData) {
  const { ismain } = basic
  Object.assign(editing, { basic, plug: plug ?? {}, contact: 0, contactOpen: false })
  if (ismain != null) basic.ismain = String(ismain)
  // Has to come last, because `complete` works on the record and `plug` that were just assigned.
  kindOf(editing.basictype).complete?.(editing)
}

export function findFault(editing: Editing): Fault | undefined {
  const kind = kindOf(editing.basictype)
  // Reports the first gap in the order of the form, with the name before the rest. A field that
  // shows another member, such as the name of a picked record, is judged by that member. The check
  // of the kind runs only if nothing is missing.
  const missing = [name(), ...fieldsOf(kind)].find(
    (field) => field.must && !editing.basic['shows' in field ? field.shows : field.key],
  )
  return missing ? { message: S2S(missing.must), key: missing.key } : kind.check?.(editing)
}

const common = ['code', 'name', 'orderno', 'pinyin', 'memo']

/** The record as the server takes it. What has no value stays out of the request. */
export function packBasic(editing: Editing) {
  const { subtype, basictype, basicid, basic } = editing
  const kind = kindOf(basictype)
  // Fields marked `packed` are left to `kind.pack`. Its result is spread last, so it wins over a
  // member of the same name.
  const fields = fieldsOf(kind).filter(({ packed }) => !packed)
  const members = [...common, ...fields.map(({ key }) => key), ...(kind.also ?? [])]
  return {
    subtype,
    basictype,
    basicid,
    name: S2S(basic.name),
    ...Object.fromEntries(members.map((member) => [member, basic[member]])),
    ...kind.pack?.(editing),
  }
}

export type Packet = ReturnType<typeof packBasic> & { code?: unknown; pinyin?: unknown }
