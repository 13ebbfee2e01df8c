/*
 * Runs actions of set lengths through `withTabLock` on a fake clock and records the order in which
 * they end.
 */
import { expect, test, vi } from 'vitest'
import { sleep } from './comDriver'
import { withTabLock } from './withTabLock'

test('actions with the same name run one after the other, even after a failure, and wait at most a minute', async () => {
  vi.useFakeTimers()
  const done: string[] = []
  const begin = (name: string, what: string, seconds: number) =>
    withTabLock(name, async () => {
      await sleep(seconds * 1000)
      done.push(what)
      if (what === 'fails') throw new Error(what)
    })
  const failure = begin('cart', 'fails', 6).catch(String)
  void begin('cart', 'next', 1)
  void begin('other', 'another', 2)
  await vi.advanceTimersByTimeAsync(8000)
  // 'another' has its own name and ends at 2 s; 'next' starts when 'fails' ends at 6 s, so it ends
  // at 7 s.
  expect(done).toEqual(['another', 'fails', 'next'])
  expect(await failure).toBe('Error: fails')

  void begin('cart', 'asleep', 999)
  void begin('cart', 'patient', 1)
  await vi.advanceTimersByTimeAsync(60_000)
  // After 60 s, 'patient' has only just started beside 'asleep'.
  expect(done).toHaveLength(3)
  await vi.advanceTimersByTimeAsync(1000)
  expect(done.at(-1)).toBe('patient')
})
