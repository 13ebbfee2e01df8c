import { basicMethods } from './basic'
import { basicEditMethods } from './basicEdit'
import { billListMethods } from './billList'
import { billMethods } from './bills'
import type { CallerMethods } from './caller'
import { cardMethods } from './cards'
import { checkMethods } from './checks'
import { goodsMethods } from './goods'
import { orderMethods } from './orders'
import { sessionMethods } from './session'
import { pageDataMethods } from './pageData'
import { systemMethods } from './system'

/** All methods for signed-in staff. */
export const staffMethods: CallerMethods = {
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
