import { showError } from '@/core/appDriver'
import { takeLatest } from '@/core/concurrency'
import { hasCamera, isApp, isWXMini } from '@/core/comDriver'
import { messageOf } from '@/core/http'
import { container } from '@/core/platform/container'
import { getWXThirdSign } from './weixinSignature'

/**
 * The text of a barcode or QR code that the camera is held to; nothing where pages cannot scan. It never
 * settles when the operator closes the scanner.
 */
export async function scanBarCodeNew(): Promise<string | undefined> {
  if (isApp()) return scanInContainer()
  return hasCamera() ? scanInWeiXin() : undefined
}

/** As above, for a button: why there is no code is told. */
export async function scanCode(): Promise<string | undefined> {
  try {
    return await scanBarCodeNew()
  } catch (error) {
    void showError(messageOf(error as Error))
  }
}

/** As above, without a scan in mini programs. */
export const scanBarCode = async () => (isWXMini() ? undefined : scanBarCodeNew())

/** How long a slow phone takes to show the scanner, in milliseconds. */
const OPENING_TIMEOUT = 2000
let isOpening = false

/** Another tap before the scanner is seen would open a second one, which sees the same goods again. */
const scanInContainer = () =>
  new Promise<string | undefined>((resolve, reject) => {
    const scanner = container.bridge?.module('FNScanner')
    if (!scanner) return resolve(undefined)
    if (isOpening) return
    isOpening = true
    const markOpened = () => void (isOpening = false)
    setTimeout(markOpened, OPENING_TIMEOUT)
    scanner.open({ autorotation: true }, (event) => {
      markOpened()
      if (!event) reject(new Error(''))
      else if (event.eventType === 'success') resolve(event.content)
    })
  })

/** Of several taps while the SDK gets ready the last one scans. */
const scanInWeiXin = () =>
  new Promise<string>((resolve, reject) => {
    takeLatest(scanInWeiXin, getWXThirdSign(), (sdk) =>
      sdk.scanQRCode({
        needResult: 1,
        scanType: ['qrCode', 'barCode'],
        success: ({ resultStr }) => resultStr && resolve(extractCode(resultStr)),
      }),
    ).catch(reject)
  })

/** WeChat puts the kind of code and a comma before a barcode. */
const extractCode = (result: string) => result.split(',')[1] ?? result
