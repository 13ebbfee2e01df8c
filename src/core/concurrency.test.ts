/*
 * Tests both helpers with promises that the test settles itself, so no timers or real requests are
 * involved. Deferred responses arrive in a chosen order and a mock records what is delivered,
 * while counters track how many items are being processed at once.
 */
import { expect, test, vi } from 'vitest'
import { forEachConcurrently, ignorePendingResponse, applyLatestResponse } from './concurrency'

function createDeferred() {
  // The promise's executor runs synchronously, so this placeholder is already replaced when the
  // function returns.
  let resolve: (answer: string) => void = () => {}
  const promise = new Promise<string>((settle) => (resolve = settle))
  return { promise, resolve }
}

test('only the latest call for a target delivers its response, in whatever order responses arrive', async () => {
  const [first, second, other] = [createDeferred(), createDeferred(), createDeferred()]
  const [row, otherRow] = [{}, {}]
  const take = vi.fn()
  // Both calls register for `row` before either response arrives, so the second supersedes the
  // first.
  const taken = [first, second].map(({ promise }) => applyLatestResponse(row, promise, take))
  taken.push(applyLatestResponse(otherRow, other.promise, take))
  other.resolve('other')
  second.resolve('second')
  first.resolve('first')
  // Waiting for the superseded call too ensures that a wrong late delivery would be recorded
  // before the check.
  await Promise.all(taken)
  expect(take.mock.calls).toEqual([['other'], ['second']])
})

test('an ignored response is not delivered', async () => {
  const { promise, resolve } = createDeferred()
  const [row, take] = [{}, vi.fn()]
  const taken = applyLatestResponse(row, promise, take)
  ignorePendingResponse(row)
  resolve('late')
  await taken
  expect(take).not.toHaveBeenCalled()
})

test('each item is processed once, and no more at a time than the limit allows', async () => {
  let [open, most] = [0, 0]
  const asked: number[] = []
  const items = Array.from({ length: 9 }, (_, place) => place)
  const ask = async (item: number) => {
    asked.push(item)
    most = Math.max(most, ++open)
    // Without this pause, each call would finish before the next loop starts, and `most` would
    // stay at 1.
    await Promise.resolve()
    open--
  }
  await forEachConcurrently(items, ask, 2)
  // Exactly 2 also proves that items do overlap.
  expect([asked, most]).toEqual([items, 2])
})
