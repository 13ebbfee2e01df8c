/*
 * Sends synthetic pointer events to two buttons and counts what gets past the capturing listeners
 * that `stopStrayTaps` puts on the document. Those listeners are installed once, so their list of
 * taps outlives each test. The shared clock `now` therefore leaps ten seconds before each test,
 * which makes earlier taps too old to matter.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ignoreTapsUntilDrawn, ignoreTapsBriefly, stopStrayTaps } from './taps'

const [plus, other] = [0, 1].map(() => document.createElement('button'))
const heard = vi.fn()
let now = 0

beforeAll(() => {
  stopStrayTaps()
  plus.dataset.repeat = ''
  document.body.append(plus, other)
  for (const button of [plus, other])
    for (const type of ['pointerdown', 'click']) button.addEventListener(type, heard)
})
beforeEach(() => {
  now += 10_000
  heard.mockClear()
})

function send(type: string, target: Element, clientX = 100, pointerId = 1) {
  const event = new PointerEvent(type, {
    bubbles: true,
    cancelable: true,
    clientX,
    detail: 1,
    pointerId,
  })
  // `timeStamp` is read-only and would hold the real time, so an own property hides it.
  // `createTap` reads the tap's time from here.
  Object.defineProperty(event, 'timeStamp', { value: now })
  target.dispatchEvent(event)
}

function tap(target: Element, after: number, clientX?: number) {
  now += after
  for (const type of ['pointerdown', 'click']) send(type, target, clientX)
  // A tap that counts is heard twice, as `pointerdown` and as `click`. The result covers all taps
  // since the last `mockClear`.
  return heard.mock.calls.length / 2
}

test.each<[what: string, first: Element, second: Element, after: number, x: number, taps: number]>([
  [
    'a quick tap at the same place is ignored, even if it hits another button',
    plus,
    other,
    250,
    110,
    1,
  ],
  ['a quick second tap on the same button is ignored', other, other, 250, 100, 1],
  ['quick taps on a button with `data-repeat` count', plus, plus, 50, 100, 2],
  ['a later tap counts', plus, other, 300, 100, 2],
  ['a quick tap at another place counts', plus, other, 50, 140, 2],
])('%s', (_, first, second, after, x, taps) => {
  tap(first, 0)
  expect(tap(second, after, x)).toBe(taps)
})

test('of many quick taps on a button only the first counts, but each click by a key or script does', () => {
  // Each tap is compared with the one before, even if that was ignored. So the fourth is stopped
  // too, though it comes 600 ms after the first.
  for (let times = 0; times < 4; times++) tap(other, 200)
  expect(heard).toHaveBeenCalledTimes(2)
  other.click()
  expect(heard).toHaveBeenCalledTimes(3)
  other.dispatchEvent(new Event('click', { bubbles: true }))
  expect(heard).toHaveBeenCalledTimes(4)
})

test('taps are ignored until a new page was visible for a moment, even if the phone reports them late', () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  ignoreTapsBriefly()
  vi.runAllTimers()
  expect(tap(other, 250)).toBe(0)
  expect(tap(other, 300)).toBe(1)

  heard.mockClear()
  ignoreTapsUntilDrawn()
  expect(tap(other, 1000)).toBe(0)
  vi.runAllTimers()
  // A user who taps the same place again cannot have seen the new page yet.
  expect(tap(other, 250)).toBe(0)
  // 270 ms after the drawing is still quick, but 100 px away is not near, so this tap counts.
  expect(tap(other, 20, 200)).toBe(1)

  now += 1000
  send('pointerdown', other)
  ignoreTapsBriefly()
  vi.runAllTimers()
  now += 1000
  // The click comes 1000 ms after the page change, but its `pointerdown` came before the 300 ms
  // had passed, and that time decides.
  send('click', other)
  expect(heard).toHaveBeenCalledTimes(3)
  vi.useRealTimers()
})

test.each([
  ['reports the pointer id of a click', [1, 2]],
  ['does not report it', [undefined, undefined]],
])('the first tap of a double tap counts on a busy phone that %s', (_, clicks) => {
  for (const finger of [1, 2]) {
    now += 100
    send('pointerdown', other, 100, finger)
  }
  heard.mockClear()
  // Without an id, the first click goes to finger 1, because finger 2's tap is accidental. The
  // second finds no candidate and falls back to the newest tap, which is stopped.
  clicks.forEach((finger, place) => {
    const event = new MouseEvent('click', { bubbles: true, cancelable: true, detail: place + 1 })
    other.dispatchEvent(Object.assign(event, { pointerId: finger }))
    expect(heard).toHaveBeenCalledTimes(1)
  })
})

test('a tap right after scrolling counts', () => {
  for (const type of ['pointerdown', 'pointercancel']) send(type, other)
  heard.mockClear()
  expect(tap(other, 200)).toBe(1)
})
