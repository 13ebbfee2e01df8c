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
  const response = await request<T>(SERVER.url, param)
  return checkResult<T>(response, param.token)
}

/**
 * Calls a server method that only reads. Throws a `SilentStop` if the user has signed out or another user has signed in
 * meanwhile, because the data must not be shown then.
 */
export async function sendQuery<T>(method: string, data?: unknown): Promise<T> {
  const tokenBefore = storedToken()
  const query = sendCommand<T>(method, data)
  await Promise.allSettled([query])
  const hasUserChanged = storedToken() !== tokenBefore
  if (hasUserChanged) throw new SilentStop()
  return query
}

/**
 * Returns the `result` of a response or throws the server's error. If the server goes on working on the request as a
 * job, this function waits for the result of the job.
 *
 * If the sign-in with `sentToken` has expired, the user is signed out. A user who has signed in again since the request
 * was sent stays signed in.
 */
export async function checkResult<T>(
  response: ServerResult<T>,
  sentToken = storedToken(),
): Promise<T> {
  const hasExpired = S2I(response.error_code) === SIGN_IN_EXPIRED
  if (hasExpired) {
    const isSameSignIn = storedToken() === sentToken
    if (isSameSignIn) await signOut()
    throw new SignedOut()
  }
  const result = resultOf(response)
  if (isJobTicket(result)) return awaitJobResult<T>(result.key, sentToken)
  return result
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
 * Returns an error with the message of a response. If a response has neither a message nor an error code, it comes from
 * elsewhere, e.g. from a proxy. This counts as no response.
 */
export function errorOf({ error_code, msg }: ServerResult) {
  const hasMessage = typeof msg === 'string' && msg !== ''
  if (hasMessage) return new Error(msg)
  const isFromServer = error_code !== undefined
  const ErrorClass = isFromServer ? Error : NoAnswer
  return new ErrorClass(UNREADABLE)
}

const isJobTicket = (result: unknown): result is JobTicket => !!(result as JobTicket | null)?.async

/** Milliseconds between requests for a job's state: until the server first returns a state, and afterwards. */
const FIRST_JOB_INTERVAL = 1000
const NEXT_JOB_INTERVAL = 2000

/**
 * Asks the server for the state of a job until the job is done. All requests contain the token of the user who has
 * started the job, even if another user signs in meanwhile.
 */
async function awaitJobResult<T>(
  key: string,
  token: string | null,
  interval = FIRST_JOB_INTERVAL,
): Promise<T> {
  await sleep(interval)
  const param = { ...createParam('checkAsyncAction', { key }), token }
  const response: JobResponse = await request(SERVER.url, param)
  const code = S2I(response.error_code)
  if (code === JOB_RUNNING) return awaitJobResult(key, token, interval)
  // A failed request for the state says nothing about the job, which may still be running.
  if (code !== 0) throw new NoAnswer(errorOf(response).message)
  const isDone = S2I(response.state) === ASYNC_ACTION_STATE_RECEIVE
  if (!isDone) return awaitJobResult(key, token, NEXT_JOB_INTERVAL)
  return checkResult<T>((response.result ?? {}) as ServerResult<T>, token)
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

/** Ends the sign-in on the server. The token on this device is deleted by `logout` in `appDriver`. */
export const logout = () =>
  request(SERVER.url, { method: 'logout', token: storedToken(), app_id: lxapp.app_id })
