import { lazyModule } from '@/core/lazyModule'

/** Loads the packages that draw QR codes and barcodes, when the first code is drawn. */
const loadPackages = lazyModule(() => import('./codePackages'))

/** Phone screens have up to three physical pixels per CSS pixel. */
const DOTS_PER_PIXEL = 3

export async function drawQrCode(canvas: HTMLCanvasElement, text: string, width = 200) {
  const { toCanvas } = await loadPackages()
  await toCanvas(canvas, text, { width: width * DOTS_PER_PIXEL, margin: 1 })
  // Removes the size that the package has set, so that the size from the style sheet applies.
  canvas.removeAttribute('style')
}

export async function drawBarcode(element: SVGElement, text: string) {
  const { drawBars } = await loadPackages()
  const isPlainAscii = /^[ -~]+$/.test(text)
  const format = isPlainAscii ? 'CODE128' : 'CODE128B'
  const content = isPlainAscii ? text : encodeForCode128(text)
  drawBars(element, content, { format, height: 60, margin: 0, displayValue: false })
  stretchToStyledSize(element)
}

/** Removes the size that the package has set, so that the bars fill the size from the style sheet. */
function stretchToStyledSize(element: SVGElement) {
  element.removeAttribute('width')
  element.removeAttribute('height')
  element.setAttribute('preserveAspectRatio', 'none')
}

/** Two signs of Code 128 that change the next character: FNC4 adds 128 to its code, SHIFT makes it a control code. */
const FNC4 = '\u00CD'
const SHIFT = '\u00CB'
/** After SHIFT, character 96 means control character 0, character 97 means 1, and so on. */
const SHIFTED_CODE_OFFSET = 96

/** Encodes any text for Code 128: each UTF-8 byte becomes one character, with FNC4 or SHIFT before it where needed. */
function encodeForCode128(text: string) {
  return Array.from(new TextEncoder().encode(text), encodeByte).join('')
}

function encodeByte(byte: number) {
  const prefix = byte < 128 ? '' : FNC4
  const asciiCode = byte % 128
  const isControlCharacter = asciiCode < 32
  if (isControlCharacter)
    return prefix + SHIFT + String.fromCharCode(asciiCode + SHIFTED_CODE_OFFSET)
  return prefix + String.fromCharCode(asciiCode)
}
