import type { PageDataMethods } from './pageData'
import type { SessionMethods } from './session'

export * from './pageData'
export * from '@/core/protocol'
export * from './session'

/** Every method of the application server: what it takes and what it gives. */
export interface ServerMethods extends SessionMethods, PageDataMethods {}

export type MethodName = keyof ServerMethods
export type DataOf<Name extends MethodName> = ServerMethods[Name]['data']
export type ResultOf<Name extends MethodName> = ServerMethods[Name]['result']
