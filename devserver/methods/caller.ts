import type { MethodName, DataOf, ResultOf } from '@/server/contract'
import type { Company, LoggedRequest, Person, World } from '../world'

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

/** A method that needs no sign-in. */
export type PublicMethod = (world: World, data: unknown, body: LoggedRequest['body']) => unknown
