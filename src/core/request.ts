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
 * Calls a server method that changes something. The result is returned even if another user has signed in meanwhile.
 */
export async function command<T>(method: string, data?: unknown): Promise<T> {
  const param = createParam(method, data)
  return checkResult<T>(await request<T>(SERVER.url, param), param.token)
}

/**
 * Calls a server method that only reads. If the user signs out or another user signs in before the response arrives,
 * the data must not be shown any more. The call then throws a `SilentStop` instead of returning the data.
 */
export function query<T>(method: string, data?: unknown): Promise<T> {
  const token = storedToken()
  return command<T>(method, data).finally(() => {
    if (token !== storedToken()) throw new SilentStop()
  })
}

/**
 * Returns the `result` of a response or throws the server's error. If the result is a job, it waits for the job.
 *
 * If the server reports that the sign-in has expired, the user is signed out. `token` is the sign-in with which the
 * request was sent. If the user has signed in again since then, the new sign-in is kept.
 */
export async function checkResult<T>(response: ServerResult<T>, token = storedToken()): Promise<T> {
  if (S2I(response.error_code) === SIGN_IN_EXPIRED) {
    if (token === storedToken()) await signOut()
    throw new SignedOut()
  }
  const result = resultOf(response)
  return isJobTicket(result) ? awaitJobResult<T>(result.key, token) : result
}

/** Returns the `result` of a response or throws the server's error. Unlike `checkResult`, it never signs out. */
export function resultOf<T>(response: ServerResult<T>): T {
  if (!isSuccess(response)) throw errorOf(response)
  return response.result as T
}

const isSuccess = ({ error_code }: ServerResult) => error_code === 0 || error_code === '0'

/**
 * An error with the server's message. A response with neither a code nor a message is not from the application
 * server, so it counts as no response.
 */
export function errorOf({ error_code, msg }: ServerResult) {
  if (typeof msg === 'string' && msg) return new Error(msg)
  return error_code === undefined ? new NoAnswer(UNREADABLE) : new Error(UNREADABLE)
}

const isJobTicket = (result: unknown): result is JobTicket => !!(result as JobTicket | null)?.async

/**
 * Polls a server job until it is done: every second at first, every two seconds once the server has reported its
 * state. The token that started the job is used throughout, even if another user signs in meanwhile.
 */
async function awaitJobResult<T>(key: string, token: string | null): Promise<T> {
  let interval = 1000
  for (;;) {
    await sleep(interval)
    const param = { ...createParam('checkAsyncAction', { key }), token }
    const response: JobResponse = await request(SERVER.url, param)
    const code = S2I(response.error_code)
    if (code === JOB_RUNNING) continue
    // Only this status request has failed. The server may still carry out the job, so this counts as no response.
    if (code !== 0) throw new NoAnswer(errorOf(response).message)
    if (S2I(response.state) === ASYNC_ACTION_STATE_RECEIVE)
      return checkResult<T>((response.result ?? {}) as ServerResult<T>, token)
    interval = 2000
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
