import { withTimeout } from './timeout'
import { openBrowserVault } from './browserVault'
import { container } from './container'
import { markTokenEnded, isTokenEnded } from './endedTokens'
import { storageKeyPrefix } from './storageKeyPrefix'

/** Stores texts so that neither other websites nor people with access to the device's files can read them. */
export interface Vault {
  get(name: string): Promise<string | null>
  set(name: string, value: string): Promise<void>
  remove(name: string): Promise<void>
}

const secretKeys = ['token', 'password']
const secrets = new Map<string, unknown>()
let vault: Vault | undefined
let lastSave: Promise<unknown> = Promise.resolve()

export const isSecret = (key: string) => secretKeys.includes(key)
export const readSecret = (key: string) => secrets.get(key) ?? null

/**
 * Opens the protected store and loads the secrets into memory, where `readSecret` finds them. If the device has no
 * protected store, secrets are lost when the page is closed.
 */
export async function loadSecrets() {
  await withTimeout(openVault())
  await Promise.all(secretKeys.map(loadSecret))
}

/**
 * Sets `vault`, even if the store opens only after start-up has stopped waiting for it. A sign-out needs `vault` to
 * delete the token, which would otherwise sign the user in again at the next start.
 */
async function openVault() {
  const phoneKeyStore = container.bridge?.keyStore
  vault = phoneKeyStore ?? (await openBrowserVault().catch(() => undefined))
}

async function loadSecret(key: string) {
  if (!vault) return
  try {
    const text = await withTimeout(vault.get(storageKeyPrefix() + key))
    if (text && !isTokenEnded(text)) secrets.set(key, JSON.parse(text))
  } catch {
    // A secret that cannot be read counts as missing. The next sign-in writes a new one to the store.
  }
}

export function writeSecret(key: string, value: unknown) {
  const previousText = JSON.stringify(secrets.get(key))
  const newText = JSON.stringify(value)
  if (key === 'token') markTokenEnded(previousText, newText)
  secrets.set(key, value ?? null)
  const store = vault
  if (!store) return

  const name = storageKeyPrefix() + key
  queueSave(() => (value ? store.set(name, newText) : deleteOwnSecret(store, name, previousText)))
}

/** Changes the store after all earlier changes have ended, so that the latest value is the one that stays. */
function queueSave(save: () => Promise<void>) {
  lastSave = lastSave.then(() => withTimeout(save())).catch(() => {})
}

/**
 * Deletes the secret of this tab from the store. If somebody has signed in on another tab meanwhile, the store contains
 * the secret of that sign-in, which is kept.
 */
async function deleteOwnSecret(store: Vault, name: string, ownText?: string) {
  const storedText = await store.get(name).catch(() => undefined)
  const isFromOtherTab = !!storedText && storedText !== ownText
  if (!isFromOtherTab) await store.remove(name)
}

/**
 * Whether this tab must reload because the user has signed in or out on another tab. If somebody is signed in on both
 * tabs, this tab does not reload and keeps its user, even if the other tab has another user.
 */
export async function isSignInOutdated() {
  const ownToken = readSecret('token')
  const storedText = await vault?.get(`${storageKeyPrefix()}token`).catch(() => undefined)
  const isSignedInHere = !!ownToken
  const isStoreReadable = storedText !== undefined
  // Without the store, the list of ended tokens still tells whether the user has signed out on another tab.
  if (!isStoreReadable) return isSignedInHere && isTokenEnded(JSON.stringify(ownToken))
  const isSignedInOnDevice = !!storedText && !isTokenEnded(storedText)
  return isSignedInHere !== isSignedInOnDevice
}

/** Resolves when the protected store contains all changes. Call this before the page is closed or reloaded. */
export const waitUntilSecretsSaved = () => lastSave
