import { setImmediate } from 'node:timers/promises'
import { beforeEach, expect, test, vi } from 'vitest'
import { mirrorHistory } from './history'

/** A browser's history: entries, a place in them, and steps that take effect later. */
function browser(depths = [0]) {
  let entries = [...depths]
  let at = entries.length - 1
  const steps: (() => void)[] = []
  const listeners: ((event: { state: unknown }) => void)[] = []
  const state = (place: number) => (entries[place] < 0 ? null : { depth: entries[place] })

  const go = (by: number) =>
    steps.push(() => {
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
    /** An entry without a state comes on top. */
    changeHash() {
      entries = [...entries.slice(0, at + 1), -1]
      go(1)
    },
    /** Lets every step that is under way take effect. */
    async settle() {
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
const leaveTo = (depth: number) => void pages.splice(depth + 1)
const start = () => mirrorHistory(() => pages.length - 1, leaveTo)

beforeEach(() => {
  pages = ['main']
})

test('the history follows pages that open and close', async () => {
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
  ['at once needs no step', () => undefined],
  ['while the step back is under way stays', () => Promise.resolve()],
])('a page that opens after another has closed %s', async (_, meanwhile) => {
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

test('back presses close pages, also several at once', async () => {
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

test('a changed hash closes nothing, and back goes on as before', async () => {
  const { changeHash, go, settle } = browser([-1])
  const follow = start()
  pages.push('list', 'sale')
  follow()
  await settle()
  changeHash()
  expect(await settle()).toEqual({ entries: [0, 1, 2, 2], forward: 0 })
  expect(pages).toEqual(['main', 'list', 'sale'])
  go(-1)
  go(-1)
  await settle()
  expect(pages).toEqual(['main', 'list'])
})

test('after an update with pages open, back closes the page that is opened next', async () => {
  const { go, settle } = browser([-1, 1, 2])
  const follow = start()
  follow()
  expect(await settle()).toEqual({ entries: [0], forward: 2 })
  pages.push('sale')
  follow()
  expect(await settle()).toEqual({ entries: [0, 1], forward: 0 })
  go(-1)
  await settle()
  expect(pages).toEqual(['main'])
})

test('a back press that closes less than a page leaves the history as it was, with no entry of its own', async () => {
  const { go, settle } = browser()
  const push = vi.spyOn(history, 'pushState')
  const forward = vi.spyOn(history, 'go')
  // The sheet tells that it has gone while the history is on its way.
  const closeSheet = vi.fn(() => void setImmediate().then(follow))
  const follow = mirrorHistory(() => 2, closeSheet)
  follow()
  await settle()
  for (const times of [1, 2]) {
    go(-1)
    expect(await settle()).toEqual({ entries: [0, 1, 2], forward: 0 })
    expect(closeSheet).toHaveBeenCalledTimes(times)
    expect(forward).toHaveBeenCalledTimes(times)
  }
  expect(push).toHaveBeenCalledTimes(2)
})

test('a step forward that leads nowhere is waited for only a moment', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { go, settle } = browser()
  // What lay ahead has gone with the sheet.
  const follow = mirrorHistory(
    () => 1,
    () => history.pushState({ depth: 0 }, ''),
  )
  follow()
  await settle()
  go(-1)
  expect(await settle()).toEqual({ entries: [0, 0], forward: 0 })
  vi.runAllTimers()
  expect(await settle()).toEqual({ entries: [0, 0, 1], forward: 0 })
  vi.useRealTimers()
})

test('a forward press leads back to the page that is open', async () => {
  const { go, settle } = browser()
  const follow = start()
  pages.push('list')
  follow()
  await settle()
  go(-1)
  await settle()
  go(1)
  expect(await settle()).toEqual({ entries: [0], forward: 1 })
  expect(pages).toEqual(['main'])
})

test('after a reload the history goes back to where it began', async () => {
  const { settle } = browser([0, 1, 2])
  start()()
  expect(await settle()).toEqual({ entries: [0], forward: 2 })
})
