import { showError } from '@/core/appDriver'
import { debug, getCleanUrl } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { inTime } from '@/core/platform/atMost'
import { weiXinSdk, type WeiXinSdk } from '@/core/platform/weixin'
import { kvsGetWxSign } from '@/server'

const interfaces = [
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

/** How long a signature may take, and WeChat to accept it. */
const PATIENCE = 10_000
export const SDK_MISSING = '微信接口加载失败！'

let signed: Promise<WeiXinSdk> | undefined

/** The WeChat SDK, made usable for this page by the server's signature. A failure is tried anew. */
export function getWXThirdSign(): Promise<WeiXinSdk> {
  signed ??= sign().catch((error: unknown) => {
    signed = undefined
    throw error
  })
  return signed
}

/** As above; a failure is shown, too. */
export async function getWxSign() {
  try {
    await getWXThirdSign()
    debug('ready')
  } catch (error) {
    void showError((error as Error).message)
    throw error
  }
}

async function sign(): Promise<WeiXinSdk> {
  const sdk = await weiXinSdk()
  if (!sdk) throw new Error(SDK_MISSING)
  const asked = kvsGetWxSign({ url: getCleanUrl(location.href) })
  const signature = await inTime(asked, PATIENCE, SDK_MISSING)
  const ready = new Promise<WeiXinSdk>((resolve, reject) => {
    sdk.ready(() => resolve(sdk))
    sdk.error(({ errMsg }) => reject(new Error(errMsg)))
    sdk.config({ ...signature, debug: !!lxapp.debug, jsApiList: interfaces })
  })
  return inTime(ready, PATIENCE, SDK_MISSING)
}
