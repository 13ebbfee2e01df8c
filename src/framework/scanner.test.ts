import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { openPages } from './pageStack'
import { readScanner } from './scanner'

const place = (tag: string, mark?: string) => {
  const element = document.body.appendChild(document.createElement(tag))
  if (mark) element.dataset[mark] = ''
  return element as HTMLInputElement
}
const [button, text, amount] = [place('button'), place('input'), place('input', 'codefree')]
const pressed = vi.fn((event: Event) => event.preventDefault())
const taken = vi.fn()
let now = 0

beforeAll(() => {
  readScanner()
  document.body.addEventListener('keydown', (event) => {
    if (event.key === 'Enter') pressed(event)
  })
  openPages.push({ codes: { take: taken } } as never, {} as never)
})
beforeEach(() => {
  now += 10_000
  taken.mockClear()
  pressed.mockClear()
  amount.value = text.value = '50'
})

/** Presses a key some milliseconds after the last one; a field takes what is typed. */
function key(name: string, after: number, at: HTMLInputElement) {
  now += after
  const event = new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true })
  Object.defineProperty(event, 'timeStamp', { value: now })
  if (at.dispatchEvent(event) && name.length === 1 && at !== button) at.value += name
}

const CODE = '6204-2RS/C3'
const even = (gap: number, text = CODE) => Array<number>(text.length + 1).fill(gap)
const waiting = (gap: number, pause: number) =>
  even(gap).map((each, index) => (index === 5 ? pause : each))

test.each<
  [
    what: string,
    at: HTMLInputElement,
    typed: string,
    gaps: number[],
    isTaken: boolean,
    left: string,
  ]
>([
  ['presses no button', button, CODE, even(5), true, ''],
  ['presses none however slowly it comes', button, '12', even(290, '12'), true, ''],
  ['leaves an amount alone', amount, CODE, even(30), true, '50'],
  ['leaves it alone also with a pause within', amount, CODE, waiting(5, 200), true, '50'],
  ['stays in a field for a text', text, CODE, even(5), false, `50${CODE}`],
  ['is none when a hand types it', amount, '123456', even(80, '123456'), false, '50123456'],
  ['is none when it is short', amount, '12345', even(5, '12345'), false, '5012345'],
])('a code %s', (_, at, typed, gaps, isTaken, left) => {
  for (const [index, name] of [...typed, 'Enter'].entries()) key(name, gaps[index], at)
  expect(taken.mock.calls).toEqual(isTaken ? [[typed]] : [])
  expect(pressed).toHaveBeenCalledTimes(isTaken ? 0 : 1)
  expect(at.value).toBe(left)
})

test('a second Enter does nothing, and the next code is one of its own', () => {
  for (const name of [...CODE, 'Enter', 'Enter', ...CODE, 'Enter']) key(name, 5, button)
  expect(taken.mock.calls).toEqual([[CODE], [CODE]])
  for (const name of [...CODE, 'Enter']) key(name, 5, text)
  key('Enter', 5, button)
  expect(pressed).toHaveBeenCalledTimes(1)
})

test('who types a text and presses Enter twice has both', () => {
  for (const name of ['a', 'b', 'Enter', 'Enter']) key(name, 130, text)
  expect(pressed).toHaveBeenCalledTimes(2)
})

test('who types a password and tabs on to the button presses it', () => {
  for (const name of 'secret') key(name, 130, text)
  for (const name of ['Tab', 'Tab', 'Enter']) key(name, 130, button)
  expect(pressed).toHaveBeenCalledTimes(1)
})

test('a Space that presses a button begins no code', () => {
  key(' ', 0, button)
  key('Enter', 130, button)
  expect(pressed).toHaveBeenCalledTimes(1)
})

test('shortcuts are left to the browser, however soon they follow each other', () => {
  for (const name of ['a', 'c']) {
    const event = { key: name, ctrlKey: true, bubbles: true, cancelable: true }
    expect(button.dispatchEvent(new KeyboardEvent('keydown', event))).toBe(true)
  }
})

test('an Enter that comes later presses its button', () => {
  key('6', 0, button)
  key('Enter', 301, button)
  expect(pressed).toHaveBeenCalledTimes(1)
})

test.each([
  ['loses its amount', amount, button],
  ['gets into an amount', button, amount],
  ['gets into a text', amount, text],
])('a code that %s half-way is taken whole, and leaves nothing', (_, first, second) => {
  for (const name of CODE.slice(0, 4)) key(name, 5, first)
  for (const name of [...CODE.slice(4), 'Enter']) key(name, 5, second)
  expect(taken.mock.calls).toEqual([[CODE]])
  expect([amount.value, text.value]).toEqual(['50', '50'])
})
