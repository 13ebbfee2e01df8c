import { expect, test, vi } from 'vitest'
import { NoAnswer, httpRequest } from './http'

test('a request that nobody answers ends in time', async () => {
  vi.useFakeTimers()
  const hang = (_: string, { signal }: RequestInit) =>
    new Promise((_, fail) => signal!.addEventListener('abort', fail))
  vi.stubGlobal('fetch', hang)
  const told = expect(httpRequest('https://server.example')).rejects.toThrow(NoAnswer)
  await vi.advanceTimersByTimeAsync(90_000)
  await told
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
