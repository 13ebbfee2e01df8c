import { expect, test } from 'vitest'
import { Event } from './event'

test('handlers run in the order of registration, even if one of them fails', async () => {
  const event = new Event()
  const heard: unknown[] = []
  event.add('a', () => {
    heard.push('old')
  })
  event.add('b', async () => {
    event.delete('c')
    event.add('e', () => heard.push('too late'))
    throw new Error('b')
  })
  event.add('c', () => heard.push('closed before its turn'))
  event.add('d', (id, param) => heard.push([id, param]))
  event.add('a', () => heard.push('a'))
  await event.run(1)
  expect(heard).toEqual(['a', [1, {}]])
})
