import type { MethodName, DataOf, ResultOf } from '@/server/contract'
import type { Company, LoggedRequest, Person, World } from '../world'
import { accountMethods } from './account'
import { basicMethods } from './basic'
import { sessionMethods, openSessionMethods } from './session'
import { pageDataMethods } from './pageData'
import { systemMethods } from './system'

/** Who calls, and in which company. */
export interface Caller {
  world: World
  person: Person
  company: Company
}

/** The methods of a signed-in operator, built on the client's own types. */
export type CallerMethods = {
  [Name in MethodName]?: (caller: Caller, data: DataOf<Name>) => ResultOf<Name>
}

type AnyMethod = (caller: Caller, data: unknown) => unknown
export type OpenMethod = (world: World, data: unknown, body: LoggedRequest['body']) => unknown

const signedIn: CallerMethods = {
  ...sessionMethods,
  ...pageDataMethods,
  ...basicMethods,
  ...systemMethods,
}

export const methods = signedIn as Record<string, AnyMethod>

/** The methods that need no sign-in. */
export const openMethods: Record<string, OpenMethod> = { ...openSessionMethods, ...accountMethods }
