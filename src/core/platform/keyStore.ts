import { withTimeout } from './timeout'
import { browserVault } from './browserVault'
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
let saving: Promise<unknown> = Promise.resolve()

export const isSecret = (key: string) => secretKeys.includes(key)
export const readSecret = (key: string) => secrets.get(key) ?? null

/**
 * Loads the secrets into memory, from where the client reads them. Without a protected store they are lost when the
 * page is closed.
 */
export async function loadSecrets() {
  const openVault = async () => {
    vault = container.bridge?.keyStore ?? (await browserVault().catch(() => undefined))
  }
  // A store that opens after the timeout is still used for writing. Otherwise it would keep the previous sign-in,
  // which would be back at the next start.
  await withTimeout(openVault())
  await Promise.all(secretKeys.map(loadSecret))
}

async function loadSecret(key: string) {
  try {
    const text = vault && (await withTimeout(vault.get(storageKeyPrefix() + key)))
    if (text && !isTokenEnded(text)) secrets.set(key, JSON.parse(text))
  } catch {
    // An unreadable secret counts as missing. The store is still used to write the next one, or a sign-out.
  }
}

export function writeSecret(key: string, value: unknown) {
  const previousText = JSON.stringify(secrets.get(key))
  if (key === 'token') markTokenEnded(previousText, JSON.stringify(value))
  secrets.set(key, value ?? null)
  if (!vault) return
  const currentVault = vault
  const name = storageKeyPrefix() + key
  const write = () =>
    value
      ? currentVault.set(name, JSON.stringify(value))
      : deleteOwnSecret(currentVault, name, previousText)
  saving = saving.then(() => withTimeout(write())).catch(() => {})
}

/** Deletes a secret unless another tab has replaced it meanwhile, because somebody has signed in there. */
async function deleteOwnSecret(store: Vault, name: string, ownText?: string) {
  const storedText = await store.get(name).catch(() => undefined)
  if (!storedText || storedText === ownText) await store.remove(name)
}

/**
 * Whether another tab has signed out, or has signed in while nobody is signed in here. If another tab has signed in
 * as someone else, this one keeps its own sign-in.
 */
export async function isSignInOutdated() {
  const ownToken = readSecret('token')
  const storedText = await vault?.get(`${storageKeyPrefix()}token`).catch(() => undefined)
  // If the store does not respond, the list of ended tokens decides.
  if (storedText === undefined) return !!ownToken && isTokenEnded(JSON.stringify(ownToken))
  const isSignedInElsewhere = !!storedText && !isTokenEnded(storedText)
  return isSignedInElsewhere !== !!ownToken
}

/** Resolves when all changes have been written to the store. */
export const waitUntilSecretsSaved = () => saving
