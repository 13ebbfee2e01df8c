import { SERVER } from './settings'
import { ASYNC_ACTION_STATE_RECEIVE, LOGIN_MODE_COMMON } from './constants'
import { S2I, formatUrlProtocl, getCookie, getDevice, sleep } from './comDriver'
import { logout as signOut } from './appDriver'
import { NoAnswer, SignedOut, SilentStop, UNREADABLE, httpRequest } from './http'
import { lxapp } from './lxapp'
import { container } from './platform/container'
import {
  JOB_RUNNING,
  SIGN_IN_EXPIRED,
  type JobResponse,
  type JobTicket,
  type ServerParam,
  type ServerResult,
} from './protocol'

export const request = <T = unknown>(url: string, param: unknown = {}) =>
  httpRequest(formatUrlProtocl(url), param) as Promise<ServerResult<T>>

export const createParam = (method: string, data: unknown = {}): ServerParam => ({
  method,
  app_id: lxapp.app_id,
  token: storedToken(),
  device: getDevice(),
  deviceid: container.deviceId,
  data,
})

const storedToken = () => (getCookie('token') as string | null) ?? null

/**
 * Calls a server method that changes something. Returns the result even if the user has signed out meanwhile, because
 * the caller must know whether the change was made.
 */
export async function sendCommand<T>(method: string, data?: unknown): Promise<T> {
  const param = createParam(method, data)
  return checkResult<T>(await request<T>(SERVER.url, param), param.token)
}

/**
 * Calls a server method that only reads. If the user signs out or another user signs in before the response arrives,
 * the data must not be shown any more. The call then throws a `SilentStop` instead of returning the data.
 */
export function sendQuery<T>(method: string, data?: unknown): Promise<T> {
  const tokenBefore = storedToken()
  const stopIfUserChanged = () => {
    if (storedToken() !== tokenBefore) throw new SilentStop()
  }
  return sendCommand<T>(method, data).finally(stopIfUserChanged)
}

/**
 * Returns the `result` of a response or throws the server's error. If the result is a job, it waits for the job.
 *
 * If the server reports that the sign-in has expired, the user is signed out. `token` identifies the sign-in with which
 * the request was sent. If the user has signed in again since then, only the old sign-in has expired, and the user
 * stays signed in.
 */
export async function checkResult<T>(response: ServerResult<T>, token = storedToken()): Promise<T> {
  if (S2I(response.error_code) === SIGN_IN_EXPIRED) {
    const isStillSignedIn = token === storedToken()
    if (isStillSignedIn) await signOut()
    throw new SignedOut()
  }
  const result = resultOf(response)
  return isJobTicket(result) ? awaitJobResult<T>(result.key, token) : result
}

/**
 * Returns the `result` of a response or throws the server's error. Unlike `checkResult`, it never signs the user out.
 */
export function resultOf<T>(response: ServerResult<T>): T {
  if (!isSuccess(response)) throw errorOf(response)
  return response.result as T
}

const isSuccess = ({ error_code }: ServerResult) => error_code === 0 || error_code === '0'

/**
 * Returns an error with the message of a response. If a response has neither a message nor an error code, it does not
 * come from the application server, but from a proxy for example. It then counts as no response.
 */
export function errorOf({ error_code, msg }: ServerResult) {
  const hasMessage = typeof msg === 'string' && msg !== ''
  if (hasMessage) return new Error(msg)
  const isFromServer = error_code !== undefined
  return isFromServer ? new Error(UNREADABLE) : new NoAnswer(UNREADABLE)
}

const isJobTicket = (result: unknown): result is JobTicket => !!(result as JobTicket | null)?.async

/** How long to wait before the state of a job is requested: at first, and after the server has returned a state. */
const FIRST_JOB_INTERVAL = 1000
const NEXT_JOB_INTERVAL = 2000

/**
 * Asks the server for the state of a job until the job is done. All requests contain the token of the user who has
 * started the job, even if another user signs in meanwhile.
 */
async function awaitJobResult<T>(key: string, token: string | null): Promise<T> {
  let interval = FIRST_JOB_INTERVAL
  for (;;) {
    await sleep(interval)
    const param = { ...createParam('checkAsyncAction', { key }), token }
    const response: JobResponse = await request(SERVER.url, param)
    const code = S2I(response.error_code)
    if (code === JOB_RUNNING) continue
    // Only the request for the state has failed. The job may still be running, so its outcome is unknown.
    if (code !== 0) throw new NoAnswer(errorOf(response).message)
    const isDone = S2I(response.state) === ASYNC_ACTION_STATE_RECEIVE
    if (isDone) return checkResult<T>((response.result ?? {}) as ServerResult<T>, token)
    interval = NEXT_JOB_INTERVAL
  }
}

/** Signs in. Returns the whole response, as the sign-in page handles the error codes itself. */
export const login = (
  name: string,
  password: string,
  tenant_app_id = 0,
  { mode = LOGIN_MODE_COMMON, app_id = lxapp.app_id, open_id = '' } = {},
) =>
  request<{ token: string; tenant_app_id: number }>(SERVER.url, {
    method: 'login',
    mode,
    name,
    password,
    version: SERVER.version,
    app_id,
    tenant_app_id,
    open_id,
  })

/** Ends the sign-in on the server. The device still has to forget it: see `logout` in `appDriver`. */
export const logout = () =>
  request(SERVER.url, { method: 'logout', token: storedToken(), app_id: lxapp.app_id })
