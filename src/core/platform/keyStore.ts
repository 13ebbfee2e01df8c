import { withTimeout } from './timeout'
import { openBrowserVault } from './browserVault'
import { container } from './container'
import { markTokenEnded, isTokenEnded } from './endedTokens'
import { storageKeyPrefix } from './storageKeyPrefix'

/** The protected store of the phone or browser for passwords and sign-in tokens. */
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
 * Opens the protected store of the phone or browser. Sets `vault` instead of returning the store, because the store can
 * still open after `loadSecrets` has stopped waiting.
 */
async function openVault() {
  const phoneKeyStore = container.bridge?.keyStore
  vault = phoneKeyStore ?? (await openBrowserVault().catch(() => undefined))
}

async function loadSecret(key: string) {
  if (!vault) return
  try {
    const text = await withTimeout(vault.get(storageKeyPrefix() + key))
    const isValid = !!text && !isTokenEnded(text)
    if (isValid) secrets.set(key, JSON.parse(text))
  } catch {
    // A secret that cannot be read counts as missing. The next sign-in writes a new one to the store.
  }
}

export function writeSecret(key: string, value: unknown) {
  const oldText = JSON.stringify(secrets.get(key))
  const newText = JSON.stringify(value)
  if (key === 'token') markTokenEnded(oldText, newText)
  secrets.set(key, value ?? null)

  const name = storageKeyPrefix() + key
  if (value) queueSave((store) => store.set(name, newText))
  else queueSave((store) => deleteOwnSecret(store, name, oldText))
}

/**
 * Changes the protected store, if there is one. The changes run one after the other, so that the latest value stays.
 */
function queueSave(save: (store: Vault) => Promise<void>) {
  const store = vault
  if (!store) return
  lastSave = lastSave.then(() => withTimeout(save(store))).catch(() => {})
}

/** Deletes this tab's secret from the store. A secret that another tab has stored meanwhile stays. */
async function deleteOwnSecret(store: Vault, name: string, ownText?: string) {
  const storedText = await store.get(name).catch(() => undefined)
  const isFromOtherTab = !!storedText && storedText !== ownText
  if (isFromOtherTab) return
  await store.remove(name)
}

/**
 * Whether this tab must reload because the user has signed in or out on another tab. Returns false if somebody is
 * signed in on both tabs, even if the users differ.
 */
export async function isSignInOutdated() {
  const ownToken = readSecret('token')
  const ownText = ownToken ? JSON.stringify(ownToken) : null
  const latestText = await readLatestToken(ownText)
  const isSignedInHere = !!ownToken
  const isSignedInOnDevice = !!latestText && !isTokenEnded(latestText)
  return isSignedInOnDevice !== isSignedInHere
}

/**
 * Returns the token in the protected store, or this tab's own token if the store cannot be read. In that case, the list
 * of ended tokens still shows whether the user has signed out.
 */
async function readLatestToken(ownText: string | null) {
  const storedText = await vault?.get(`${storageKeyPrefix()}token`).catch(() => undefined)
  const isStoreReadable = storedText !== undefined
  return isStoreReadable ? storedText : ownText
}

/** Resolves when the protected store contains all changes. Call this before the page is closed or reloaded. */
export const waitUntilSecretsSaved = () => lastSave
