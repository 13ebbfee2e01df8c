import { S2I } from '@/core/comDriver'
import { UNREADABLE } from '@/core/http'
import { call as ask, command as tell } from '@/core/request'
import type { DataOf, MethodName, ResultOf } from './contract'

type Call = <Result>(method: string, data: unknown) => Promise<Result>

/** The values of some members of a record, in the order of their names. */
type Values<Data, Names extends (keyof Data)[]> = {
  [Place in keyof Names]: Data[Names[Place]]
}

/** The two ways in which a server method takes its data, over one kind of envelope. */
export const shapes = (call: Call) => ({
  /** The data is one record. */
  record:
    <Name extends MethodName>(method: Name) =>
    (data: DataOf<Name>) =>
      call<ResultOf<Name>>(method, data),

  /** The members of the data are given one by one. */
  positional:
    <Name extends MethodName, Names extends (keyof DataOf<Name>)[]>(
      method: Name,
      ...names: Names
    ) =>
    (...values: Values<DataOf<Name>, Names>) =>
      call<ResultOf<Name>>(
        method,
        Object.fromEntries(names.map((name, place) => [name, values[place]])),
      ),
})

/** Methods that ask for something. */
export const { record, positional } = shapes(ask)
/** Methods that change something on the server. */
export const command = shapes(tell)

/**
 * What was asked for under an id. An answer without it is none: the screen would take the record for a new
 * one, and a save would put that over what is stored.
 */
export function recordOf<Kept extends { id?: unknown }>(id: unknown, record?: Kept): Kept {
  if (!record || (S2I(id) && !S2I(record.id))) throw new Error(UNREADABLE)
  return record
}
