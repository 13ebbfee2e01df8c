import { parseResponse } from './parseResponse'
import { isObject } from './comDriver'

/** What the operator reads when a request fails on its way. */
export const UNREACHABLE = '网络连接失败，请检查网络后重试！'
export const UNREADABLE = '服务器繁忙，请稍后重试！'

/** No answer came, or none that can be read: what was asked for may have been done all the same. */
export class NoAnswer extends Error {}

/** The sign-in has expired, and nothing was done. It has no words: the sign-in page comes up. */
export class SignedOut extends Error {}

/** Whether somebody has answered, and said no. */
export const isRefusal = (error: unknown) =>
  !(error instanceof NoAnswer || error instanceof SignedOut)

/** What the operator reads of a failure. A fault in the program has no words for people. */
export const messageOf = ({ name = 'Error', message }: Partial<Error>): string =>
  (name === 'Error' ? message : UNREADABLE) ?? ''

/**
 * How long a request waits for its response. A phone that changes its network can lose a response without an error,
 * so the browser would wait forever.
 */
const RESPONSE_TIMEOUT = 90_000
/** How much longer a request may take for each character that is sent: large ones are slow on a weak network. */
const UPLOAD_TIME = 1 / 3
/** How long a response may take from its beginning to its end. */
const DOWNLOAD_TIMEOUT = 5 * 60_000

/** Aborts the request after this time, unless the returned function is called before. */
function abortAfter(time: number, request: AbortController) {
  const abort = () => request.abort()
  // A timer that ended while the phone slept fires as soon as it wakes, even if the response is already there. Hence
  // the second timer: it leaves time to read the response.
  let timer = setTimeout(() => (timer = setTimeout(abort, time / 2)), time / 2)
  return () => clearTimeout(timer)
}

/**
 * Posts a record as JSON text and answers the record that comes back, whatever its status. No content type of its
 * own: so the browser asks no leave of a server at another address first.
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

/** Posts a form with files; only its arrival counts. */
export async function httpUpload(url: string, form: FormData): Promise<void> {
  const response = await fetch(url, { method: 'POST', body: form }).catch(() => {
    throw new NoAnswer(UNREACHABLE)
  })
  if (response.status !== 200) throw new Error(`上传失败（${response.status}）`)
}
