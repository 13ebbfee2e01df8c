import { parseResponse } from './parseResponse'
import { isObject } from './comDriver'

/** Message for a request that got no response. */
export const UNREACHABLE = '网络连接失败，请检查网络后重试！'
/** Message for a response that the client cannot read. */
export const UNREADABLE = '服务器繁忙，请稍后重试！'

/** No readable response arrived. The server may have carried out the request all the same. */
export class NoAnswer extends Error {}

/**
 * The server has refused a request because the sign-in has expired. The error has no message: the sign-in page opens
 * instead.
 */
export class SignedOut extends Error {}

/** Stops what is running without a message to the user, e.g. because the user has cancelled. */
export class SilentStop extends Error {}

/** Whether the server refused a request: it responded with an error other than an expired sign-in. */
export const isRefusal = (error: unknown) =>
  !(error instanceof NoAnswer || error instanceof SignedOut || error instanceof SilentStop)

/** The message that the user sees for an error. For programming errors such as a TypeError, it is a general message. */
export function messageOf({ name = 'Error', message }: Partial<Error>): string {
  const isProgrammingError = name !== 'Error'
  return isProgrammingError ? UNREADABLE : (message ?? '')
}

/**
 * How long a request waits for its response. A phone that changes its network can lose a response without an error,
 * so the browser would wait forever.
 */
const RESPONSE_TIMEOUT = 90_000
/** Additional milliseconds for each character that is sent, because large requests are slow on a weak network. */
const UPLOAD_TIME = 1 / 3
/** How long a response may take from its beginning to its end. */
const DOWNLOAD_TIMEOUT = 5 * 60_000

/**
 * Aborts the request after this time. The returned function cancels that.
 *
 * Two timers run one after the other, each for half of the time, because phones fall asleep. A single timer could run
 * out during the sleep. It would then abort the request as soon as the phone wakes, although the response has arrived.
 * The second timer leaves time to read the response.
 */
function abortAfter(time: number, request: AbortController) {
  const halfTime = time / 2
  let timer = setTimeout(() => {
    timer = setTimeout(() => request.abort(), halfTime)
  }, halfTime)
  return () => clearTimeout(timer)
}

/**
 * Posts data as JSON and returns the parsed response. The HTTP status is ignored, as responses contain an error code.
 * No content type is set: with it, browsers send an extra request (CORS preflight) first if the server has another
 * domain.
 */
export async function httpRequest(url: string, data: unknown = {}): Promise<object> {
  const body = JSON.stringify(data)
  const request = new AbortController()
  const stopTimeout = abortAfter(RESPONSE_TIMEOUT + body.length * UPLOAD_TIME, request)
  let response: Response
  try {
    response = await fetch(url, { method: 'POST', body, signal: request.signal })
  } catch {
    throw new NoAnswer(UNREACHABLE)
  }
  stopTimeout()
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
  const response = await fetch(url, { method: 'POST', body: form }).catch(() => {
    throw new NoAnswer(UNREACHABLE)
  })
  if (response.status !== 200) throw new Error(`上传失败（${response.status}）`)
}
