import { lazyModule } from '@/core/lazyModule'

/** Loads both drawing packages when the first code is drawn. */
const loadPackages = lazyModule(() => import('./codePackages'))

/** Phone screens have up to three physical pixels per CSS pixel. */
const DOTS_PER_PIXEL = 3

export async function drawQrCode(canvas: HTMLCanvasElement, text: string, width = 200) {
  const { toCanvas } = await loadPackages()
  await toCanvas(canvas, text, { width: width * DOTS_PER_PIXEL, margin: 1 })
  // The style sheet sets the size, not the package.
  canvas.removeAttribute('style')
}

export async function drawBarcode(element: SVGElement, text: string) {
  const { drawBars } = await loadPackages()
  const [format, content] = /^[ -~]+$/.test(text)
    ? ['CODE128', text]
    : ['CODE128B', encodeForCode128(text)]
  drawBars(element, content, { format, height: 60, margin: 0, displayValue: false })
  // The style sheet sets the size, and the bars stretch to fill it.
  element.removeAttribute('width')
  element.removeAttribute('height')
  element.setAttribute('preserveAspectRatio', 'none')
}

/** Codes that change the next character: FNC4 adds 128 to it, SHIFT makes it a control character. */
const FNC4 = '\u00CD'
const SHIFT = '\u00CB'

/** Encodes any text for Code 128, which has 256 characters: one for each byte of the text in UTF-8. */
function encodeForCode128(text: string) {
  const characters = Array.from(new TextEncoder().encode(text), (byte) => {
    const character = byte % 128
    return [
      byte < 128 ? '' : FNC4,
      character < 32 ? SHIFT : '',
      String.fromCharCode(character < 32 ? character + 96 : character),
    ]
  })
  return characters.flat().join('')
}
