import { showError } from '@/core/appDriver'
import { debug, getCleanUrl } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { failAfterTimeout } from '@/core/platform/timeout'
import { loadWeiXinSdk, type WeiXinSdk, type WeiXinSignature } from '@/core/platform/weixin'
import { kvsGetWxSign } from '@/server'

const usedInterfaces = [
  'checkJsApi',
  'onMenuShareTimeline',
  'onMenuShareAppMessage',
  'onMenuShareQQ',
  'onMenuShareWeibo',
  'onMenuShareQZone',
  'scanQRCode',
  'showAllNonBaseMenuItem',
  'chooseImage',
  'getLocalImgData',
  'chooseWXPay',
]

/** The time limit in milliseconds for each of two steps: the server creates the signature, and WeChat accepts it. */
const SIGNATURE_TIMEOUT = 10_000
export const SDK_MISSING = '微信接口加载失败！'

let signedSdk: Promise<WeiXinSdk> | undefined

/**
 * Returns the WeChat SDK, authorised for this page with a signature from the server. After a failure, the next call
 * tries again.
 */
export function getWXThirdSign(): Promise<WeiXinSdk> {
  signedSdk ??= prepareSdk().catch((error: unknown) => {
    signedSdk = undefined
    throw error
  })
  return signedSdk
}

/** Prepares the WeChat SDK before it is needed. Shows and rethrows errors. */
export async function getWxSign() {
  try {
    await getWXThirdSign()
    debug('ready')
  } catch (error) {
    void showError((error as Error).message)
    throw error
  }
}

async function prepareSdk(): Promise<WeiXinSdk> {
  const sdk = await loadWeiXinSdk()
  if (!sdk) throw new Error(SDK_MISSING)
  const request = kvsGetWxSign({ url: getCleanUrl(location.href) })
  const signature = await failAfterTimeout(request, SIGNATURE_TIMEOUT, SDK_MISSING)
  await failAfterTimeout(authorise(sdk, signature), SIGNATURE_TIMEOUT, SDK_MISSING)
  return sdk
}

/** Passes the signature to WeChat. Resolves when WeChat has accepted it. */
const authorise = (sdk: WeiXinSdk, signature: WeiXinSignature) =>
  new Promise<void>((resolve, reject) => {
    sdk.ready(resolve)
    sdk.error(({ errMsg }) => reject(new Error(errMsg)))
    sdk.config({ ...signature, debug: !!lxapp.debug, jsApiList: usedInterfaces })
  })
