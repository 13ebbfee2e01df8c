import { S2I } from '@/core/comDriver'
import { UNREADABLE } from '@/core/http'
import { sendCommand, sendQuery } from '@/core/request'
import type { DataOf, MethodName, ResultOf } from './contract'

type Send = <Result>(method: string, data: unknown) => Promise<Result>

type FieldsOf<Name extends MethodName> = (keyof DataOf<Name>)[]

/** The types of the given fields, in the same order. */
type ValuesOf<Name extends MethodName, Fields extends FieldsOf<Name>> = {
  [Index in keyof Fields]: DataOf<Name>[Fields[Index]]
}

/** Returns `record` and `positional`, which create functions that call server methods through `send`. */
export function createServerMethodBuilders(send: Send) {
  /** `record('getNumber')` creates a function that takes `{ type, date }`. */
  function createRecordMethod<Name extends MethodName>(method: Name) {
    return (data: DataOf<Name>) => send<ResultOf<Name>>(method, data)
  }

  /** `positional('getNumber', 'type', 'date')` creates a function that takes `(type, date)`. */
  function createPositionalMethod<Name extends MethodName, Fields extends FieldsOf<Name>>(
    method: Name,
    ...fields: Fields
  ) {
    return (...values: ValuesOf<Name, Fields>) => {
      const data = Object.fromEntries(fields.map((field, index) => [field, values[index]]))
      return send<ResultOf<Name>>(method, data)
    }
  }

  return { record: createRecordMethod, positional: createPositionalMethod }
}

/** Use `recordMethod` and `positionalMethod` for server methods that only read data. */
export const { record: recordMethod, positional: positionalMethod } =
  createServerMethodBuilders(sendQuery)
/** Use `command.record` and `command.positional` for server methods that change data. */
export const command = createServerMethodBuilders(sendCommand)

/**
 * Whether a response lacks the requested record. Callers must treat this as a failure. Otherwise, the page would show
 * an empty new record, which the user could save over the stored one.
 */
export function isRecordMissing(requestedID: unknown, record?: object) {
  const isNewRecord = !S2I(requestedID)
  if (isNewRecord) return false
  const { id } = (record ?? {}) as { id?: unknown }
  return !S2I(id)
}

/** Returns the record of a response. Throws if the record is missing. */
export function requireRecord<T extends object>(requestedID: unknown, record?: T): T {
  if (!record || isRecordMissing(requestedID, record)) throw new Error(UNREADABLE)
  return record
}
