import { S2I } from '@/core/comDriver'
import { UNREADABLE } from '@/core/http'
import { call as ask, command as tell } from '@/core/request'
import type { DataOf, MethodName, ResultOf } from './contract'

type Send = <Result>(method: string, data: unknown) => Promise<Result>

/** The values of some members of a record, in the order of their names. */
type Values<Data, Names extends (keyof Data)[]> = {
  [Place in keyof Names]: Data[Names[Place]]
}

/** The two ways in which a server method takes its data, over one kind of envelope. */
export const shapes = (send: Send) => ({
  /** The data is one record. */
  record:
    <Name extends MethodName>(method: Name) =>
    (data: DataOf<Name>) =>
      send<ResultOf<Name>>(method, data),

  /** The members of the data are given one by one. */
  positional:
    <Name extends MethodName, Names extends (keyof DataOf<Name>)[]>(
      method: Name,
      ...names: Names
    ) =>
    (...values: Values<DataOf<Name>, Names>) =>
      send<ResultOf<Name>>(
        method,
        Object.fromEntries(names.map((name, place) => [name, values[place]])),
      ),
})

/** Methods that ask for something. */
export const { record: recordMethod, positional: positionalMethod } = shapes(ask)
/** Methods that change something on the server. */
export const command = shapes(tell)

/**
 * Whether an answer lacks the record that was asked for under an id. It is no answer then: the screen would
 * take a stored record for a new one, and a save would put that in its place.
 */
export const lacksRecord = (id: unknown, record?: object) =>
  !!S2I(id) && !S2I((record as { id?: unknown } | undefined)?.id)

/** The record of an answer that must have one. */
export function requireRecord<Record extends object>(id: unknown, record?: Record): Record {
  if (!record || lacksRecord(id, record)) throw new Error(UNREADABLE)
  return record
}
