import { showError } from '@/core/appDriver'
import { applyLatestResponse } from '@/core/concurrency'
import { hasCamera, isApp, isWXMini } from '@/core/comDriver'
import { SilentStop, messageOf } from '@/core/http'
import { container } from '@/core/platform/container'
import { getWXThirdSign } from './weixinSignature'

/**
 * Scans a barcode or QR code with the camera and returns its text, or nothing if this page cannot scan. The promise
 * never settles if the user closes the scanner.
 */
export async function scanBarCodeNew(): Promise<string | undefined> {
  if (isApp()) return scanInApp()
  return hasCamera() ? scanInWeiXin() : undefined
}

/** Like `scanBarCodeNew`, but shows errors instead of throwing them. */
export async function scanCode(): Promise<string | undefined> {
  try {
    return await scanBarCodeNew()
  } catch (error) {
    void showError(messageOf(error as Error))
  }
}

/** The older variant of `scanBarCodeNew`, which does not support mini programs. No page uses it any more. */
export const scanBarCode = async () => (isWXMini() ? undefined : scanBarCodeNew())

/** After this time, a tap on a scan button opens the scanner again, even if the first one has not reported anything yet. */
const OPENING_TIMEOUT = 2000
let isOpening = false

/**
 * Opens the scanner of the phone's app. Until it is visible, further taps are ignored and their promises never settle: a
 * second scanner would scan the same goods again.
 */
const scanInApp = () =>
  new Promise<string | undefined>((resolve, reject) => {
    const scanner = container.bridge?.module('FNScanner')
    if (!scanner) return resolve(undefined)
    if (isOpening) return
    isOpening = true
    const markOpened = () => {
      isOpening = false
    }
    setTimeout(markOpened, OPENING_TIMEOUT)
    scanner.open({ autorotation: true }, (event) => {
      markOpened()
      if (!event) reject(new SilentStop())
      else if (event.eventType === 'success') resolve(event.content)
    })
  })

/** Identifies the scans in WeChat for `applyLatestResponse`. */
const weiXinScans = {}

/** Opens the scanner of WeChat. If the user taps several times while the SDK is loading, only the last tap opens the scanner. */
const scanInWeiXin = () =>
  new Promise<string>((resolve, reject) => {
    applyLatestResponse(weiXinScans, getWXThirdSign(), (sdk) =>
      sdk.scanQRCode({
        needResult: 1,
        scanType: ['qrCode', 'barCode'],
        success: ({ resultStr }) => resultStr && resolve(extractCode(resultStr)),
      }),
    ).catch(reject)
  })

/** WeChat returns barcodes with their type and a comma in front, for example "EAN_13,690...". */
const extractCode = (result: string) => result.split(',')[1] ?? result
