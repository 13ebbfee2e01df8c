/*
 * Checks which pages `createForm` opens by link and from within the app, for staff and for
 * customers.
 */
import { afterEach, expect, test } from 'vitest'
import { Event } from '@/core/event'
import { lxapp } from '@/core/lxapp'
import { createForm } from './createForm'

// `lxapp` is shared, so the app id must not carry over into another test.
afterEach(() => void (lxapp.app_id = 0))

test.each([
  ['a link opens a sale for staff', 23, 'billSale', true, true],
  ['a link opens no customer page for staff', 23, 'billView', true, false],
  ['a staff page may open a customer page', 23, 'orderCreate', false, true],
  ['a link opens a customer page for customers', 101, 'billView', true, true],
])('%s', (_, app_id, page, isStart, opens) => {
  Object.assign(lxapp, { app_id, event: new Event() })
  expect(!!createForm({ page, dyncMode: true, isStart })).toBe(opens)
})
