/*
 * Merges the method maps of the separate areas into one type, `ServerMethods`, and re-exports most
 * contract types so that they can be imported from one place. The types at the end look up a
 * method's data and result by its name, so a method added to an area's map is known here without
 * further changes. The map from `./weixin` is merged, but its types are not re-exported.
 */
import type { AccountMethods } from './account'
import type { BasicMethods } from './basic'
import type { BillMethods } from './bills'
import type { CardMethods } from './cards'
import type { CheckMethods } from './checks'
import type { CustomerMethods } from './customer'
import type { OperatorMethods } from './operators'
import type { OrderMethods } from './orders'
import type { PageDataMethods } from './pageData'
import type { ReportMethods } from './reports'
import type { SessionMethods } from './session'
import type { SystemMethods } from './system'
import type { WareMethods } from './wares'
import type { WeiXinMethods } from './weixin'

export * from './account'
export * from './basic'
export * from './bills'
export * from './cards'
export * from './checks'
export * from './customer'
export * from './operators'
export * from './orders'
export * from './pageData'
export * from '@/core/protocol'
export * from './reports'
export * from './session'
export * from './shop'
export * from './system'
export * from './wares'

/** Methods of the application server, with the types of their data and results. */
export interface ServerMethods
  extends
    SessionMethods,
    PageDataMethods,
    BasicMethods,
    BillMethods,
    OrderMethods,
    CheckMethods,
    CardMethods,
    CustomerMethods,
    WareMethods,
    SystemMethods,
    OperatorMethods,
    ReportMethods,
    AccountMethods,
    WeiXinMethods {}

export type MethodName = keyof ServerMethods
/**
 * For example, `DataOf<'getNumber'>` is `{ type: number; date: number }` and
 * `ResultOf<'getNumber'>` is `string`.
 */
export type DataOf<Name extends MethodName> = ServerMethods[Name]['data']
export type ResultOf<Name extends MethodName> = ServerMethods[Name]['result']
