import { expect, test } from 'vitest'
import { watchPageRestore } from './pageRestore'

test('what was typed stands in its field when one goes back to the page', () => {
  document.body.innerHTML = '<input autocomplete="off" />'
  const field = document.querySelector('input')!
  watchPageRestore()
  field.value = '150'
  dispatchEvent(new Event('pagehide'))
  // So iPhones bring the field back.
  field.value = field.defaultValue
  expect(field.value).toBe('150')
})
