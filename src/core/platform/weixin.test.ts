/*
 * Lets three attempts to load the SDK time out and compares the addresses they requested.
 */
import { expect, test, vi } from 'vitest'
import { loadWeiXinSdk } from './weixin'

vi.mock('../settings', () => ({ WX_SDK_URL: 'https://weixin.example/sdk.js' }))

test('a retry requests the SDK from a new address, because the first request may still hang', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', { userAgent: 'MicroMessenger/8' })
  // The script is never added, so neither `onload` nor `onerror` fires.
  const append = vi.spyOn(document.head, 'append').mockReturnValue()
  for (let count = 0; count < 3; count++) {
    const loading = loadWeiXinSdk()
    await vi.advanceTimersByTimeAsync(3000)
    expect(await loading).toBeUndefined()
  }
  const addresses = append.mock.calls.map(([script]) => (script as HTMLScriptElement).src)
  expect(addresses[0]).toBe('https://weixin.example/sdk.js')
  // The plain address, then one with `try=1` and one with `try=2`.
  expect(new Set(addresses).size).toBe(3)
  vi.useRealTimers()
})
