/*
 * Imitates page loads and browser tabs within one process. Each `startClient` call imports fresh
 * modules and so has its own secrets in memory, while localStorage, the fake IndexedDB and a
 * stubbed phone key store carry over to the next call in the same test. The tests sign in and out
 * with `setCookie`, let the queued saves finish, and then start another client to see what it
 * finds.
 */
import 'fake-indexeddb/auto'
import { webcrypto } from 'node:crypto'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

/** Loads the client's modules again, as after a page load. The browser's storage stays. */
async function importClient() {
  // Otherwise the import would return the modules already loaded, with their secrets still in
  // memory, and nothing would be read from the store.
  vi.resetModules()
  // Not in parallel: `./keyStore` must have loaded its mocks before `../comDriver` imports them.
  const { loadSecrets } = await import('./keyStore')
  return { loadSecrets, driver: await import('../comDriver') }
}

async function startClient() {
  const { loadSecrets, driver } = await importClient()
  await loadSecrets()
  return driver
}

/** The phone's key store with these contents. */
const createKeyStore = (kept: Map<string, string>) => ({
  // A missing name gives null, not undefined, because `readLatestToken` takes undefined to mean
  // that the store cannot be read.
  get: async (name: string) => kept.get(name) ?? null,
  set: async (name: string, value: string) => void kept.set(name, value),
  remove: async (name: string) => void kept.delete(name),
})

beforeEach(() => {
  // This also empties the list of ended tokens. Several tests use the token `first`, which would
  // otherwise still count as ended.
  localStorage.clear()
  vi.stubGlobal('crypto', webcrypto)
})
afterEach(() => {
  vi.unstubAllGlobals()
  // `vi.resetModules` keeps registered mocks, so without these calls they would also apply to the
  // later tests.
  vi.doUnmock('./browserVault')
  vi.doUnmock('./timeout')
})

test('a secret is still there after a page load, and is never stored unencrypted', async () => {
  const first = await startClient()
  first.setCookie('token', 'abc')
  // Follows the first write without waiting. The saves are queued, so the later value must be the
  // one that stays.
  first.setCookie('token', 'secret-token')
  expect(first.getCookie('token')).toBe('secret-token')
  await first.waitUntilSecretsSaved()

  const second = await startClient()
  expect(second.getCookie('token')).toBe('secret-token')
  expect(JSON.stringify({ ...localStorage })).not.toContain('secret')
  second.setCookie('token', null)
  await second.waitUntilSecretsSaved()
  expect((await startClient()).getCookie('token')).toBeNull()
})

test('a sign-out in one tab does not delete the newer sign-in of another tab', async () => {
  const first = await startClient()
  first.setCookie('token', 'of the first')
  await first.waitUntilSecretsSaved()
  const second = await startClient()
  second.setCookie('token', 'of the second')
  await second.waitUntilSecretsSaved()
  // This tab still has its own token in memory. `deleteOwnSecret` sees that the stored text
  // differs from it and leaves the store unchanged.
  first.setCookie('token', null)
  await first.waitUntilSecretsSaved()
  expect((await startClient()).getCookie('token')).toBe('of the second')
})

const fails = async () => {
  throw new Error('Connection lost')
}
const hangs = () => new Promise<never>(() => {})

// Each row has the store's behaviour, the tokens set after `first` was loaded, and the token found
// at the next start. With `fails`, the store still contains `first`, so the list of ended tokens
// decides: [null, 'next'] leaves `first` on the list and gives null, while [null, 'first'] takes
// it off again.
test.each([
  ['a sign-out stays in effect', fails, [null], null],
  [
    'after a sign-out and a new sign-in, the first user does not come back',
    fails,
    [null, 'next'],
    null,
  ],
  [
    'after a new sign-in without a sign-out, the first user does not come back',
    fails,
    ['next'],
    null,
  ],
  ['a user who gets the same token again stays signed in', fails, [null, 'first'], 'first'],
  ['a sign-in that was stored without a response stays in effect', hangs, ['next'], 'next'],
])('if the store fails: %s', async (_, answer, tokens, found) => {
  // Secrets are stored as JSON, hence the inner quotes.
  const kept = new Map([['kvsmtoken', '"first"']])
  const keyStore = createKeyStore(kept)
  vi.stubGlobal('container', { keyStore })
  const page = await startClient()
  expect(page.getCookie('token')).toBe('first')
  const set = (name: string, value: string) => {
    // The value reaches the store, but the response never comes.
    if (answer === hangs) kept.set(name, value)
    return answer()
  }
  // Changes the object that the running client already uses as its vault. `get` keeps working, so
  // the next start can read what was left behind.
  Object.assign(keyStore, { set, remove: answer })
  for (const token of tokens) page.setCookie('token', token)
  // Lets the queued saves run. `waitUntilSecretsSaved` would take the full 3 seconds in the row
  // where the store hangs.
  await page.sleep(0)
  expect((await startClient()).getCookie('token')).toBe(found)
})

test('a sign-out that cannot be stored does not affect the newer sign-in of another tab', async () => {
  const kept = new Map([['kvsmtoken', '"first"']])
  const lost = createKeyStore(kept)
  vi.stubGlobal('container', { keyStore: lost })
  const asleep = await startClient()
  // Only the sleeping tab loses its store. The other tab gets a separate object over the same map.
  Object.assign(lost, { get: fails, set: fails, remove: fails })
  vi.stubGlobal('container', { keyStore: createKeyStore(kept) })
  const other = await startClient()
  other.setCookie('token', 'second')
  await other.waitUntilSecretsSaved()
  // Neither reading nor removing works here, so only the hash of `first` in the list of ended
  // tokens records this sign-out. It does not match `second`.
  asleep.setCookie('token', null)
  await asleep.waitUntilSecretsSaved()
  expect((await startClient()).getCookie('token')).toBe('second')
})

test.each([
  ['a new sign-in in another tab does not make the page outdated', [null, 'second'], false],
  ['a sign-out in another tab makes the page outdated', [null], true],
])('%s', async (_, tokens, outdated) => {
  vi.stubGlobal('container', { keyStore: createKeyStore(new Map([['kvsmtoken', '"first"']])) })
  await startClient()
  // Must come before the second `startClient`, which resets the modules. Here the import still
  // returns the first tab's instance.
  const { isSignInOutdated } = await import('./keyStore')
  const other = await startClient()
  for (const token of tokens) other.setCookie('token', token)
  await other.waitUntilSecretsSaved()
  expect(await isSignInOutdated()).toBe(outdated)
})

test('a store that never responds delays the client by a few seconds at most', async () => {
  vi.stubGlobal('container', { keyStore: { get: hangs, set: hangs, remove: hangs } })
  const { loadSecrets, driver } = await importClient()
  vi.useFakeTimers()
  const loading = loadSecrets()
  // Three seconds are enough because token and password are read in parallel. One after the other
  // they would take six, and `loading` would still be pending.
  await vi.advanceTimersByTimeAsync(3000)
  await loading
  driver.setCookie('token', 't')
  const saved = driver.waitUntilSecretsSaved()
  await vi.advanceTimersByTimeAsync(3000)
  await saved
  expect(driver.getCookie('token')).toBe('t')
  vi.useRealTimers()
})

test('a store that opens late still stores the next sign-in', async () => {
  const kept = new Map([['kvsmtoken', '"of the one before"']])
  const store = { set: async (name: string, value: string) => void kept.set(name, value) }
  let open = (_: object) => {}
  const opened = new Promise<object>((resolve) => (open = resolve))
  vi.doMock('./browserVault', () => ({ openBrowserVault: () => opened }))
  // Gives up at once, so `loadSecrets` ends while `vault` is still undefined. The promise passed
  // in goes on, and `openVault` can set `vault` later.
  vi.doMock('./timeout', () => ({ withTimeout: async () => undefined }))
  const driver = await startClient()
  open(store)
  // Lets `openVault` set `vault`. Before that, `setCookie` would find no store and keep the token
  // in memory only.
  await driver.sleep(0)
  driver.setCookie('token', 'new')
  await driver.waitUntilSecretsSaved()
  expect(kept.get('kvsmtoken')).toBe('"new"')
})

test('two tabs that start together for the first time share one key', async () => {
  // An empty database, so that both calls really are the first.
  vi.stubGlobal('indexedDB', new IDBFactory())
  const { openBrowserVault } = await import('./browserVault')
  const [one, two] = await Promise.all([openBrowserVault(), openBrowserVault()])
  await one!.set('a', 'from one')
  await two!.set('b', 'from two')
  const later = await openBrowserVault()
  expect([await later!.get('a'), await later!.get('b')]).toEqual(['from one', 'from two'])
})

test('a sign-out is stored even if another secret is unreadable', async () => {
  const kept = new Map([['kvsmtoken', '"t"']])
  const keyStore = createKeyStore(kept)
  const get = async (name: string) => {
    if (name === 'kvsmpassword') throw new Error('unreadable')
    return keyStore.get(name)
  }
  vi.stubGlobal('container', { keyStore: { ...keyStore, get } })
  const driver = await startClient()
  expect(driver.getCookie('token')).toBe('t')
  // Works only because the token was loaded. Without its text in memory, `deleteOwnSecret` would
  // take the stored token for another tab's and keep it.
  driver.setCookie('token', null)
  await driver.waitUntilSecretsSaved()
  expect(kept.size).toBe(0)
})

test('without encryption a secret is only kept until the page is closed', async () => {
  vi.stubGlobal('crypto', {})
  const first = await startClient()
  first.setCookie('password', 'p')
  expect(first.getCookie('password')).toBe('p')
  await first.waitUntilSecretsSaved()
  expect((await startClient()).getCookie('password')).toBeNull()
})

test('inside the container, secrets are stored in the key store of the system', async () => {
  const kept = new Map<string, string>()
  vi.stubGlobal('container', { keyStore: createKeyStore(kept) })
  const driver = await startClient()
  driver.setCookie('token', 't')
  await driver.waitUntilSecretsSaved()
  // Looking for the missing password at the start must not create an entry.
  expect([...kept.keys()]).toEqual(['kvsmtoken'])
})
