import { SERVER } from './settings'
import { ASYNC_ACTION_STATE_RECEIVE, LOGIN_MODE_COMMON } from './constants'
import { S2I, formatUrlProtocl, getCookie, getDevice, sleep } from './comDriver'
import { logout as signOut } from './appDriver'
import { NoAnswer, SignedOut, UNREADABLE, httpRequest } from './http'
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

/** Tells the server to do something; what becomes of it counts, whoever is signed in by then. */
export async function command<T>(method: string, data?: unknown): Promise<T> {
  const param = createParam(method, data)
  return checkResult<T>(await request<T>(SERVER.url, param), param.token)
}

/**
 * Asks the server for something. What comes after this tab has signed in anew is of another operator or
 * company: it fails without a message, as after an expired sign-in.
 */
export function call<T>(method: string, data?: unknown): Promise<T> {
  const token = storedToken()
  return command<T>(method, data).finally(() => {
    if (token !== storedToken()) throw new Error('')
  })
}

/**
 * The `result` of a reply, or a failure with the server's message. An expired sign-in signs the
 * operator out, unless the one that the request was sent with (`token`) has ended already.
 */
export async function checkResult<T>(response: ServerResult<T>, token = storedToken()): Promise<T> {
  if (S2I(response.error_code) === SIGN_IN_EXPIRED) {
    if (token === storedToken()) await signOut()
    throw new SignedOut()
  }
  const result = resultOf(response)
  return isJobTicket(result) ? awaitJobResult<T>(result.key, token) : result
}

/** What a reply brings, or a failure in the words of who sent it. */
export function resultOf<T>(response: ServerResult<T>): T {
  if (!isSuccess(response)) throw errorOf(response)
  return response.result as T
}

const isSuccess = ({ error_code }: ServerResult) => error_code === 0 || error_code === '0'
/** The server's own words; a record without a code or a word is no answer of its own. */
export function errorOf({ error_code, msg }: ServerResult) {
  if (typeof msg === 'string' && msg) return new Error(msg)
  return error_code === undefined ? new NoAnswer(UNREADABLE) : new Error(UNREADABLE)
}
const isJobTicket = (result: unknown): result is JobTicket => !!(result as JobTicket | null)?.async

/**
 * Asks after a server job until it is done: every second, every two once the server has seen it run. It
 * goes by the sign-in that the job was started with, whoever is signed in by then.
 */
async function awaitJobResult<T>(key: string, token: string | null): Promise<T> {
  for (let interval = 1000; ;) {
    await sleep(interval)
    const param = { ...createParam('checkAsyncAction', { key }), token }
    const response: JobResponse = await request(SERVER.url, param)
    const code = S2I(response.error_code)
    if (code === JOB_RUNNING) continue
    // The job itself may go on to its end, or have reached it.
    if (code !== 0) throw new NoAnswer(errorOf(response).message)
    if (S2I(response.state) === ASYNC_ACTION_STATE_RECEIVE)
      return checkResult<T>((response.result ?? {}) as ServerResult<T>, token)
    interval = 2000
  }
}

/** Signs in; the reply is not examined, the login form knows its codes. */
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

/** Tells the server of a sign-out. */
export const logout = () =>
  request(SERVER.url, { method: 'logout', token: storedToken(), app_id: lxapp.app_id })
