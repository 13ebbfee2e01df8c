/*
 * Checks how key presses become a scanned code, typed text or a plain Enter. `key` dispatches a
 * key with a made-up time and, like a browser, adds its character to the field unless the event
 * was cancelled. The tests then compare what the page received, how often Enter got through to the
 * body, and what is left in the field. The elements, the clock and the scanner's own state live on
 * from test to test, so the clock must only move forward.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { openPages } from './pageStack'
import { listenForScanner } from './scanner'

const place = (tag: string, mark?: string) => {
  const element = document.body.appendChild(document.createElement(tag))
  if (mark) element.dataset[mark] = ''
  return element as HTMLInputElement
}
const [button, text, amount] = [place('button'), place('input'), place('input', 'codefree')]
const remark = place('textarea')
/**
 * Cancels Enter like a page that handles it itself. This matters for Tab: `pressEnter` adds a line
 * break to a textarea only if its Enter was not cancelled.
 */
const pressed = vi.fn((event: Event) => event.preventDefault())
const taken = vi.fn()
let now = 0

beforeAll(() => {
  listenForScanner()
  document.body.addEventListener('keydown', (event) => {
    // The scanner listens on the document in the capture phase, so an Enter that it stops does not
    // get here.
    if (event.key === 'Enter') pressed(event)
  })
  openPages.push({} as never, { scanReceiver: { receive: taken } } as never)
})
beforeEach(() => {
  // After this jump, the scanner forgets keys of the previous test and no longer ignores an Enter
  // as repeated.
  now += 10_000
  taken.mockClear()
  pressed.mockClear()
  amount.value = text.value = '50'
})

/** Presses a key `after` milliseconds after the previous key, and adds its character to the field. */
function key(name: string, after: number, at: HTMLInputElement, repeat = false) {
  now += after
  const event = new KeyboardEvent('keydown', { key: name, repeat, bubbles: true, cancelable: true })
  // The scanner measures gaps with `timeStamp`, which is read-only and would otherwise hold the
  // real time.
  Object.defineProperty(event, 'timeStamp', { value: now })
  if (at.dispatchEvent(event) && name.length === 1 && at !== button) at.value += name
}

/** Types a code as fast as a scanner. */
function scan(code: string, at: HTMLInputElement, end = 'Enter') {
  for (const name of [...code, end]) key(name, 5, at)
}

const CODE = '6204-2RS/C3'
/**
 * One gap more than there are characters, because the last one comes before Enter.
 */
const even = (gap: number, text = CODE) => Array<number>(text.length + 1).fill(gap)
/**
 * The pause comes before the sixth key: `waiting(25, 290)` gives five gaps of 25, then 290, then
 * 25 again.
 */
const waiting = (gap: number, pause: number, text = CODE) =>
  even(gap, text).map((each, index) => (index === 5 ? pause : each))

// Each gap is the time before a key. In "1000000", the 400 before the second key makes the scanner
// forget the 1, so only "000000" is examined at Enter.
test.each<
  [
    what: string,
    at: HTMLInputElement,
    typed: string,
    gaps: number[],
    taken: 'scanned' | 'typed' | undefined,
    left: string,
  ]
>([
  ['does not press a focused button', button, CODE, even(5), 'scanned', ''],
  ['does not press it either if it is typed slowly', button, '12', even(290, '12'), 'typed', ''],
  ['does not change an amount', amount, CODE, even(30), 'scanned', '50'],
  [
    'does not change it either if the scanner pauses',
    amount,
    '69012345',
    waiting(25, 290, '69012345'),
    'scanned',
    '50',
  ],
  [
    'is recognised even if the keys come unevenly',
    amount,
    '6901234567892',
    [5, 22, 44, 41, 43, 25, 44, 44, 30, 22, 43, 26, 44, 42],
    'scanned',
    '50',
  ],
  [
    'is recognised even if the scanner is slow',
    amount,
    '6901234567892',
    even(80, '6901234567892'),
    'scanned',
    '50',
  ],
  [
    'is recognised completely if a slow scanner types its end faster',
    amount,
    '690123456789212345',
    [5, 60, 60, 60, 60, 60, ...even(40, '123456789012')],
    'scanned',
    '50',
  ],
  ['stays in a text field', text, CODE, even(5), undefined, `50${CODE}`],
  [
    'is not recognised if it is typed by hand',
    amount,
    '123456',
    even(80, '123456'),
    undefined,
    '50123456',
  ],
  [
    'is not recognised if single keys of a number pad type "000"',
    amount,
    '100000',
    [90, 90, 5, 5, 90, 5, 90],
    undefined,
    '50100000',
  ],
  [
    'is not recognised if it is typed quickly by hand',
    amount,
    '128.50',
    [90, 52, 47, 58, 50, 46, 55],
    undefined,
    '50128.50',
  ],
  [
    'is not recognised if keys that type "000" follow a pause',
    amount,
    '1000000',
    [90, 400, 2, 2, 90, 2, 2, 90],
    undefined,
    '501000000',
  ],
  ['is not recognised if it is too short', amount, '12345', even(5, '12345'), undefined, '5012345'],
])('a code %s', (_, at, typed, gaps, how, left) => {
  for (const [index, name] of [...typed, 'Enter'].entries()) key(name, gaps[index], at)
  expect(taken.mock.calls).toEqual(how ? [[typed, how === 'scanned']] : [])
  // Enter is stopped if the page received the text. Otherwise it must reach the page exactly once.
  expect(pressed).toHaveBeenCalledTimes(how ? 0 : 1)
  expect(at.value).toBe(left)
})

// The barcode begins 200 ms after the amount, which is too soon to count as a pause. Both are
// therefore collected together and must be told apart: "506901234567892" has to become "50" again.
// The first entry of `codeGaps` is not used.
test.each([
  ['50', even(150, '50'), even(5, '6901234567892')],
  ['128', even(60, '128'), waiting(25, 150, '6901234567892')],
  ['1000', [150, 120, 2, 2], [200, 150, ...even(10, '01234567892')]],
])('the amount %s stays if it was typed right before a barcode', (typed, gaps, codeGaps) => {
  amount.value = ''
  for (const [index, name] of [...typed].entries()) key(name, gaps[index], amount)
  for (const [index, name] of [...'6901234567892', 'Enter'].entries())
    key(name, index ? codeGaps[index] : 200, amount)
  expect(taken.mock.calls).toEqual([['6901234567892', true]])
  expect(amount.value).toBe(typed)
})

test('a key that is held down is not taken for a code', () => {
  // All zeros but the first are marked as repeated. By pace and length alone, they could be a
  // barcode.
  for (let time = 0; time < 8; time++) key('0', 30, amount, !!time)
  key('Enter', 100, amount)
  expect(taken).not.toHaveBeenCalled()
})

test.each([
  ['请下午送到', true],
  ['下午3点送\n', true],
  ['付200\n', true],
  ['电话：13900139000\n', true],
  ['VIP', false],
  ['', false],
  ['保修序列号', false],
  ['条码：', false],
  ['5CD1234XYZ\n6204-2RS/C3\n', false],
  ['2026', false],
])('a barcode scanned behind the text "%s" goes to the bill: %s', (words, isForBill) => {
  // To go to the bill, the code needs a text that contains Chinese characters and does not end
  // with a colon, "号" or "码". "2026" fails the first condition, "条码：" the second.
  remark.value = words
  scan('69012345', remark)
  expect(taken).toHaveBeenCalledTimes(+isForBill)
  expect(remark.value).toBe(isForBill ? words : `${words}69012345`)
})

test('similar numbers are kept in the text as a list, and a barcode of goods goes to the bill', () => {
  remark.value = '保修号：'
  for (const code of ['862345678901', '862345678902', '6901234567892']) {
    scan(code, remark)
    // A dispatched Enter inserts no line break, so it is added here. The second code follows the
    // first and also has 12 digits, so it continues the list. The third has 13.
    if (!taken.mock.calls.length) remark.value += '\n'
  }
  expect(remark.value).toBe('保修号：862345678901\n862345678902\n')
  expect(taken).toHaveBeenCalledTimes(1)
})

test('Tab ends a code like Enter', () => {
  scan(CODE, button, 'Tab')
  expect(taken).toHaveBeenCalledTimes(1)
  scan(CODE, text, 'Tab')
  // Counts the Enter that the scanner code sends in place of Tab.
  expect(pressed).toHaveBeenCalledTimes(1)
  remark.value = ''
  // Enter is no longer cancelled, so the textarea gets its line break. `mockClear` does not undo
  // this for later tests.
  pressed.mockImplementation(() => {})
  scan('5CD1234XYZ', remark, 'Tab')
  expect(remark.value).toBe('5CD1234XYZ\n')
})

test('Tab moves to the next field of a form, even after quick typing', () => {
  const form = document.body.appendChild(document.createElement('form'))
  scan('13900139000', form.appendChild(place('input')), 'Tab')
  expect(pressed).not.toHaveBeenCalled()
})

test("a scanner's second Enter is ignored, and the next code is complete", () => {
  scan(CODE, button)
  key('Enter', 5, button)
  scan(CODE, button)
  expect(taken).toHaveBeenCalledTimes(2)
  scan(CODE, text)
  key('Enter', 5, button)
  // This is the Enter that ended the code in the text field. The repeated ones came within 100 ms
  // and were stopped.
  expect(pressed).toHaveBeenCalledTimes(1)
})

test('two Enters typed by hand both count', () => {
  for (const name of ['a', 'b', 'Enter', 'Enter']) key(name, 130, text)
  expect(pressed).toHaveBeenCalledTimes(2)
})

test('Enter presses a button that was reached with Tab', () => {
  for (const name of 'secret') key(name, 130, text)
  // The first Tab ends the collected word. The second finds no keys, so it does not extend the 100
  // ms in which Enter is ignored.
  for (const name of ['Tab', 'Tab', 'Enter']) key(name, 130, button)
  expect(pressed).toHaveBeenCalledTimes(1)
})

test('a space that presses a button does not begin a code', () => {
  // If the space were collected, the Enter would be stopped as the end of a typed text.
  key(' ', 0, button)
  key('Enter', 130, button)
  expect(pressed).toHaveBeenCalledTimes(1)
})

test('quick shortcuts are left to the browser', () => {
  // One key would prove nothing: outside all fields, only the second collected key is cancelled.
  for (const name of ['a', 'c']) {
    const event = { key: name, ctrlKey: true, bubbles: true, cancelable: true }
    expect(button.dispatchEvent(new KeyboardEvent('keydown', event))).toBe(true)
  }
})

test('Enter presses a button if it follows after a pause', () => {
  key('6', 0, button)
  key('Enter', 301, button)
  expect(pressed).toHaveBeenCalledTimes(1)
})

test.each([
  ['begins in an amount', amount, button],
  ['ends in an amount', button, amount],
  ['ends in a text field', amount, text],
])('a code that %s is recognised completely and removed from the field', (_, first, second) => {
  // A code that is spread over two fields does not stay, even if it ends in a text field.
  for (const name of CODE.slice(0, 4)) key(name, 5, first)
  scan(CODE.slice(4), second)
  expect(taken.mock.calls).toEqual([[CODE, true]])
  expect([amount.value, text.value]).toEqual(['50', '50'])
})
