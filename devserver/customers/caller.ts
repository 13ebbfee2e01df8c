import type { DataOf, MethodName, ResultOf, ShopSources, SourceName } from '@/server/contract'
import type { Company, CustomerSession, World } from '../world'

/** A visitor of a company's shop. Without `client`, they are not signed in. */
export interface Visitor extends Partial<Pick<CustomerSession, 'person' | 'client'>> {
  world: World
  company: Company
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

/** Data sources of pages. Parameters and data have the types that the client uses. */
export type SourcesFor<Caller, Name extends SourceName> = {
  [Source in Name]: (
    caller: Caller,
    param: ShopSources[Source]['param'],
  ) => ShopSources[Source]['data']
}
