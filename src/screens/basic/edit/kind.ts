import type { EditPlug } from '@/server/contract'
import type { Field } from './fields'

/** A basic record on its way through the editor. */
export interface EditState {
  basictype: number
  /** Of a class: the type that it sorts. */
  subtype?: number
  accounttype?: number
  /** 0 or absent for a new record. */
  basicid?: number
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each kind of record has members of its own
  basic: Record<string, any>
  plug: EditPlug
  /** The place of the contact opened last, and whether it is being edited. */
  contact: number
  contactOpen: boolean
}

/** What stands on one card of the form. */
export interface Card {
  fields?: Field[]
  /** A part that has more to it than fields, by its name. */
  block?: string
  /** A card with a title lies folded until it is opened. */
  title?: string
  shown?: (editing: EditState) => boolean
}

/** A kind of basic records: what is entered, and what only this kind does. */
export interface Kind {
  cards: Card[]
  /** Members without a field that go back to the server as they came. */
  extraMembers?: string[]
  /** Fills in what a record that has just come lacks. */
  fillMissing?: (editing: EditState) => void
  /** Faults beyond missing fields. */
  check?: (editing: EditState) => Fault | undefined
  /** Members that are not sent as they are held. */
  pack?: (editing: EditState) => object
}

/** What keeps a record from being saved, and the field to mend it in. */
export interface Fault {
  message: string
  key?: string
}
