import { atMost } from './atMost'
import { browserVault } from './browserVault'
import { container } from './container'
import { endToken, hasEnded } from './endedTokens'
import { storeHead } from './storeHead'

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
  await atMost(open())
  await Promise.all(secretKeys.map(loadSecret))
}

async function loadSecret(key: string) {
  try {
    const text = vault && (await atMost(vault.get(storeHead() + key)))
    if (text && !hasEnded(text)) secrets.set(key, JSON.parse(text))
  } catch {
    // What cannot be read counts as absent; the store still takes the next one, and a sign-out.
  }
}

export function writeSecret(key: string, value: unknown) {
  const before = JSON.stringify(secrets.get(key))
  if (key === 'token') endToken(before, JSON.stringify(value))
  secrets.set(key, value ?? null)
  if (!vault) return
  const store = vault
  const name = storeHead() + key
  const write = async () => {
    if (value) return store.set(name, JSON.stringify(value))
    // Another tab may have signed in meanwhile; its secret stays.
    const kept = await store.get(name).catch(() => undefined)
    if (!kept || kept === before) await store.remove(name)
  }
  saving = saving.then(() => atMost(write())).catch(() => {})
}

/** Whether another page has signed out, or in where this one knows of nobody. A newer sign-in there changes nothing here. */
export async function isOutdated() {
  const own = readSecret('token')
  const kept = await vault?.get(`${storeHead()}token`).catch(() => undefined)
  if (kept === undefined) return !!own && hasEnded(JSON.stringify(own))
  return (!kept || hasEnded(kept)) === !!own
}

/** Settles when all that was written has reached the store. */
export const secretsSaved = () => saving
