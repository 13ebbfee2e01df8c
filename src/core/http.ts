import { parseResponse } from './parseResponse'
import { isObject } from './comDriver'

/** Message for a request that got no response. */
export const UNREACHABLE = '网络连接失败，请检查网络后重试！'
/** Message for a response that the client cannot read. */
export const UNREADABLE = '服务器繁忙，请稍后重试！'

/** No readable response arrived. The server may have carried out the request nevertheless. */
export class NoAnswer extends Error {}

/**
 * The server has refused a request because the sign-in has expired. The error has no message: the sign-in page opens
 * instead.
 */
export class SignedOut extends Error {}

/** Throw this to stop a running function without an error message, e.g. because the user has cancelled. */
export class SilentStop extends Error {}

/**
 * Whether a request has failed because the server refused it, e.g. because the goods are sold out. The three classes
 * above stand for other failures.
 */
export const isRefusal = (error: unknown) =>
  !(error instanceof NoAnswer || error instanceof SignedOut || error instanceof SilentStop)

/** The message that the user sees for an error. For programming errors such as a TypeError, it is a general message. */
export function messageOf({ name = 'Error', message }: Partial<Error>): string {
  const isWrittenForUser = name === 'Error'
  return isWrittenForUser ? (message ?? '') : UNREADABLE
}

/**
 * How long a request waits for its response (ms). When a phone changes its network, the response can get lost without
 * an error. The browser would then wait forever.
 */
const RESPONSE_TIMEOUT = 90_000
/** Additional milliseconds for each character that is sent, because large requests are slow on a weak network. */
const UPLOAD_TIME = 1 / 3
/** How long a response may take from its beginning to its end (ms). */
const DOWNLOAD_TIMEOUT = 5 * 60_000

/**
 * Aborts the request after this time. The returned function cancels the timeout.
 *
 * A timer that ends while the phone sleeps fires as soon as the phone wakes, perhaps just before the response arrives.
 * So there are two timers in a row: if the first one ends during the sleep, the second one still waits.
 */
function abortAfter(time: number, request: AbortController) {
  const halfTime = time / 2
  let timer = setTimeout(() => {
    timer = setTimeout(() => request.abort(), halfTime)
  }, halfTime)
  return () => clearTimeout(timer)
}

const post = (url: string, options: RequestInit) =>
  fetch(url, { method: 'POST', ...options }).catch(() => {
    throw new NoAnswer(UNREACHABLE)
  })

/**
 * Posts data as JSON and returns the parsed response. The HTTP status is ignored, as responses contain an error code.
 * No content type is set, because it would make browsers send an extra request (CORS preflight) to a server with
 * another domain.
 */
export async function httpRequest(url: string, data: unknown = {}): Promise<object> {
  const body = JSON.stringify(data)
  const request = new AbortController()
  const responseTimeout = RESPONSE_TIMEOUT + body.length * UPLOAD_TIME
  const cancelResponseTimeout = abortAfter(responseTimeout, request)
  const response = await post(url, { body, signal: request.signal })
  cancelResponseTimeout()
  abortAfter(DOWNLOAD_TIMEOUT, request)
  const record = await response
    .text()
    .then(parseResponse)
    .catch(() => undefined)
  if (!isObject(record)) throw new NoAnswer(UNREADABLE)
  return record
}

/** Uploads a form with files. The content of the response is ignored. */
export async function httpUpload(url: string, form: FormData): Promise<void> {
  const response = await post(url, { body: form })
  if (response.status !== 200) throw new Error(`上传失败（${response.status}）`)
}
