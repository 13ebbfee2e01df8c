import { addUrlParam, formatUrlProtocl, getCookie, setCookie, urlParam } from '../comDriver'
import { httpRequest } from '../http'
import { SERVER, WX_OAUTH_URL, WX_THIRD_APP_ID } from '../settings'
import { withTimeout } from './timeout'
import { leaveFor } from './leaveFor'
import { getIsWeiXinMini, inWeiXin } from './weixin'

/** How long the start waits for an identity. */
const IDENTITY_TIMEOUT = 10_000

/** The WeChat identity of whoever opened the page is kept per WeChat account. */
const openIdKey = (wx_app_id: string) => `${wx_app_id}_open_id`
const stateKey = (wx_app_id: string) => `${wx_app_id}_state`

/**
 * Learns the WeChat identity behind the page, which may lead it to WeChat's authorisation and back. True when start-up
 * must stop, because the page was opened to forget the identity.
 */
export async function checkWenXin(): Promise<boolean> {
  if (!inWeiXin()) return false
  const isMini = await getIsWeiXinMini()
  const { wx_app_id, clear, debug, code, state, open_id } = urlParam()
  if (!wx_app_id) return false

  if (clear) {
    setCookie(openIdKey(wx_app_id), null)
    if (debug) alert('clear')
    return true
  }
  if (isMini) {
    setCookie(openIdKey(wx_app_id), open_id ?? null)
    return false
  }
  if (getCookie(openIdKey(wx_app_id))) return false
  if (code && state && state === getCookie(stateKey(wx_app_id)))
    await withTimeout(exchangeCode(wx_app_id, code), IDENTITY_TIMEOUT)
  // Without a code the authorisation was refused.
  if (!code && !state) await leaveForAuthorisation(wx_app_id)
  return false
}

/** The client starts without an identity when the server cannot be asked. */
async function exchangeCode(wx_app_id: string, code: string) {
  try {
    const response = await httpRequest(formatUrlProtocl(SERVER.url), {
      method: 'getWXThirdCode',
      data: { code, wx_app_id },
    })
    const { error_code, result } = response as { error_code?: unknown; result?: unknown }
    setCookie(openIdKey(wx_app_id), Number(error_code) === 0 ? result : null)
  } catch {
    // The next page load asks again.
  }
}

async function leaveForAuthorisation(wx_app_id: string) {
  if (!WX_OAUTH_URL) return
  const state = Array.from(crypto.getRandomValues(new Uint32Array(4)), (part) =>
    part.toString(36),
  ).join('')
  setCookie(stateKey(wx_app_id), state)
  const query = {
    appid: wx_app_id,
    redirect_uri: location.href,
    response_type: 'code',
    scope: 'snsapi_base',
    state,
    component_appid: WX_THIRD_APP_ID,
  }
  const address = Object.entries(query).reduce(
    (url, [name, value]) => addUrlParam(url, `${name}=${encodeURIComponent(value)}`),
    `${WX_OAUTH_URL}/connect/oauth2/authorize`,
  )
  // Where WeChat can't be reached the client starts without an identity.
  await leaveFor(address + '#wechat_redirect')
}
