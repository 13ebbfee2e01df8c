/*
 * Checks the prefix for staff and customer addresses by replacing `location.search`.
 */
import { expect, test, vi } from 'vitest'
import { storageKeyPrefix } from './storageKeyPrefix'

// App 23 is not a customer app, so its company 57 does not appear in the prefix.
test.each([
  ['staff', '', 'kvsm'],
  ['staff of a company', '?app_id=23&tenant_app_id=57', 'kvsm'],
  ['customers of a company', '?app_id=101&tenant_app_id=57', 'kvsm@57:'],
  [
    'customers of a company, in the app for member cards',
    '?tenant_app_id=57&app_id=102',
    'kvsm@57:',
  ],
  ['customers, if the address names no company', '?app_id=101', 'kvsm@0:'],
])('the prefix for %s', (_, search, head) => {
  vi.stubGlobal('location', { search })
  expect(storageKeyPrefix()).toBe(head)
  vi.unstubAllGlobals()
})
