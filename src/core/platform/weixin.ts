import { addUrlParam } from '../comDriver/url'
import { WX_SDK_URL } from '../settings'
import { withTimeout } from './timeout'
import { container } from './container'

/** Most functions of WeChat's SDK only work on URLs that the server has signed. This is the signature for one URL. */
export interface WeiXinSignature {
  appId: string
  timestamp: number
  nonceStr: string
  signature: string
}

export interface ShareContent {
  title: string
  desc: string
  link: string
  imgUrl: string
}

/** The functions of WeChat's web SDK that the client uses. */
export interface WeiXinSdk {
  config(options: WeiXinSignature & { debug: boolean; jsApiList: string[] }): void
  ready(then: () => void): void
  error(then: (error: { errMsg: string }) => void): void
  /** Sets what is shared when the user shares the page from WeChat's own menu. */
  onMenuShareAppMessage(
    content: ShareContent & {
      success?: (answer: unknown) => void
      fail?: (error: { errMsg: string }) => void
    },
  ): void
  scanQRCode(options: {
    /** With 1, the client receives the content of the scanned barcode. Otherwise WeChat itself opens that content. */
    needResult: 1
    scanType: ('qrCode' | 'barCode')[]
    success: (answer: { resultStr?: string }) => void
  }): void
  chooseImage(options: {
    count: number
    sizeType: ('original' | 'compressed')[]
    sourceType: ('album' | 'camera')[]
    success: (answer: { localIds?: string[] }) => void
    cancel: () => void
    fail: () => void
  }): void
  getLocalImgData(options: {
    localId: string
    success: (answer: { localData: string }) => void
    fail: () => void
  }): void
  /** Opens WeChat's payment dialog for a payment that the server has prepared and signed. */
  chooseWXPay(payment: {
    timestamp: string
    nonceStr: string
    package: string
    signType: 'MD5'
    paySign: string
    /** Called when the dialog has closed. `errMsg` is "chooseWXPay:ok" if the user has paid. */
    complete: (answer?: { errMsg: string }) => void
  }): void
  miniProgram: {
    /** Opens one of the mini program's own pages. */
    navigateTo(page: { url: string }): void
    getEnv(answer: (env: { miniprogram?: boolean }) => void): void
    postMessage(message: { data: unknown }): void
  }
}

declare global {
  interface Window {
    wx?: WeiXinSdk
  }
}

let isMiniProgram = false
let loadAttempts = 0

export const inWeiXin = () => !container.isPresent && /MicroMessenger/i.test(navigator.userAgent)
export const inMiniProgram = () => isMiniProgram

/** Resolves when a script has been loaded, or has failed to load. */
const loadScript = (url: string) =>
  new Promise((resolve) => {
    const script = document.createElement('script')
    script.src = url
    script.onload = script.onerror = resolve
    document.head.append(script)
  })

/** Loads WeChat's SDK. Returns undefined outside of WeChat, or if the SDK cannot be loaded. */
export async function loadWeiXinSdk(): Promise<WeiXinSdk | undefined> {
  if (window.wx) return window.wx
  if (!inWeiXin() || !WX_SDK_URL) return undefined
  // A retry needs a different URL. With the same URL, the browser would go on waiting for the first request.
  const isRetry = loadAttempts > 0
  const url = isRetry ? addUrlParam(WX_SDK_URL, `try=${loadAttempts}`) : WX_SDK_URL
  loadAttempts++
  await withTimeout(loadScript(url))
  return window.wx
}

const sdkReportsMiniProgram = (sdk: WeiXinSdk) =>
  new Promise<boolean>((resolve) => {
    sdk.miniProgram.getEnv(({ miniprogram }) => resolve(!!miniprogram))
  })

/**
 * Finds out whether the client runs inside a WeChat mini program. If WeChat's SDK does not respond, the user agent of
 * the browser decides.
 */
export async function getIsWeiXinMini(): Promise<boolean> {
  const sdk = await loadWeiXinSdk()
  const answerOfSdk = sdk && (await withTimeout(sdkReportsMiniProgram(sdk)))
  const isMiniByUserAgent = /miniProgram/i.test(navigator.userAgent)
  isMiniProgram = answerOfSdk ?? isMiniByUserAgent
  return isMiniProgram
}
