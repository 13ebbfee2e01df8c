import { showError } from '@/core/appDriver'
import { applyLatestResponse } from '@/core/concurrency'
import { hasCamera, isApp, isWXMini } from '@/core/comDriver'
import { SilentStop, messageOf } from '@/core/http'
import { container } from '@/core/platform/container'
import type { WeiXinSdk } from '@/core/platform/weixin'
import { getWXThirdSign } from './weixinSignature'

/**
 * Scans a barcode or QR code with the camera and returns its text. Only the phone's app and WeChat have a scanner.
 * Elsewhere, returns nothing. The promise never settles if the user closes the scanner.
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

/** Like `scanBarCodeNew`, but does nothing in mini programs. */
export const scanBarCode = async () => (isWXMini() ? undefined : scanBarCodeNew())

/** If the scanner has not opened after this time, the next tap on a scan button tries again. In milliseconds. */
const OPENING_TIMEOUT = 2000
let isOpening = false

/**
 * Opens the scanner of the phone's app. While it is opening, further taps are ignored, because a second scanner would
 * scan the same goods again. The promises of ignored taps never settle.
 */
const scanInApp = () =>
  new Promise<string | undefined>((resolve, reject) => {
    const scanner = container.bridge?.module('FNScanner')
    if (!scanner) return resolve(undefined)
    if (isOpening) return
    isOpening = true
    const allowNextTap = () => {
      isOpening = false
    }
    setTimeout(allowNextTap, OPENING_TIMEOUT)
    scanner.open({ autorotation: true }, (event) => {
      allowNextTap()
      if (!event) reject(new SilentStop())
      else if (event.eventType === 'success') resolve(event.content)
    })
  })

/**
 * All calls of `applyLatestResponse` with this object belong together, so that only the latest tap opens the scanner.
 */
const weiXinScans = {}

const scanInWeiXin = () =>
  new Promise<string>((resolve, reject) => {
    const openScanner = (sdk: WeiXinSdk) =>
      sdk.scanQRCode({
        needResult: 1,
        scanType: ['qrCode', 'barCode'],
        success: ({ resultStr }) => resultStr && resolve(codeWithoutType(resultStr)),
      })
    applyLatestResponse(weiXinScans, getWXThirdSign(), openScanner).catch(reject)
  })

/** WeChat returns barcodes with their type and a comma in front, for example "EAN_13,690...". */
const codeWithoutType = (result: string) => result.split(',')[1] ?? result
