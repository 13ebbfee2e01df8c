import { showError } from '@/core/appDriver'
import { applyLatestResponse } from '@/core/concurrency'
import { isApp, isWXMini, isWeiXin } from '@/core/comDriver'
import { SilentStop, messageOf } from '@/core/http'
import { container } from '@/core/platform/container'
import type { ContainerModules } from '@/core/platform/modules'
import type { WeiXinSdk } from '@/core/platform/weixin'
import { getWXThirdSign } from './weixinSignature'

/**
 * Scans a barcode or QR code with the camera and returns its text. Ordinary browsers have no scanner, so there the
 * result is undefined. The promise never settles if the user closes the scanner.
 */
export async function scanBarCodeNew(): Promise<string | undefined> {
  if (isApp()) return scanInApp()
  return isWeiXin() ? scanInWeiXin() : undefined
}

export async function scanCode(): Promise<string | undefined> {
  try {
    return await scanBarCodeNew()
  } catch (error) {
    void showError(messageOf(error as Error))
  }
}

/** Older version of `scanBarCodeNew`: does nothing in WeChat mini programs. */
export const scanBarCode = async () => (isWXMini() ? undefined : scanBarCodeNew())

/** How many milliseconds the scanner may take to open. After that, another tap can open the scanner again. */
const OPENING_TIMEOUT = 2000
let isOpening = false
const allowNextTap = () => {
  isOpening = false
}

/** For a tap that must have no effect: returns a promise that never settles, so the caller never continues. */
const ignoreTap = () => new Promise<never>(() => {})

/**
 * Scans with the phone app. Ignores further taps while the scanner is opening, because a second scanner would scan the
 * same goods again.
 */
async function scanInApp() {
  const scanner = container.bridge?.module('FNScanner')
  if (!scanner) return undefined
  if (isOpening) return ignoreTap()
  isOpening = true
  setTimeout(allowNextTap, OPENING_TIMEOUT)
  return openAppScanner(scanner)
}

const openAppScanner = (scanner: ContainerModules['FNScanner']) =>
  new Promise<string | undefined>((resolve, reject) => {
    scanner.open({ autorotation: true }, (event) => {
      allowNextTap()
      if (!event) reject(new SilentStop())
      else if (event.eventType === 'success') resolve(event.content)
    })
  })

/** The `target` for `applyLatestResponse`, so that only the latest tap opens the scanner. */
const weiXinScans = {}

async function scanInWeiXin() {
  const sdk = await loadSdkForLatestTap()
  return openWeiXinScanner(sdk)
}

/** Never settles if the user starts another scan before the SDK is ready. */
const loadSdkForLatestTap = () =>
  new Promise<WeiXinSdk>((resolve, reject) => {
    applyLatestResponse(weiXinScans, getWXThirdSign(), resolve).catch(reject)
  })

const openWeiXinScanner = (sdk: WeiXinSdk) =>
  new Promise<string>((resolve) =>
    sdk.scanQRCode({
      needResult: 1,
      scanType: ['qrCode', 'barCode'],
      success: ({ resultStr }) => resultStr && resolve(codeWithoutType(resultStr)),
    }),
  )

/** WeChat returns barcodes with their type and a comma in front, for example "EAN_13,690...". */
const codeWithoutType = (result: string) => result.split(',')[1] ?? result
