import { S2I } from '@/core/comDriver'
import { UNREADABLE } from '@/core/http'
import { sendCommand, sendQuery } from '@/core/request'
import type { DataOf, MethodName, ResultOf } from './contract'

type Send = <Result>(method: string, data: unknown) => Promise<Result>

/** The argument types of a positional function: the types of the named fields, in the same order as the names. */
type Values<Data, Names extends (keyof Data)[]> = {
  [Index in keyof Names]: Data[Names[Index]]
}

/** Returns two ways to define a function that calls a server method. `send` makes the request. */
export function createMethodBuilders(send: Send) {
  /** Defines a function that takes the data of the request as one object. */
  function record<Name extends MethodName>(method: Name) {
    return (data: DataOf<Name>) => send<ResultOf<Name>>(method, data)
  }

  /** Defines a function that takes the fields of the data as separate arguments, in the order of `names`. */
  function positional<Name extends MethodName, Names extends (keyof DataOf<Name>)[]>(
    method: Name,
    ...names: Names
  ) {
    return (...values: Values<DataOf<Name>, Names>) => {
      const data = Object.fromEntries(names.map((name, index) => [name, values[index]]))
      return send<ResultOf<Name>>(method, data)
    }
  }

  return { record, positional }
}

/** Define functions for server methods that only read data. */
export const { record: recordMethod, positional: positionalMethod } =
  createMethodBuilders(sendQuery)
/** Defines functions for server methods that change something on the server. */
export const command = createMethodBuilders(sendCommand)

/**
 * Whether a response lacks the record with the requested id. Such a response must count as a failure: the page would show
 * an empty new record, and saving it would overwrite the stored one.
 */
export function isRecordMissing(requestedID: unknown, record?: object) {
  const { id } = (record ?? {}) as { id?: unknown }
  const isNewRecord = !S2I(requestedID)
  return !isNewRecord && !S2I(id)
}

/** Returns the record of a response, or throws if the record is missing. */
export function requireRecord<Record extends object>(id: unknown, record?: Record): Record {
  if (!record || isRecordMissing(id, record)) throw new Error(UNREADABLE)
  return record
}
