import { uploadPolicy } from '../storage'
import { accountMethods } from './account'
import { basicMethods } from './basic'
import { basicEditMethods } from './basicEdit'
import { billListMethods } from './billList'
import { billMethods } from './bills'
import type { Caller, CallerMethods, OpenMethod } from './caller'
import { cardMethods } from './cards'
import { checkMethods } from './checks'
import { goodsMethods } from './goods'
import { orderMethods } from './orders'
import { sessionMethods, openSessionMethods } from './session'
import { pageDataMethods } from './pageData'
import { systemMethods } from './system'

type AnyMethod = (caller: Caller, data: unknown) => unknown

const signedIn: CallerMethods = {
  ...sessionMethods,
  ...pageDataMethods,
  ...basicMethods,
  ...basicEditMethods,
  ...goodsMethods,
  ...billMethods,
  ...billListMethods,
  ...orderMethods,
  ...checkMethods,
  ...cardMethods,
  ...systemMethods,
}

export const methods = signedIn as Record<string, AnyMethod>

/** The methods that need no sign-in. */
export const openMethods: Record<string, OpenMethod> = {
  ...openSessionMethods,
  ...accountMethods,
  getOssParam: () => uploadPolicy,
}
