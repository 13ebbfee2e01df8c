import { afterEach, expect, test } from 'vitest'
import { Event } from '@/core/event'
import { lxapp } from '@/core/lxapp'
import { createForm } from './createForm'

afterEach(() => void (lxapp.app_id = 0))

test.each([
  ['an address leads staff to a sale', 23, 'billSale', true, true],
  ['not to a page of the customers', 23, 'billView', true, false],
  ['which their own pages may open', 23, 'orderCreate', false, true],
  ['an address leads customers there', 101, 'billView', true, true],
])('%s', (_, app_id, page, isStart, opens) => {
  Object.assign(lxapp, { app_id, event: new Event() })
  expect(!!createForm({ page, dyncMode: true, isStart })).toBe(opens)
})
