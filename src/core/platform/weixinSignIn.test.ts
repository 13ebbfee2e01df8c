/*
 * Runs `checkWenXin` in a faked browser and checks what it returns, what it stores and where it
 * sends the page. `open` replaces the user agent, the WeChat SDK and the address, then starts the
 * sign-in, while the server's reply comes from the mocked `httpRequest`. Stored values outlive a
 * single `open`, so one test can play several page loads in a row, such as the departure for the
 * authorisation and the return with its `state`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { getCookie, setCookie } from '../comDriver'
import { httpRequest } from '../http'
import { inMiniProgram } from './weixin'
import { checkWenXin } from './weixinSignIn'

vi.mock('../http', () => ({ httpRequest: vi.fn() }))
// `leaveForAuthorisation` gives up at once without a `WX_OAUTH_URL`, so the tests need one. The
// server's URL starts with http so that the change to the page's https is visible.
vi.mock('../settings', async (original) => ({
  ...(await original<object>()),
  SERVER: { url: 'http://server.example' },
  WX_OAUTH_URL: 'https://weixin.example',
  WX_THIRD_APP_ID: 'third',
}))

const replace = vi.fn()
const open = (search: string, { weixin = true, miniprogram = false } = {}) => {
  vi.stubGlobal('navigator', { userAgent: weixin ? 'MicroMessenger/8' : 'Chrome' })
  const getEnv = (answer: (env: object) => void) => answer({ miniprogram })
  vi.stubGlobal('wx', { miniProgram: { getEnv } })
  const href = `https://client.example/${search}`
  vi.stubGlobal('location', { protocol: 'https:', search, href, replace })
  return checkWenXin()
}
const openId = () => getCookie('wx1_open_id')

beforeEach(() => {
  localStorage.clear()
  vi.mocked(httpRequest).mockReset()
  replace.mockReset()
})

test('outside of WeChat, and without a WeChat account in the address, start-up continues', async () => {
  // `clear` has no effect here, because the user agent is checked before the URL parameters.
  expect(await open('?wx_app_id=wx1&clear=1', { weixin: false })).toBe(false)
  expect(await open('', { miniprogram: true })).toBe(false)
  expect(inMiniProgram()).toBe(true)
  expect(localStorage).toHaveLength(0)
})

test('the page opens the authorisation and accepts only a code that it has requested itself', async () => {
  vi.useFakeTimers()
  const stop = vi.fn()
  vi.stubGlobal('stop', stop)
  const leaving = open('?wx_app_id=wx1')
  // The wait for the authorisation page ends more than 9 and at most 10 seconds after the call,
  // and loading is then stopped.
  await vi.advanceTimersByTimeAsync(9000)
  expect(stop).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1000)
  // If the authorisation page does not load, the client stays open.
  expect(await leaving).toBe(false)
  expect(stop).toHaveBeenCalled()
  vi.useRealTimers()
  const [address] = replace.mock.calls[0] as [string]
  const query = new URL(address).searchParams
  expect([...query.keys()]).toEqual([
    'appid',
    'redirect_uri',
    'response_type',
    'scope',
    'state',
    'component_appid',
  ])
  expect(query.get('redirect_uri')).toBe('https://client.example/?wx_app_id=wx1')
  expect(address).toMatch(/#wechat_redirect$/)

  // After a refusal, WeChat returns no code. Asking again would never end.
  expect(await open(`?wx_app_id=wx1&state=${query.get('state')}`)).toBe(false)
  // This URL has a `code`, but its `state` differs from the stored one, so `finishAuthorisation`
  // returns before it asks the server.
  expect(await open('?wx_app_id=wx1&code=c&state=forged')).toBe(false)
  expect(httpRequest).not.toHaveBeenCalled()

  vi.mocked(httpRequest).mockResolvedValue({ error_code: 0, result: 'me' })
  expect(await open(`?wx_app_id=wx1&code=c&state=${query.get('state')}`)).toBe(false)
  expect(openId()).toBe('me')
  expect(httpRequest).toHaveBeenCalledWith('https://server.example', expect.anything())
})

test.each([
  ['a refused code', () => Promise.resolve({ error_code: -1 })],
  ['no connection', () => Promise.reject(new Error('offline'))],
])('%s does not prevent the start', async (_, answer) => {
  // Without a stored `state` equal to the one in the URL, no request would be sent, and both cases
  // would pass without testing the reply.
  setCookie('wx1_state', 's')
  vi.mocked(httpRequest).mockImplementation(answer)
  expect(await open('?wx_app_id=wx1&code=c&state=s')).toBe(false)
  expect(openId()).toBeNull()
})

test.each([
  ['WeChat', '', false],
  ['a mini program', ' miniProgram', true],
])(
  'if the SDK never responds, the client starts and recognises %s by the user agent',
  async (_, name, mini) => {
    vi.useFakeTimers()
    vi.stubGlobal('navigator', { userAgent: `MicroMessenger/8${name}` })
    // `getEnv` never calls back here, so start-up depends on the wait for it ending within 3
    // seconds.
    vi.stubGlobal('wx', { miniProgram: { getEnv() {} } })
    vi.stubGlobal('location', { search: '' })
    const start = checkWenXin()
    await vi.advanceTimersByTimeAsync(3000)
    expect(await start).toBe(false)
    expect(inMiniProgram()).toBe(mini)
    vi.useRealTimers()
  },
)

test('the client starts even if the server never responds', async () => {
  vi.useFakeTimers()
  setCookie('wx1_state', 's')
  vi.mocked(httpRequest).mockReturnValue(new Promise(() => {}))
  const start = open('?wx_app_id=wx1&code=c&state=s')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await start).toBe(false)
  vi.useRealTimers()
})

test('a stored identity stays until it is deleted; a mini program passes its own', async () => {
  setCookie('wx1_open_id', 'me')
  // The stored `open_id` makes `updateIdentity` skip WeChat and the server, even though the URL
  // has a `code`.
  expect(await open('?wx_app_id=wx1&code=c&state=s')).toBe(false)
  expect(httpRequest).not.toHaveBeenCalled()
  expect(await open('?wx_app_id=wx1&clear=1')).toBe(true)
  expect(openId()).toBeNull()
  await open('?wx_app_id=wx1&open_id=mini', { miniprogram: true })
  expect(openId()).toBe('mini')
})
