import { NEXT_KEY_TIMEOUT, typedKey } from '@/framework/typedCode'

/**
 * Passes the keys of a scanner that types like a keyboard to `read`, wherever the focus is. Keys that are passed on have no
 * other effect on the page. While `isListening` returns false, no keys are passed on, and they work as usual. Returns a
 * function that stops reading.
 */
export function readScannerKeys(isListening: () => boolean, read: (key: string) => void) {
  /** When the last key of the current barcode was pressed; undefined between two barcodes. */
  let lastKeyTime: number | undefined
  let isBarcodeAccepted = false
  const onKeyDown = (event: KeyboardEvent) => {
    const key = typedKey(event)
    if (!key) return
    const isFirstKey = lastKeyTime === undefined || event.timeStamp - lastKeyTime > NEXT_KEY_TIMEOUT
    // Whether this page reads a barcode is decided at its first key. Otherwise, a page that opens or closes while the
    // scanner is typing would get only a part of the barcode.
    if (isFirstKey) isBarcodeAccepted = isListening()
    lastKeyTime = key === 'Enter' ? undefined : event.timeStamp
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
