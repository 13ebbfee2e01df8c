/*
 * Replaces the browser's `IntersectionObserver` with a stub, so that each test decides what
 * `callWhenNear` is told and when.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { callWhenNear } from './callWhenNear'

let report: (...near: boolean[]) => void
const onNear = vi.fn()

beforeEach(() => {
  onNear.mockClear()
  const observe = (_: Element) => {}
  // This has to be a `function`, as an arrow function cannot be called with `new`.
  vi.stubGlobal('IntersectionObserver', function (changed: (changes: object[]) => void) {
    report = (...near) => changed(near.map((isIntersecting) => ({ isIntersecting })))
    return { observe, disconnect() {} }
  })
})

test.each([
  ['is near from the start', false, [[true]], 1],
  ['comes near, reported together with its position before', false, [[false, true]], 1],
  ['comes near twice', false, [[false], [true], [false], [true]], 2],
  ['is still near after a failure', true, [[true]], 0],
  ['comes near again after a failure', true, [[true], [false, true]], 1],
])('the end of a list %s', (_, skipFirst, changes, times) => {
  callWhenNear(document.body, null, onNear, { skipFirst })
  // Each inner list is one report, so `[false, true]` means that the element left and came back
  // between two reports.
  for (const positions of changes) report(...positions)
  expect(onNear).toHaveBeenCalledTimes(times)
})
