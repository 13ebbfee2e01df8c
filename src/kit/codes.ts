/** Both drawing packages load with the first code that is drawn. */

export async function drawQrCode(canvas: HTMLCanvasElement, text: string, width = 200) {
  const { toCanvas } = await import('qrcode')
  await toCanvas(canvas, text, { width, margin: 1 })
}

export async function drawBarcode(element: SVGElement, text: string) {
  const { default: draw } = await import('jsbarcode')
  draw(element, text, { height: 60, fontSize: 14 })
}
