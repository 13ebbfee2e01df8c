/*
 * Checks with fake timers that each of the two ten-second limits ends a hanging call, and that a
 * failed attempt is not kept.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { kvsGetWxSign } from '@/server'
import { getWXThirdSign } from './weixinSignature'

vi.mock('@/server')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('if WeChat or the server never responds, the call fails and the next one starts again', async () => {
  const never = new Promise<never>(() => {})
  const signature = { appId: 'a', timestamp: 1, nonceStr: 'n', signature: 's' }
  // The first call hangs at the server; later ones get a signature and hang until `ready` calls
  // back.
  vi.mocked(kvsGetWxSign).mockReturnValueOnce(never).mockResolvedValue(signature)
  const ready = vi.fn()
  vi.stubGlobal('wx', { config() {}, error() {}, ready })
  const fails = async () => {
    // Attached before the clock moves, so the rejection is already handled when it occurs.
    const told = expect(getWXThirdSign()).rejects.toThrow('微信接口加载失败！')
    await vi.advanceTimersByTimeAsync(10_000)
    await told
  }
  await fails()
  await fails()
  ready.mockImplementation((then: () => void) => then())
  expect(await getWXThirdSign()).toBe(window.wx)
})
