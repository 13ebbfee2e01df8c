import { addUrlParam } from '../comDriver/address'
import { WX_SDK_URL } from '../settings'
import { withTimeout } from './timeout'
import { container } from './container'

/** The server's leave to use the SDK on one page address. */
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

/** What the client uses of WeChat's web SDK. */
export interface WeiXinSdk {
  config(options: WeiXinSignature & { debug: boolean; jsApiList: string[] }): void
  ready(then: () => void): void
  error(then: (error: { errMsg: string }) => void): void
  /** Sets what the menu of WeChat itself shares of this page. */
  onMenuShareAppMessage(
    content: ShareContent & {
      success?: (answer: unknown) => void
      fail?: (error: { errMsg: string }) => void
    },
  ): void
  scanQRCode(options: {
    /** 1: the page gets the code, WeChat does not act on it. */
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
  /** Asks for a payment that the server has prepared and signed. */
  chooseWXPay(payment: {
    timestamp: string
    nonceStr: string
    package: string
    signType: 'MD5'
    paySign: string
    /** However it went; "chooseWXPay:ok" when it was paid. */
    complete: (answer?: { errMsg: string }) => void
  }): void
  miniProgram: {
    /** Opens a page of the mini program itself. */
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

export const inWeiXin = () => !container.present && /MicroMessenger/i.test(navigator.userAgent)
export const inMiniProgram = () => isMiniProgram

/** The SDK, loaded inside WeChat only; nothing where it cannot be had. */
export async function loadWeiXinSdk(): Promise<WeiXinSdk | undefined> {
  if (window.wx || !inWeiXin() || !WX_SDK_URL) return window.wx
  const loaded = new Promise((resolve) => {
    const script = document.createElement('script')
    // One that never arrives would be waited for again: browsers ask once for what has the same address.
    script.src = loadAttempts ? addUrlParam(WX_SDK_URL!, `try=${loadAttempts}`) : WX_SDK_URL!
    loadAttempts++
    script.onload = script.onerror = resolve
    document.head.append(script)
  })
  await withTimeout(loaded)
  return window.wx
}

/** Finds out whether the page lies in the web view of a mini program. Where the SDK can't say, the browser's name does. */
export async function getIsWeiXinMini(): Promise<boolean> {
  const sdk = await loadWeiXinSdk()
  const reportedBySdk = new Promise<boolean | undefined>((resolve) => {
    if (sdk) sdk.miniProgram.getEnv(({ miniprogram }) => resolve(!!miniprogram))
    else resolve(undefined)
  })
  isMiniProgram = (await withTimeout(reportedBySdk)) ?? /miniProgram/i.test(navigator.userAgent)
  return isMiniProgram
}
