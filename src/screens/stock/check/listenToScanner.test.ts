/*
 * Sends key events to the window and checks which of them reach the `read` callback and which stay
 * with the browser.
 */
import { expect, test } from 'vitest'
import { listenToScanner } from './listenToScanner'

test('a code is read completely or not at all, even if another page opens or closes in the middle', () => {
  let isSeen = true
  let read = ''
  let now = 1000
  const stop = listenToScanner(
    () => isSeen,
    (key) => (read += key),
  )
  const press = (keys: string, pause: number) => {
    for (const [index, key] of [...keys].entries()) {
      now += index ? 5 : pause
      const event = new KeyboardEvent('keydown', { key })
      // The pauses between keys decide where a code begins, so the event gets a made-up time
      // instead of the real one.
      Object.defineProperty(event, 'timeStamp', { value: now })
      window.dispatchEvent(event)
    }
  }
  // "34" follows within 5 ms and still belongs to the accepted "12". "56" starts a new code while
  // unseen, so "78" is refused with it.
  press('12', 1000)
  isSeen = false
  press('34', 5)
  press('56', 1000)
  isSeen = true
  press('78', 5)
  press('90', 1000)
  stop()
  expect(read).toBe('123490')
})

test('Tab ends a code; shortcuts and the keys of an input method are left to the browser', () => {
  const read: string[] = []
  const stop = listenToScanner(
    () => true,
    (key) => read.push(key),
  )
  const press = (init: KeyboardEventInit) =>
    window.dispatchEvent(new KeyboardEvent('keydown', { cancelable: true, ...init }))
  // `dispatchEvent` returns false once a handler has called `preventDefault`, so true means the
  // key was left alone.
  expect(press({ key: 'v', ctrlKey: true })).toBe(true)
  expect(press({ key: 'Enter', keyCode: 229 })).toBe(true)
  expect(press({ key: 'Tab' })).toBe(false)
  stop()
  expect(read).toEqual(['Enter'])
})
