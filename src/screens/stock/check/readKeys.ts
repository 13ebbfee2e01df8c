import { PAUSE, keyOf } from '@/framework/typedCode'

/**
 * Reads a scanner that types like a keyboard, wherever the focus is. While somebody listens no key does
 * anything else. Answers how to stop.
 */
export function readKeys(isListening: () => boolean, read: (key: string) => void) {
  let last = -PAUSE
  let isOurs = false
  const take = (event: KeyboardEvent) => {
    const key = keyOf(event)
    if (!key) return
    // Another page may come or go within a code, which stays in one piece.
    if (event.timeStamp - last > PAUSE) isOurs = isListening()
    last = key === 'Enter' ? -PAUSE : event.timeStamp
    if (!isOurs) return
    event.preventDefault()
    event.stopPropagation()
    read(key)
  }
  window.addEventListener('keydown', take, true)
  return () => window.removeEventListener('keydown', take, true)
}
