import { call } from '@/core/request'
import type { DataOf, MethodName, ResultOf } from './contract'

/** A server method that is called with its data as one record. */
export const record =
  <Name extends MethodName>(method: Name) =>
  (data: DataOf<Name>): Promise<ResultOf<Name>> =>
    call<ResultOf<Name>>(method, data)

/** A server method that is called with the members of its data one by one. */
export const positional =
  <Name extends MethodName>(method: Name, ...names: (keyof DataOf<Name>)[]) =>
  (...values: unknown[]): Promise<ResultOf<Name>> =>
    call<ResultOf<Name>>(
      method,
      Object.fromEntries(names.map((name, place) => [name, values[place]])),
    )
