/*
 * Runs `syncHistoryWithPages` against a fake browser history and checks that history depth and
 * open pages stay in step. `browser` replaces the global `history` and `addEventListener`, so it
 * has to be called before the synchronizer starts, which reads the current state and registers its
 * listener at once. Moves are only queued, and `settle` carries them out one by one, then reports
 * the entries up to the current one and how many lie ahead. Most tests share the `pages` array:
 * its length less one is the wanted depth, and closing pages cuts it.
 */
import { setImmediate } from 'node:timers/promises'
import { beforeEach, expect, test, vi } from 'vitest'
import { syncHistoryWithPages } from './history'

/** A simple browser history, in which steps take effect later. */
function browser(depths = [0]) {
  // A negative depth marks an entry without a state, for which `state` gives null.
  let entries = [...depths]
  let at = entries.length - 1
  const steps: (() => void)[] = []
  const listeners: ((event: { state: unknown }) => void)[] = []
  const state = (place: number) => (entries[place] < 0 ? null : { depth: entries[place] })

  const go = (by: number) =>
    steps.push(() => {
      // A move beyond either end does nothing and fires no event, so the client can notice it only
      // by its timeout.
      if (at + by < 0 || at + by >= entries.length) return
      at += by
      for (const listener of listeners) listener({ state: state(at) })
    })

  vi.stubGlobal('history', {
    get state() {
      return state(at)
    },
    go,
    pushState({ depth }: { depth: number }) {
      // `at` advances before the slice, so entries ahead are dropped: at 0 in [0, 1, 2], pushing
      // depth 1 leaves [0, 1].
      entries = [...entries.slice(0, ++at), depth]
    },
    replaceState({ depth }: { depth: number }) {
      entries[at] = depth
    },
  })
  vi.stubGlobal('addEventListener', (_: string, listener: (typeof listeners)[0]) =>
    listeners.push(listener),
  )
  return {
    go,
    /** Adds an entry without a state, as a changed hash does. */
    changeHash() {
      entries = [...entries.slice(0, at + 1), -1]
      go(1)
    },
    /** Waits until all steps have taken effect. */
    async settle() {
      // Adjustments run as microtasks, so they must get their turn before the queue is read, and
      // again after each step, which may queue another.
      await setImmediate()
      for (let step = steps.shift(); step; step = steps.shift()) {
        step()
        await setImmediate()
      }
      return { entries: entries.slice(0, at + 1), forward: entries.length - 1 - at }
    },
  }
}

let pages: string[]
/**
 * Depth 0 is the first page, so `leaveTo(1)` keeps two pages.
 */
const leaveTo = (depth: number) => void pages.splice(depth + 1)
const start = () => syncHistoryWithPages(() => pages.length - 1, leaveTo)

beforeEach(() => {
  pages = ['main']
})

test('the history gets deeper when pages open and shallower when they close', async () => {
  const { settle } = browser()
  const follow = start()
  pages.push('list', 'edit')
  follow()
  expect(await settle()).toEqual({ entries: [0, 1, 2], forward: 0 })
  pages.pop()
  follow()
  expect(await settle()).toEqual({ entries: [0, 1], forward: 1 })
})

test.each([
  ['at the same moment: no step is needed', () => undefined],
  ['during the step back: it stays open', () => Promise.resolve()],
])('a page opens after another one has closed, %s', async (_, meanwhile) => {
  const { settle } = browser()
  const follow = start()
  pages.push('list')
  follow()
  await settle()
  pages.pop()
  follow()
  await meanwhile()
  pages.push('edit')
  follow()
  expect(await settle()).toEqual({ entries: [0, 1], forward: 0 })
  expect(pages).toEqual(['main', 'edit'])
})

test('each press of back closes a page, even if they follow quickly', async () => {
  const { go, settle } = browser()
  const follow = start()
  pages.push('list', 'edit', 'unit')
  follow()
  await settle()
  go(-1)
  go(-1)
  await settle()
  expect(pages).toEqual(['main', 'list'])
})

test('a changed hash closes no page, and back works as before', async () => {
  const { changeHash, go, settle } = browser([-1])
  const follow = start()
  pages.push('list', 'sale')
  follow()
  await settle()
  changeHash()
  // The new entry has no state and gets the current depth, hence the second 2.
  expect(await settle()).toEqual({ entries: [0, 1, 2, 2], forward: 0 })
  expect(pages).toEqual(['main', 'list', 'sale'])
  // The first step goes from depth 2 to depth 2 and closes nothing; the second reaches 1 and
  // closes "sale".
  go(-1)
  go(-1)
  await settle()
  expect(pages).toEqual(['main', 'list'])
})

test('back works with history entries of an older client version', async () => {
  const { go, settle } = browser([-1, 1, 2])
  const follow = start()
  follow()
  // The client starts at depth 2 and moves by -2; the entry it reaches has no state and is given 2
  // - 2 = 0.
  expect(await settle()).toEqual({ entries: [0], forward: 2 })
  pages.push('sale')
  follow()
  expect(await settle()).toEqual({ entries: [0, 1], forward: 0 })
  go(-1)
  await settle()
  expect(pages).toEqual(['main'])
})

test('if back only closes a sheet, the history returns to its old entry instead of adding one', async () => {
  const { go, settle } = browser()
  const push = vi.spyOn(history, 'pushState')
  const forward = vi.spyOn(history, 'go')
  // The sheet reports that it has closed while the history is still moving.
  const closeSheet = vi.fn(() => void setImmediate().then(follow))
  const follow = syncHistoryWithPages(() => 2, closeSheet)
  follow()
  await settle()
  for (const times of [1, 2]) {
    go(-1)
    expect(await settle()).toEqual({ entries: [0, 1, 2], forward: 0 })
    expect(closeSheet).toHaveBeenCalledTimes(times)
    // The test's own `go` bypasses the spy, so only the client's moves forward are counted.
    expect(forward).toHaveBeenCalledTimes(times)
  }
  expect(push).toHaveBeenCalledTimes(2)
})

test('if there is no entry to go forward to, a new one is added after a moment', async () => {
  // `settle` needs a real `setImmediate`, so only the timeout functions are faked.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { go, settle } = browser()
  // When the sheet closes, the browser also loses the entries to which it could go forward.
  const follow = syncHistoryWithPages(
    () => 1,
    () => history.pushState({ depth: 0 }, ''),
  )
  follow()
  await settle()
  go(-1)
  // The client's move forward found no entry, and it waits for its timer before it adds depth 1.
  expect(await settle()).toEqual({ entries: [0, 0], forward: 0 })
  vi.runAllTimers()
  expect(await settle()).toEqual({ entries: [0, 0, 1], forward: 0 })
  vi.useRealTimers()
})

test('the forward button opens no page, and the history returns to the open one', async () => {
  const { go, settle } = browser()
  const follow = start()
  pages.push('list')
  follow()
  await settle()
  go(-1)
  await settle()
  go(1)
  // Depth 1 exceeds the wanted 0, so the client steps back by itself.
  expect(await settle()).toEqual({ entries: [0], forward: 1 })
  expect(pages).toEqual(['main'])
})

test('after a reload the history goes back to its first entry', async () => {
  const { settle } = browser([0, 1, 2])
  start()()
  expect(await settle()).toEqual({ entries: [0], forward: 2 })
})
