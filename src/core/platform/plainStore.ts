import { COOK_HEAD } from '../constants'
import { storageKeyPrefix } from './storageKeyPrefix'

interface Entry {
  value: unknown
  /** When the entry expires, as Unix time in milliseconds. */
  until?: number
}

/**
 * Entries that could not be stored because the device's storage is full or disabled. They are lost when the page is
 * closed.
 */
const unsavedTexts = new Map<string, string>()

const readEntry = (key: string): Entry | null => {
  try {
    const text = unsavedTexts.get(key) ?? localStorage.getItem(key)
    return text ? (JSON.parse(text) as Entry) : null
  } catch {
    return null
  }
}

const isExpired = (entry: Entry | null) => !!entry?.until && entry.until <= Date.now()

/**
 * Whether an entry can expire. Its text then ends with e.g. `"until":1767225600000}`. The text is not parsed, because
 * that takes time if the entry is long.
 */
function hasExpiry(key: string) {
  const text = localStorage.getItem(key) ?? ''
  const last30Characters = text.slice(-30)
  return last30Characters.includes('"until":')
}

function removeExpired() {
  const ownKeys = Object.keys(localStorage).filter((key) => key.startsWith(COOK_HEAD))
  for (const key of ownKeys)
    if (hasExpiry(key) && isExpired(readEntry(key))) localStorage.removeItem(key)
}

/** Stores a value unencrypted on the device. The value null deletes the entry. */
export function writeUnencryptedValue(
  key: string,
  value: unknown,
  options: { seconds?: number } = {},
) {
  const storageKey = storageKeyPrefix() + key
  const until = options.seconds ? Date.now() + options.seconds * 1000 : undefined
  const text = JSON.stringify({ value, until })
  try {
    removeExpired()
    if (value === null || value === undefined) localStorage.removeItem(storageKey)
    else localStorage.setItem(storageKey, text)
    unsavedTexts.delete(storageKey)
  } catch {
    unsavedTexts.set(storageKey, text)
  }
}

export function readUnencryptedValue(key: string): unknown {
  const entry = readEntry(storageKeyPrefix() + key)
  return isExpired(entry) ? null : (entry?.value ?? null)
}

/** Listens to the other tabs: calls `onChange` with the key of each value that one of them stores or deletes. */
export const onStored = (onChange: (key: string) => void) =>
  addEventListener('storage', ({ key }) => {
    const prefix = storageKeyPrefix()
    if (!key?.startsWith(prefix)) return
    // The other tab's value is newer than a value that this tab could not store.
    unsavedTexts.delete(key)
    onChange(key.slice(prefix.length))
  })
