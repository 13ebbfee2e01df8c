import type { MethodName, DataOf, ResultOf } from '@/server/contract'
import type { Company, LoggedRequest, Person, World } from '../world'

/** The signed-in staff member who calls a method, and their company. */
export interface Caller {
  world: World
  person: Person
  company: Company
}

/** Methods for signed-in staff. Data and results have the types that the client uses. */
export type CallerMethods = {
  [Name in MethodName]?: (caller: Caller, data: DataOf<Name>) => ResultOf<Name>
}

/** A method that needs no sign-in. */
export type PublicMethod = (world: World, data: unknown, body: LoggedRequest['body']) => unknown
