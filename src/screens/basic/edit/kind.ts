import type { EditPlug } from '@/server/contract'
import type { Field } from './fields'

/**
 * The state of the editor: the record being edited (`basic`), and what the server sent with this record (`plug`), such
 * as lists to choose from.
 */
export interface EditState {
  basictype: number
  /** Only for categories: the type of the records in the edited category, e.g. goods. */
  subtype?: number
  accounttype?: number
  /** 0 or undefined for a new record. */
  basicid?: number
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each kind of record has members of its own
  basic: Record<string, any>
  plug: EditPlug
  /** Index of the contact that was opened last. */
  contact: number
  /** Whether the contact with the index `contact` is being edited. */
  contactOpen: boolean
}

export interface Card {
  fields?: Field[]
  /** Name of a component to show above the fields; see `blocks` in LXBasicEdit.vue. */
  block?: string
  /** A card with a title is collapsed at first. */
  title?: string
  shown?: (editing: EditState) => boolean
}

/** How the records of one type, e.g. goods, are edited: the form, and how their data is converted and checked. */
export interface Kind {
  cards: Card[]
  /**
   * Members of the record that are saved although they are not the `key` of a field, e.g. `linker` with the contacts of
   * a customer.
   */
  extraKeys?: string[]
  /** Prepares a loaded record for the form: adds missing values, and converts others. */
  prepareForForm?: (editing: EditState) => void
  /** Checks a record before it is saved. `findFault` has already checked the required fields. */
  check?: (editing: EditState) => Fault | undefined
  /**
   * Returns further data to save, e.g. fields that have another format on the server than in the form. This data
   * replaces unconverted fields with the same name.
   */
  convertForServer?: (editing: EditState) => object
}

/** Why a record cannot be saved, and the key of the field to correct. */
export interface Fault {
  message: string
  key?: string
}
