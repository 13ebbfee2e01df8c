/*
 * Plays a browser that resets a field: the `pagehide` handler must have made the typed text the
 * default value, which the reset then brings back.
 */
import { expect, test } from 'vitest'
import { watchPageRestore } from './pageRestore'

test('typed text is still there when the browser restores the page', () => {
  document.body.innerHTML = '<input autocomplete="off" />'
  const field = document.querySelector('input')!
  watchPageRestore()
  field.value = '150'
  dispatchEvent(new Event('pagehide'))
  // iPhones reset the field to its default value.
  field.value = field.defaultValue
  expect(field.value).toBe('150')
})
