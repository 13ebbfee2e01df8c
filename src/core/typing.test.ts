/*
 * Plays taps and typing on a field that contains `100`, and checks which text is selected in the
 * end. Each case is a list of steps that run in order, and their spacing in fake time decides
 * whether a click belongs to the focusing tap. The second table checks which Enter keys count as
 * part of a word being composed.
 */
import { expect, test, vi } from 'vitest'
import { isComposing, selectAll } from './typing'

const focus = (field: HTMLInputElement) => field.dispatchEvent(new Event('focus'))
const click = (field: HTMLInputElement) => field.dispatchEvent(new Event('click'))
const placeCaret = (field: HTMLInputElement) => field.setSelectionRange(2, 2)
/**
 * Changes the text without an `input` event, so the comparison with the text at the click has to
 * prevent a new selection.
 */
const type = (field: HTMLInputElement) => field.setRangeText('9', 0, 3, 'end')
const end = () => vi.advanceTimersByTime(50)
/**
 * 600 ms exceeds `TAP_DURATION` of 500 ms, so the click listener is already removed.
 */
const pause = () => vi.advanceTimersByTime(600)

test.each([
  [
    'the text is selected again if the browser places the caret after the tap',
    [focus, click, placeCaret],
    '100',
  ],
  ['the text stays selected if the browser does not place the caret', [focus, click], '100'],
  [
    'a second tap soon after the first places the caret',
    [focus, click, end, click, placeCaret],
    '',
  ],
  ['a tap long after the focus places the caret', [focus, pause, click, placeCaret], ''],
  ['a digit that was typed at once stays unselected', [focus, click, type], ''],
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
  ['the Enter key is not part of a word', { key: 'Enter', keyCode: 13 }, false],
  [
    'the Enter key that ends a word is part of it',
    { key: 'Enter', keyCode: 13, isComposing: true },
    true,
  ],
  [
    'the Enter key that ends a word is part of it in Safari, too',
    { key: 'Enter', keyCode: 229 },
    true,
  ],
])('%s', (_, key, composing) => {
  expect(isComposing(new KeyboardEvent('keydown', key))).toBe(composing)
})
