import { COOK_HEAD } from '../constants'
import { storageKeyPrefix } from './storageKeyPrefix'

interface Entry {
  value: unknown
  /** Milliseconds of Unix time from which the entry counts as absent. */
  until?: number
}

/** What the device does not take, as it is full or keeps nothing: it is known until the client ends. */
const unsavedTexts = new Map<string, string>()

const readEntry = (key: string): Entry | null => {
  try {
    return JSON.parse(unsavedTexts.get(key) ?? localStorage.getItem(key) ?? 'null') as Entry | null
  } catch {
    return null
  }
}

const isExpired = (entry: Entry | null) => !!entry?.until && entry.until <= Date.now()

/** An entry says at its end until when it counts: a long one need not be read for that. */
function hasExpiry(key: string) {
  const text = localStorage.getItem(key) ?? ''
  return text.includes('"until":', text.length - 30)
}

function removeExpired() {
  const ownKeys = Object.keys(localStorage).filter((key) => key.startsWith(COOK_HEAD))
  for (const key of ownKeys)
    if (hasExpiry(key) && isExpired(readEntry(key))) localStorage.removeItem(key)
}

/** Keeps a value where anybody can read it who has the device; null clears it. */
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

/** Hears of each value that another tab has kept or cleared. */
export const onStored = (onChange: (key: string) => void) =>
  addEventListener('storage', ({ key }) => {
    const prefix = storageKeyPrefix()
    if (!key?.startsWith(prefix)) return
    // It is newer than what the device has not taken from this one.
    unsavedTexts.delete(key)
    onChange(key.slice(prefix.length))
  })
