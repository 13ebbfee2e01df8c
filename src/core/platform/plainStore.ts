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

/** Whether an entry can expire. `until` is at the end of the text, so long entries need not be parsed to find out. */
function hasExpiry(key: string) {
  const text = localStorage.getItem(key) ?? ''
  return text.includes('"until":', text.length - 30)
}

function removeExpired() {
  const ownKeys = Object.keys(localStorage).filter((key) => key.startsWith(COOK_HEAD))
  for (const key of ownKeys)
    if (hasExpiry(key) && isExpired(readEntry(key))) localStorage.removeItem(key)
}

/** Stores a value unencrypted on the device. null deletes it. */
export function writePlainValue(key: string, value: unknown, options: { seconds?: number } = {}) {
  const storageKey = storageKeyPrefix() + key
  const text = JSON.stringify({
    value,
    until: options.seconds && Date.now() + options.seconds * 1000,
  })
  try {
    removeExpired()
    if (value === null || value === undefined) localStorage.removeItem(storageKey)
    else localStorage.setItem(storageKey, text)
    unsavedTexts.delete(storageKey)
  } catch {
    unsavedTexts.set(storageKey, text)
  }
}

export function readPlainValue(key: string): unknown {
  const entry = readEntry(storageKeyPrefix() + key)
  return isExpired(entry) ? null : (entry?.value ?? null)
}

/** Calls `onChange` with the key of each value that another tab stores or deletes. */
export const onStored = (onChange: (key: string) => void) =>
  addEventListener('storage', ({ key }) => {
    const prefix = storageKeyPrefix()
    if (!key?.startsWith(prefix)) return
    // The other tab's value is newer than the one that this tab could not store.
    unsavedTexts.delete(key)
    onChange(key.slice(prefix.length))
  })
