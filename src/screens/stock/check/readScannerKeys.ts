import { NEXT_KEY_TIMEOUT, typedKey } from '@/framework/typedCode'

/**
 * Reads a scanner that types like a keyboard, wherever the focus is. While `isListening` returns true, its keys have
 * no other effect. Returns a function that stops reading.
 */
export function readScannerKeys(isListening: () => boolean, read: (key: string) => void) {
  let lastKeyTime = -NEXT_KEY_TIMEOUT
  let isReading = false
  const onKeyDown = (event: KeyboardEvent) => {
    const key = typedKey(event)
    if (!key) return
    // Checked only at the first key of a code, which stays complete if a page opens or closes in the middle.
    if (event.timeStamp - lastKeyTime > NEXT_KEY_TIMEOUT) isReading = isListening()
    lastKeyTime = key === 'Enter' ? -NEXT_KEY_TIMEOUT : event.timeStamp
    if (!isReading) return
    event.preventDefault()
    event.stopPropagation()
    read(key)
  }
  window.addEventListener('keydown', onKeyDown, true)
  return () => window.removeEventListener('keydown', onKeyDown, true)
}
