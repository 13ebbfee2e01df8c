/*
 * Checks in a single run how the bus copes with handlers that are replaced, removed, added late or
 * failing.
 */
import { expect, test } from 'vitest'
import { Event } from './event'

test('handlers run in the order of registration, even if one of them fails', async () => {
  const event = new Event()
  const calls: unknown[] = []
  event.add('a', () => {
    calls.push('old')
  })
  event.add('b', async () => {
    event.delete('c')
    event.add('e', () => calls.push('too late'))
    throw new Error('b')
  })
  event.add('c', () => calls.push('closed before its turn'))
  event.add('d', (id, param) => calls.push([id, param]))
  // This replaces the first handler of 'a' but keeps its place, because a Map retains a key's
  // original position.
  event.add('a', () => calls.push('a'))
  await event.run(1)
  expect(calls).toEqual(['a', [1, {}]])
})
