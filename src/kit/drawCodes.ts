import { lazyModule } from '@/core/lazyModule'

/** Both drawing packages load with the first code that is drawn. Style sheets say how large a code is shown. */
const loadPackages = lazyModule(() => import('./codePackages'))

/** Dots of the drawing for each pixel that it is shown at: phones have up to three. */
const DOTS_PER_PIXEL = 3

export async function drawQrCode(canvas: HTMLCanvasElement, text: string, width = 200) {
  const { toCanvas } = await loadPackages()
  await toCanvas(canvas, text, { width: width * DOTS_PER_PIXEL, margin: 1 })
  canvas.removeAttribute('style')
}

export async function drawBarcode(element: SVGElement, text: string) {
  const { drawBars } = await loadPackages()
  const [format, content] = /^[ -~]+$/.test(text)
    ? ['CODE128', text]
    : ['CODE128B', encodeForCode128(text)]
  drawBars(element, content, { format, height: 60, margin: 0, displayValue: false })
  // Bars may be drawn as wide and as high as there is room.
  element.removeAttribute('width')
  element.removeAttribute('height')
  element.setAttribute('preserveAspectRatio', 'none')
}

/** What the drawing package takes for the two signs that change the meaning of the next one. */
const UPPER_HALF = '\u00CD'
const CONTROL_SIGN = '\u00CB'

/** Linear codes know 256 signs: any text fits into them as its UTF-8 bytes. */
function encodeForCode128(text: string) {
  const signs = Array.from(new TextEncoder().encode(text), (byte) => {
    const character = byte % 128
    return [
      byte < 128 ? '' : UPPER_HALF,
      character < 32 ? CONTROL_SIGN : '',
      String.fromCharCode(character < 32 ? character + 96 : character),
    ]
  })
  return signs.flat().join('')
}
