import { NEXT_KEY_TIMEOUT, normalizedKey } from '@/framework/typedCode'

/**
 * Passes typed keys to `read`, wherever the focus is, because some scanners type like a keyboard. These keys have no
 * other effect on the page. While `isListening` returns false, all keys work as usual. Returns a function that stops
 * listening.
 */
export function listenToScanner(isListening: () => boolean, read: (key: string) => void) {
  /** The barcode that is being typed; undefined between two barcodes. */
  let barcode: { isAccepted: boolean; lastKeyTime: number } | undefined
  const onKeyDown = (event: KeyboardEvent) => {
    const key = normalizedKey(event)
    if (!key) return
    const { timeStamp } = event
    const isFirstKey = !barcode || timeStamp - barcode.lastKeyTime > NEXT_KEY_TIMEOUT
    // Checked at the first key only: a page that opens or closes during a scan must not get half a barcode.
    const isAccepted = isFirstKey ? isListening() : barcode!.isAccepted
    barcode = key === 'Enter' ? undefined : { isAccepted, lastKeyTime: timeStamp }
    if (!isAccepted) return
    event.preventDefault()
    event.stopPropagation()
    read(key)
  }
  // In the capture phase, this handler runs before those of the focused field.
  window.addEventListener('keydown', onKeyDown, true)
  return () => window.removeEventListener('keydown', onKeyDown, true)
}
