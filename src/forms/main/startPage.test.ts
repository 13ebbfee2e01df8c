/*
 * Checks which start pages `openStartPage` opens for staff and customers, signed in or not. Each
 * row overwrites the same fields of the shared `lxapp`, so no reset is needed between rows.
 */
import { expect, test, vi } from 'vitest'
import { lxapp } from '@/core/lxapp'
import { openStartPage } from './startPage'

const STAFF = 23
const CUSTOMERS = 101

// A row without `company` gets 57. The 0 makes `tenant_app.id` falsy, so even `wareView`, which
// needs no sign-in, stays closed.
test.each<
  [what: string, app_id: number, isLogin: boolean, page: string, opens: boolean, company?: number]
>([
  ['staff see no page before they sign in', STAFF, false, 'billList', false],
  ['signed-in staff see any page', STAFF, true, 'billList', true],
  ['registration needs no sign-in', STAFF, false, 'regist', true],
  ['customers see a ware without a sign-in', CUSTOMERS, false, 'wareView', true],
  ['customers see no ware while the company is unknown', CUSTOMERS, false, 'wareView', false, 0],
  ['customers cannot register a company', CUSTOMERS, false, 'regist', false],
  ['an order needs a sign-in', CUSTOMERS, false, 'billView', false],
  ['a signed-in customer sees an order', CUSTOMERS, true, 'billView', true],
  ['a page that needs data from its opener does not open', CUSTOMERS, true, 'orderCreate', false],
  ['customers cannot open a staff page', CUSTOMERS, true, 'billList', false],
  ['customers see pages designed on the server', CUSTOMERS, true, 'webPage', true],
])('%s', async (_, app_id, isLogin, page, opens, company = 57) => {
  // Once past the sign-in check, the first call empties `default_page`. The second then finds no
  // page, so the count stays at 1.
  const openPage = vi.fn(async () => undefined)
  Object.assign(lxapp, { app_id, isLogin, default_page: page, openPage })
  lxapp.tenant_app = { id: company } as never
  await openStartPage()
  await openStartPage()
  expect(openPage).toHaveBeenCalledTimes(opens ? 1 : 0)
})
