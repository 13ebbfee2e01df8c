import { NEXT_KEY_TIMEOUT, typedKey } from '@/framework/typedCode'

/**
 * Reads a scanner that types like a keyboard, wherever the focus is. While somebody listens no key does
 * anything else. Answers how to stop.
 */
export function readScannerKeys(isListening: () => boolean, read: (key: string) => void) {
  let last = -NEXT_KEY_TIMEOUT
  let isOurs = false
  const take = (event: KeyboardEvent) => {
    const key = typedKey(event)
    if (!key) return
    // Another page may come or go within a code, which stays in one piece.
    if (event.timeStamp - last > NEXT_KEY_TIMEOUT) isOurs = isListening()
    last = key === 'Enter' ? -NEXT_KEY_TIMEOUT : event.timeStamp
    if (!isOurs) return
    event.preventDefault()
    event.stopPropagation()
    read(key)
  }
  window.addEventListener('keydown', take, true)
  return () => window.removeEventListener('keydown', take, true)
}
