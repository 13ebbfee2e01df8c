import type { EditPlug } from '@/server/contract'
import type { Field } from './fields'

/**
 * The state of the editor: the record being edited (`basic`), and what the server sent with it, such as lists to
 * choose from (`plug`).
 */
export interface EditState {
  basictype: number
  /** For a class: the basic type of the records that it groups. */
  subtype?: number
  accounttype?: number
  /** 0 or undefined for a new record. */
  basicid?: number
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each kind of record has members of its own
  basic: Record<string, any>
  plug: EditPlug
  /** Index of the contact that was opened last, and whether it is being edited now. */
  contact: number
  contactOpen: boolean
}

export interface Card {
  fields?: Field[]
  /** Name of a component to show above the fields; see `blocks` in LXBasicEdit.vue. */
  block?: string
  /** A card with a title is folded at first. */
  title?: string
  shown?: (editing: EditState) => boolean
}

/** Describes the form of a basic type, and what is special about its data. */
export interface Kind {
  cards: Card[]
  /** Fields of the record that are not in the form but must be sent back unchanged. */
  extraMembers?: string[]
  /** Called after a record is loaded: adds the values that the form needs and the server left out. */
  prepareForForm?: (editing: EditState) => void
  /** Further checks before saving. Required fields are checked for all types. */
  check?: (editing: EditState) => Fault | undefined
  /** Returns the fields that the server expects in another format than the form has them. */
  pack?: (editing: EditState) => object
}

/** Why a record cannot be saved, and the key of the field to correct. */
export interface Fault {
  message: string
  key?: string
}
