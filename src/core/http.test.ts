/*
 * Runs `httpRequest` against a fake `fetch` on a fake clock and checks after how many seconds it
 * succeeds or fails.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { httpRequest } from './http'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * In seconds, far beyond both timeouts, so the abort comes first.
 */
const NEVER = 1_000_000

/** `begins` and `ends` say after how many seconds the response begins and ends. */
test.each([
  { what: 'a large request', size: 863_000, begins: 109, ends: 110, outcome: 'done after 110 s' },
  { what: 'a large response', begins: 1, ends: 300, outcome: 'done after 300 s' },
  { what: 'a response that never ends', begins: 1, outcome: 'failed after 301 s' },
  { what: 'a small request without a response', begins: NEVER, outcome: 'failed after 90 s' },
])('$what', async ({ size = 0, begins, ends = NEVER, outcome }) => {
  vi.useFakeTimers()
  // An abort rejects whichever wait is pending, for the response or for its text, as a real
  // `fetch` would.
  vi.stubGlobal('fetch', async (_: string, { signal }: RequestInit) => {
    const wait = (seconds: number) =>
      new Promise((resolve, reject) => {
        setTimeout(resolve, seconds * 1000)
        signal!.addEventListener('abort', reject)
      })
    await wait(begins)
    return { text: () => wait(ends - begins).then(() => '{}') }
  })
  const start = Date.now()
  const after = () => `after ${Math.round((Date.now() - start) / 1000)} s`
  // The time is taken as the request settles, since `runAllTimersAsync` moves the clock on to the
  // last timer. The large body adds about 288 s to the 90 s limit, so a response after 109 s still
  // counts.
  const request = httpRequest('https://server.example', 'x'.repeat(size)).then(
    () => `done ${after()}`,
    () => `failed ${after()}`,
  )
  await vi.runAllTimersAsync()
  expect(await request).toBe(outcome)
})
