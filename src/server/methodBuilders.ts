import { S2I } from '@/core/comDriver'
import { UNREADABLE } from '@/core/http'
import { sendCommand, sendQuery } from '@/core/request'
import type { DataOf, MethodName, ResultOf } from './contract'

type Send = <Result>(method: string, data: unknown) => Promise<Result>

/** The types of the values of some fields of `Data`, in the same order as the fields. */
type Values<Data, Fields extends (keyof Data)[]> = {
  [Index in keyof Fields]: Data[Fields[Index]]
}

/** Returns two ways to define a function that calls a server method. `send` makes the request. */
export function createMethodBuilders(send: Send) {
  /** Defines a function that takes the data of the request as one object. */
  function defineWithObject<Name extends MethodName>(method: Name) {
    return (data: DataOf<Name>) => send<ResultOf<Name>>(method, data)
  }

  /** Defines a function that takes the fields of the data as separate arguments, in the order of `fields`. */
  function defineWithArguments<Name extends MethodName, Fields extends (keyof DataOf<Name>)[]>(
    method: Name,
    ...fields: Fields
  ) {
    return (...values: Values<DataOf<Name>, Fields>) => {
      const data = Object.fromEntries(fields.map((field, index) => [field, values[index]]))
      return send<ResultOf<Name>>(method, data)
    }
  }

  return { record: defineWithObject, positional: defineWithArguments }
}

/** These two define functions for server methods that only read data. */
export const { record: recordMethod, positional: positionalMethod } =
  createMethodBuilders(sendQuery)
/** `command.record` and `command.positional` define functions for server methods that change something on the server. */
export const command = createMethodBuilders(sendCommand)

/**
 * Whether a response lacks the record with the requested id. Such a response must count as a failure: the page would show
 * an empty new record, and saving it would overwrite the stored one.
 */
export function isRecordMissing(requestedID: unknown, record?: object) {
  const isNewRecord = !S2I(requestedID)
  if (isNewRecord) return false
  const { id } = (record ?? {}) as { id?: unknown }
  return !S2I(id)
}

/** Returns the record of a response, or throws if the record is missing. */
export function requireRecord<T extends object>(requestedID: unknown, record?: T): T {
  if (!record || isRecordMissing(requestedID, record)) throw new Error(UNREADABLE)
  return record
}
