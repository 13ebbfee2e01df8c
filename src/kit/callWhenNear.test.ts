import { beforeEach, expect, test, vi } from 'vitest'
import { callWhenNear } from './callWhenNear'

let tell: (...near: boolean[]) => void
const come = vi.fn()

beforeEach(() => {
  come.mockClear()
  const observe = (_: Element) => {}
  vi.stubGlobal('IntersectionObserver', function (changed: (changes: object[]) => void) {
    tell = (...near) => changed(near.map((isIntersecting) => ({ isIntersecting })))
    return { observe, disconnect() {} }
  })
})

test.each([
  ['is there at once', false, [[true]], 1],
  ['comes there, told at once with where it was', false, [[false, true]], 1],
  ['comes there twice', false, [[false], [true], [false], [true]], 2],
  ['is still there after a failure', true, [[true]], 0],
  ['comes there again after a failure', true, [[true], [false, true]], 1],
])('the end of a list %s', (_, again, changes, times) => {
  callWhenNear(document.body, null, come, { again })
  for (const told of changes) tell(...told)
  expect(come).toHaveBeenCalledTimes(times)
})
