import { withTimeout } from './timeout'
import { browserVault } from './browserVault'
import { container } from './container'
import { markTokenEnded, isTokenEnded } from './endedTokens'
import { storageKeyPrefix } from './storageKeyPrefix'

/** Keeps texts where neither other pages nor a look at the device's files can read them. */
export interface Vault {
  get(name: string): Promise<string | null>
  set(name: string, value: string): Promise<void>
  remove(name: string): Promise<void>
}

const secretKeys = ['token', 'password']
const secrets = new Map<string, unknown>()
let vault: Vault | undefined
let saving: Promise<unknown> = Promise.resolve()

export const isSecret = (key: string) => secretKeys.includes(key)
export const readSecret = (key: string) => secrets.get(key) ?? null

/**
 * Takes the secrets into memory, where the client reads them. Without a protected store they stay there
 * and are gone with the page.
 */
export async function loadSecrets() {
  const open = async () => {
    vault = container.bridge?.keyStore ?? (await browserVault().catch(() => undefined))
  }
  // One that opens late still takes the next sign-in: else the one before would come back.
  await withTimeout(open())
  await Promise.all(secretKeys.map(loadSecret))
}

async function loadSecret(key: string) {
  try {
    const text = vault && (await withTimeout(vault.get(storageKeyPrefix() + key)))
    if (text && !isTokenEnded(text)) secrets.set(key, JSON.parse(text))
  } catch {
    // What cannot be read counts as absent; the store still takes the next one, and a sign-out.
  }
}

export function writeSecret(key: string, value: unknown) {
  const previousText = JSON.stringify(secrets.get(key))
  if (key === 'token') markTokenEnded(previousText, JSON.stringify(value))
  secrets.set(key, value ?? null)
  if (!vault) return
  const store = vault
  const name = storageKeyPrefix() + key
  const write = async () => {
    if (value) return store.set(name, JSON.stringify(value))
    // Another tab may have signed in meanwhile; its secret stays.
    const storedText = await store.get(name).catch(() => undefined)
    if (!storedText || storedText === previousText) await store.remove(name)
  }
  saving = saving.then(() => withTimeout(write())).catch(() => {})
}

/** Whether another page has signed out, or in where this one knows of nobody. A newer sign-in there changes nothing here. */
export async function isSignInOutdated() {
  const ownToken = readSecret('token')
  const storedText = await vault?.get(`${storageKeyPrefix()}token`).catch(() => undefined)
  if (storedText === undefined) return !!ownToken && isTokenEnded(JSON.stringify(ownToken))
  return (!storedText || isTokenEnded(storedText)) === !!ownToken
}

/** Settles when all that was written has reached the store. */
export const secretsSaved = () => saving
