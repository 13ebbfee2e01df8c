import { readAnswer } from './answer'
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
export const wordsOf = ({ name = 'Error', message }: Partial<Error>): string =>
  (name === 'Error' ? message : UNREADABLE) ?? ''

/** No server takes as long. While a phone changes its network an answer can be lost without a word. */
const PATIENCE = 90_000

function givingUp() {
  const request = new AbortController()
  const giveUp = () => request.abort()
  // A phone that has slept wakes with the first half over, and perhaps with the answer.
  setTimeout(() => setTimeout(giveUp, PATIENCE / 2), PATIENCE / 2)
  return request.signal
}

/**
 * Posts a record as JSON text and answers the record that comes back, whatever its status. No content type of its
 * own: so the browser asks no leave of a server at another address first.
 */
export async function httpRequest(url: string, data: unknown = {}): Promise<object> {
  let reply: Response
  try {
    reply = await fetch(url, { method: 'POST', body: JSON.stringify(data), signal: givingUp() })
  } catch {
    throw new NoAnswer(UNREACHABLE)
  }
  const answer = await reply
    .text()
    .then(readAnswer)
    .catch(() => undefined)
  if (!isObject(answer)) throw new NoAnswer(UNREADABLE)
  return answer
}

/** Posts a form with files; only its arrival counts. */
export async function httpUpload(url: string, form: FormData): Promise<void> {
  const reply = await fetch(url, { method: 'POST', body: form }).catch(() => {
    throw new NoAnswer(UNREACHABLE)
  })
  if (reply.status !== 200) throw new Error(`上传失败（${reply.status}）`)
}
