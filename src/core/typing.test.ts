import { expect, test, vi } from 'vitest'
import { isComposing, selectAll } from './typing'

const focus = (field: HTMLInputElement) => field.dispatchEvent(new Event('focus'))
const click = (field: HTMLInputElement) => field.dispatchEvent(new Event('click'))
const placeCaret = (field: HTMLInputElement) => field.setSelectionRange(2, 2)
const type = (field: HTMLInputElement) => field.setRangeText('9', 0, 3, 'end')
const end = () => vi.advanceTimersByTime(50)
const pause = () => vi.advanceTimersByTime(600)

test.each([
  ['a tap where the caret is placed last', [focus, click, placeCaret], '100'],
  ['a tap that leaves the selection alone', [focus, click], '100'],
  ['a second tap soon after the first', [focus, click, end, click, placeCaret], ''],
  ['a tap later than the focus', [focus, pause, click, placeCaret], ''],
  ['a digit that came at once', [focus, click, type], ''],
])('%s', (_, steps, selected) => {
  vi.useFakeTimers()
  const field = document.createElement('input')
  field.value = '100'
  field.addEventListener('focus', selectAll)
  for (const step of steps) step(field)
  vi.runAllTimers()
  const { value, selectionStart, selectionEnd } = field
  expect(value.slice(selectionStart!, selectionEnd!)).toBe(selected)
})

test.each([
  ['Enter', { key: 'Enter', keyCode: 13 }, false],
  ['Enter that ends a word', { key: 'Enter', keyCode: 13, isComposing: true }, true],
  ['the same in Safari', { key: 'Enter', keyCode: 229 }, true],
])('%s', (_, key, composing) => {
  expect(isComposing(new KeyboardEvent('keydown', key))).toBe(composing)
})
