import { showError } from '@/core/appDriver'
import { debug, getCleanUrl } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { failAfterTimeout } from '@/core/platform/timeout'
import { loadWeiXinSdk, type WeiXinSdk } from '@/core/platform/weixin'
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

/** How long to wait for the signature, and then for WeChat to accept it. */
const SIGNATURE_TIMEOUT = 10_000
export const SDK_MISSING = '微信接口加载失败！'

let signedSdk: Promise<WeiXinSdk> | undefined

/**
 * Returns the WeChat SDK after this page was authorised with a signature from the server. After a failure, the next
 * call tries again.
 */
export function getWXThirdSign(): Promise<WeiXinSdk> {
  signedSdk ??= prepareSdk().catch((error: unknown) => {
    signedSdk = undefined
    throw error
  })
  return signedSdk
}

/** Prepares the WeChat SDK like `getWXThirdSign`, but returns nothing, and also shows an error. */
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
  const ready = new Promise<WeiXinSdk>((resolve, reject) => {
    sdk.ready(() => resolve(sdk))
    sdk.error(({ errMsg }) => reject(new Error(errMsg)))
    sdk.config({ ...signature, debug: !!lxapp.debug, jsApiList: usedInterfaces })
  })
  return failAfterTimeout(ready, SIGNATURE_TIMEOUT, SDK_MISSING)
}
