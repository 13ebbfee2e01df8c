import { uploadPolicy } from '../storage'
import { accountMethods } from './account'
import { basicMethods } from './basic'
import type { Caller, CallerMethods, OpenMethod } from './caller'
import { sessionMethods, openSessionMethods } from './session'
import { pageDataMethods } from './pageData'
import { systemMethods } from './system'

type AnyMethod = (caller: Caller, data: unknown) => unknown

const signedIn: CallerMethods = {
  ...sessionMethods,
  ...pageDataMethods,
  ...basicMethods,
  ...systemMethods,
}

export const methods = signedIn as Record<string, AnyMethod>

/** The methods that need no sign-in. */
export const openMethods: Record<string, OpenMethod> = {
  ...openSessionMethods,
  ...accountMethods,
  getOssParam: () => uploadPolicy,
}
