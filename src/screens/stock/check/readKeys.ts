/**
 * Reads a scanner that types like a keyboard, wherever the focus is. While somebody listens no key does
 * anything else. Answers how to stop.
 */
export function readKeys(isListening: () => boolean, read: (key: string) => void) {
  const take = (event: KeyboardEvent) => {
    if (!isListening()) return
    event.preventDefault()
    event.stopPropagation()
    read(event.key)
  }
  window.addEventListener('keydown', take, true)
  return () => window.removeEventListener('keydown', take, true)
}
