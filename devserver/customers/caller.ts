import type { DataOf, MethodName, ResultOf } from '@/server/contract'
import type { Basic } from '@/server/contract'
import type { Company, CustomerSession, World } from '../world'

/** Somebody who looks at what a company sells; without `client` they are not signed in. */
export interface Visitor {
  world: World
  company: Company
  client?: Basic
}

/** A customer who is signed in. */
export interface Customer extends CustomerSession {
  world: World
}

type Methods<Caller> = {
  [Name in MethodName]?: (caller: Caller, data: DataOf<Name>) => ResultOf<Name>
}
export type VisitorMethods = Methods<Visitor>
export type CustomerMethods = Methods<Customer>
