import { addUrlParam, formatUrlProtocl, getCookie, setCookie, urlParam } from '../comDriver'
import { httpRequest } from '../http'
import type { ServerResult } from '../protocol'
import { SERVER, WX_OAUTH_URL, WX_THIRD_APP_ID } from '../settings'
import { withTimeout } from './timeout'
import { navigateTo } from './navigateTo'
import { getIsWeiXinMini, inWeiXin } from './weixin'

/** How long start-up waits for the server to return the user's WeChat identity (ms). */
const IDENTITY_TIMEOUT = 10_000

/**
 * Storage keys for the user's WeChat identity (`open_id`) and for the `state` of the authorisation. Each company has
 * its own WeChat account (`wx_app_id`), and a user has another `open_id` for each account.
 */
const openIdKey = (wx_app_id: string) => `${wx_app_id}_open_id`
const stateKey = (wx_app_id: string) => `${wx_app_id}_state`

/**
 * Stores the user's WeChat identity if possible. If the URL has the parameter `clear`, deletes the stored identity
 * instead and returns true: then the client must not start.
 */
export async function checkWenXin(): Promise<boolean> {
  if (!inWeiXin()) return false
  const isMini = await getIsWeiXinMini()
  const { wx_app_id, clear } = urlParam()
  if (!wx_app_id) return false

  if (clear) deleteIdentity(wx_app_id)
  else await updateIdentity(wx_app_id, isMini)
  return !!clear
}

function deleteIdentity(wx_app_id: string) {
  setCookie(openIdKey(wx_app_id), null)
  if (urlParam().debug) alert('clear')
}

/** A mini program passes the user's identity in the URL. Elsewhere, the client asks WeChat for the identity. */
async function updateIdentity(wx_app_id: string, isMini: boolean) {
  const storageKey = openIdKey(wx_app_id)
  if (isMini) setCookie(storageKey, urlParam().open_id ?? null)
  else if (!getCookie(storageKey)) await requestIdentity(wx_app_id)
}

/**
 * Gets the user's identity from WeChat in two steps. First, WeChat's authorisation page replaces the client. That page
 * then opens the client again, with the parameters `code` and `state` in the URL.
 */
async function requestIdentity(wx_app_id: string) {
  const { code, state } = urlParam()
  const comesFromAuthorisation = !!code || !!state
  if (comesFromAuthorisation) await finishAuthorisation(wx_app_id, code, state)
  else await leaveForAuthorisation(wx_app_id)
}

/**
 * Exchanges the `code` from WeChat for the user's identity. A missing `code` means that the authorisation was refused.
 * The client then starts without an identity, because another request would lead to an endless loop.
 */
async function finishAuthorisation(wx_app_id: string, code?: string, state?: string) {
  // `leaveForAuthorisation` has stored a random `state`. A URL with another `state` may come from somebody else.
  const storedState = getCookie(stateKey(wx_app_id))
  const isForged = !state || state !== storedState
  if (!code || isForged) return
  await withTimeout(fetchAndStoreOpenId(wx_app_id, code), IDENTITY_TIMEOUT)
}

/** Exchanges the one-time `code` for the user's WeChat identity on the server, and stores the identity. */
async function fetchAndStoreOpenId(wx_app_id: string, code: string) {
  try {
    const response: ServerResult = await httpRequest(formatUrlProtocl(SERVER.url), {
      method: 'getWXThirdCode',
      data: { code, wx_app_id },
    })
    const isSuccess = Number(response.error_code) === 0
    setCookie(openIdKey(wx_app_id), isSuccess ? response.result : null)
  } catch {
    // The client starts without knowing the user's WeChat identity. It tries again when it is loaded the next time.
  }
}

function createRandomText() {
  const numbers = [...crypto.getRandomValues(new Uint32Array(4))]
  return numbers.map((number) => number.toString(36)).join('')
}

async function leaveForAuthorisation(wx_app_id: string) {
  if (!WX_OAUTH_URL) return
  const state = createRandomText()
  setCookie(stateKey(wx_app_id), state)
  const query = {
    appid: wx_app_id,
    redirect_uri: location.href,
    response_type: 'code',
    scope: 'snsapi_base',
    state,
    component_appid: WX_THIRD_APP_ID,
  }
  let url = `${WX_OAUTH_URL}/connect/oauth2/authorize`
  for (const [name, value] of Object.entries(query))
    url = addUrlParam(url, `${name}=${encodeURIComponent(value)}`)
  // If WeChat's page cannot be loaded, `navigateTo` returns, and the client starts without the user's identity.
  await navigateTo(url + '#wechat_redirect')
}
