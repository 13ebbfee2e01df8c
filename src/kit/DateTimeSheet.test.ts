/*
 * Drags the hour wheel of the sheet by one step and confirms before any further time passes, so
 * the answer must come from the wheel's target and not from its last settled value.
 */
import { flushPromises, mount, type DOMWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import DateTimeSheet from './DateTimeSheet.vue'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const touch = ({ element }: DOMWrapper<Element>, type: string, clientY = 0) =>
  element.dispatchEvent(Object.assign(new Event(type), { touches: [{ clientX: 0, clientY }] }))

test('confirming while a wheel still spins takes the value where it would stop', async () => {
  const sheet = mount(DateTimeSheet, {
    props: {
      show: true,
      title: '单据日期',
      dateTime: ['2026-03-05', '08:30:00'],
      minDate: new Date(2026, 0, 1),
      maxDate: new Date(2026, 11, 31),
    },
  })
  await flushPromises()
  const hours = sheet.findAll('.van-picker-column')[3]
  touch(hours, 'touchstart')
  // Holding for 400 ms makes this a slow drag. A quick flick could carry the wheel past 09.
  vi.advanceTimersByTime(400)
  touch(hours, 'touchmove', -40)
  touch(hours, 'touchend')
  await sheet.get('.van-picker__confirm').trigger('click')
  await flushPromises()
  expect(sheet.emitted('answer')).toEqual([['2026-03-05T09:30:00']])
})
