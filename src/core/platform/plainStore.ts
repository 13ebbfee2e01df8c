import { COOK_HEAD } from '../constants'
import { storeHead } from './storeHead'

interface Entry {
  value: unknown
  /** Milliseconds of Unix time from which the entry counts as absent. */
  until?: number
}

/** What the device does not take, as it is full or keeps nothing: it is known until the client ends. */
const untaken = new Map<string, string>()

const read = (key: string): Entry | null => {
  try {
    return JSON.parse(untaken.get(key) ?? localStorage.getItem(key) ?? 'null') as Entry | null
  } catch {
    return null
  }
}

const expired = (entry: Entry | null) => !!entry?.until && entry.until <= Date.now()

/** An entry says at its end until when it counts: a long one need not be read for that. */
function isLimited(key: string) {
  const text = localStorage.getItem(key) ?? ''
  return text.includes('"until":', text.length - 30)
}

function removeExpired() {
  const own = Object.keys(localStorage).filter((key) => key.startsWith(COOK_HEAD))
  for (const key of own) if (isLimited(key) && expired(read(key))) localStorage.removeItem(key)
}

/** Keeps a value where anybody can read it who has the device; null clears it. */
export function setPlain(key: string, value: unknown, options: { seconds?: number } = {}) {
  const place = storeHead() + key
  const text = JSON.stringify({
    value,
    until: options.seconds && Date.now() + options.seconds * 1000,
  })
  try {
    removeExpired()
    if (value === null || value === undefined) localStorage.removeItem(place)
    else localStorage.setItem(place, text)
    untaken.delete(place)
  } catch {
    untaken.set(place, text)
  }
}

export function getPlain(key: string): unknown {
  const entry = read(storeHead() + key)
  return expired(entry) ? null : (entry?.value ?? null)
}

/** Hears of each value that another tab has kept or cleared. */
export const onStored = (changed: (key: string) => void) =>
  addEventListener('storage', ({ key }) => {
    const head = storeHead()
    if (!key?.startsWith(head)) return
    // It is newer than what the device has not taken from this one.
    untaken.delete(key)
    changed(key.slice(head.length))
  })
