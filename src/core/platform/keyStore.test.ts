import 'fake-indexeddb/auto'
import { webcrypto } from 'node:crypto'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

/** The code of the client anew, as after a page load; what the browser keeps stays. */
async function arrive() {
  vi.resetModules()
  // One after the other: what a test mocks is in place only once the first has come.
  const { loadSecrets } = await import('./keyStore')
  return { loadSecrets, driver: await import('../comDriver') }
}

async function load() {
  const { loadSecrets, driver } = await arrive()
  await loadSecrets()
  return driver
}

beforeEach(() => vi.stubGlobal('crypto', webcrypto))
afterEach(() => {
  vi.unstubAllGlobals()
  vi.doUnmock('./browserVault')
  vi.doUnmock('./atMost')
})

test('a secret outlives the page, encrypted, and never in the plain store', async () => {
  const first = await load()
  first.setCookie('token', 'abc')
  first.setCookie('token', 'secret-token')
  expect(first.getCookie('token')).toBe('secret-token')
  await first.secretsSaved()

  const second = await load()
  expect(second.getCookie('token')).toBe('secret-token')
  expect(JSON.stringify({ ...localStorage })).not.toContain('secret')
  second.setCookie('token', null)
  await second.secretsSaved()
  expect((await load()).getCookie('token')).toBeNull()
})

test('a sign-out in one tab leaves the newer sign-in of another', async () => {
  const first = await load()
  first.setCookie('token', 'of the first')
  await first.secretsSaved()
  const second = await load()
  second.setCookie('token', 'of the second')
  await second.secretsSaved()
  first.setCookie('token', null)
  await first.secretsSaved()
  expect((await load()).getCookie('token')).toBe('of the second')
})

test('a store that never answers holds nothing up for long', async () => {
  const never = () => new Promise<never>(() => {})
  vi.stubGlobal('container', { keyStore: { get: never, set: never, remove: never } })
  const { loadSecrets, driver } = await arrive()
  vi.useFakeTimers()
  const loading = loadSecrets()
  await vi.advanceTimersByTimeAsync(3000)
  await loading
  driver.setCookie('token', 't')
  const saved = driver.secretsSaved()
  await vi.advanceTimersByTimeAsync(3000)
  await saved
  expect(driver.getCookie('token')).toBe('t')
  vi.useRealTimers()
})

test('a store that opens late takes the next sign-in in place of the one before', async () => {
  const kept = new Map([['kvsmtoken', '"of the one before"']])
  const store = { set: async (name: string, value: string) => void kept.set(name, value) }
  let open = (_: object) => {}
  const opened = new Promise<object>((resolve) => (open = resolve))
  vi.doMock('./browserVault', () => ({ browserVault: () => opened }))
  vi.doMock('./atMost', () => ({ atMost: async () => undefined }))
  const driver = await load()
  open(store)
  await driver.sleep(0)
  driver.setCookie('token', 'new')
  await driver.secretsSaved()
  expect(kept.get('kvsmtoken')).toBe('"new"')
})

test('two tabs that start together for the first time share one key', async () => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  const { browserVault } = await import('./browserVault')
  const [one, two] = await Promise.all([browserVault(), browserVault()])
  await one!.set('a', 'from one')
  await two!.set('b', 'from two')
  const later = await browserVault()
  expect([await later!.get('a'), await later!.get('b')]).toEqual(['from one', 'from two'])
})

test('an unreadable secret does not keep a sign-out from the store', async () => {
  const kept = new Map([['kvsmtoken', '"t"']])
  const keyStore = {
    async get(name: string) {
      if (name === 'kvsmpassword') throw new Error('unreadable')
      return kept.get(name) ?? null
    },
    set: async (name: string, value: string) => void kept.set(name, value),
    remove: async (name: string) => void kept.delete(name),
  }
  vi.stubGlobal('container', { keyStore })
  const driver = await load()
  expect(driver.getCookie('token')).toBe('t')
  driver.setCookie('token', null)
  await driver.secretsSaved()
  expect(kept.size).toBe(0)
})

test('without a secure context a secret lives as long as the page', async () => {
  vi.stubGlobal('crypto', {})
  const first = await load()
  first.setCookie('password', 'p')
  expect(first.getCookie('password')).toBe('p')
  await first.secretsSaved()
  expect((await load()).getCookie('password')).toBeNull()
})

test('in the container the key store of the system is used', async () => {
  const kept = new Map<string, string>()
  const keyStore = {
    get: async (name: string) => kept.get(name) ?? null,
    set: async (name: string, value: string) => void kept.set(name, value),
    remove: async (name: string) => void kept.delete(name),
  }
  vi.stubGlobal('container', { keyStore })
  const driver = await load()
  driver.setCookie('token', 't')
  await driver.secretsSaved()
  expect([...kept.keys()]).toEqual(['kvsmtoken'])
})
