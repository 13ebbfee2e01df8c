/*
 * Checks which URL the client opens to learn the user's WeChat identity, and that it reloads for
 * this at most once. The tests replace `location`, fill in `lxapp` and pretend to run in WeChat's
 * browser, while navigation is faked.
 */
import { expect, test, vi } from 'vitest'
import { setCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { navigateTo } from '@/core/platform/navigateTo'
import { urlToIdentifyUser, reloadWithWeChatAccount } from './session'

vi.mock('@/core/platform/navigateTo')
// Only `isWXWeb` is replaced. The URL and cookie helpers stay real, because the expected addresses
// depend on them.
vi.mock('@/core/comDriver', async (original) => ({
  ...(await original<object>()),
  isWXWeb: () => true,
}))

// With an empty `WX_OAUTH_URL`, `urlToIdentifyUser` would return undefined at once.
vi.mock('@/core/settings', async (original) => ({
  ...(await original<object>()),
  WX_OAUTH_URL: 'https://weixin.example',
}))

test.each([
  ['the address names no account', '?app_id=101', '?app_id=101&wx_app_id=wx1'],
  [
    'the address has a used code',
    '?app_id=101&wx_app_id=wx1&code=c&state=s#top',
    '?app_id=101&wx_app_id=wx1',
  ],
  [
    'the address already names the account',
    '?app_id=101&wx_app_id=wx1',
    '?app_id=101&wx_app_id=wx1',
  ],
])('the address that identifies the user: %s', (_, address, expected) => {
  lxapp.system = { wx_app_id: 'wx1' }
  // In a browser, `location.search` excludes the hash, so the stub cuts off `#top` too.
  const [search] = address.split('#')
  vi.stubGlobal('location', { search, href: address })
  expect(urlToIdentifyUser()).toBe(expected)
  vi.unstubAllGlobals()
})

test.each([
  ["this phone's identity", 'me', undefined],
  ["another person's identity", 'you', 'https://client.example/?wx_app_id=wx1'],
])('the address that identifies the user, for an operator with %s', (_, wx_open_id, expected) => {
  lxapp.system = { wx_app_id: 'wx1' }
  lxapp.operator = { wx_open_id }
  // The name is the account's id followed by `_open_id`, as `storedOpenId` reads it. A match with
  // the operator's id means there is nothing to ask.
  setCookie('wx1_open_id', 'me')
  vi.stubGlobal('location', { search: '', href: 'https://client.example/' })
  expect(urlToIdentifyUser()).toBe(expected)
  vi.unstubAllGlobals()
})

// The stubbed address never changes, so only the module's `hasReloaded` flag can stop the second
// call. The flag stays set afterwards: a later test in this file would see no reload.
test('the client reloads for the WeChat account of the company only once', async () => {
  lxapp.system = { wx_app_id: 'wx1' }
  vi.stubGlobal('location', { search: '', href: 'https://client.example/' })
  await reloadWithWeChatAccount()
  await reloadWithWeChatAccount()
  expect(navigateTo).toHaveBeenCalledExactlyOnceWith('https://client.example/?wx_app_id=wx1')
  vi.unstubAllGlobals()
})
