import { NEXT_KEY_TIMEOUT, normalizedKey } from '@/framework/typedCode'

/**
 * Passes typed keys to `read`, wherever the focus is, because some scanners type like a keyboard. These keys have no
 * other effect on the page. While `isListening` returns false, all keys work as usual. Returns a function that stops
 * listening.
 */
export function listenToScanner(isListening: () => boolean, read: (key: string) => void) {
  /** When the latest key of the current barcode was pressed; undefined between two barcodes. */
  let lastKeyTime: number | undefined
  let isBarcodeAccepted = false
  const onKeyDown = (event: KeyboardEvent) => {
    const key = normalizedKey(event)
    if (!key) return
    const startsNewBarcode =
      lastKeyTime === undefined || event.timeStamp - lastKeyTime > NEXT_KEY_TIMEOUT
    // Checked at the first key only: a page that opens or closes during a scan must not get half a barcode.
    if (startsNewBarcode) isBarcodeAccepted = isListening()
    const endsBarcode = key === 'Enter'
    lastKeyTime = endsBarcode ? undefined : event.timeStamp
    if (!isBarcodeAccepted) return
    event.preventDefault()
    event.stopPropagation()
    read(key)
  }
  // In the capture phase, this handler runs before those of the focused field.
  const isCapture = true
  window.addEventListener('keydown', onKeyDown, isCapture)
  return () => window.removeEventListener('keydown', onKeyDown, isCapture)
}
