/** What the operator reads when a request fails on its way. */
const UNREACHABLE = '网络连接失败，请检查网络后重试！'
const UNREADABLE = '服务器繁忙，请稍后重试！'

/**
 * Posts a record as JSON text and answers the parsed reply, whatever its status. No content type of its
 * own: so the browser asks no leave of a server at another address first.
 */
export async function httpRequest(url: string, data: unknown = {}): Promise<unknown> {
  let reply: Response
  try {
    reply = await fetch(url, { method: 'POST', body: JSON.stringify(data) })
  } catch {
    throw new Error(UNREACHABLE)
  }
  try {
    return await reply.json()
  } catch {
    throw new Error(UNREADABLE)
  }
}

/** Posts a form with files; only its arrival counts. */
export async function httpUpload(url: string, form: FormData): Promise<void> {
  const reply = await fetch(url, { method: 'POST', body: form }).catch(() => {
    throw new Error(UNREACHABLE)
  })
  if (reply.status !== 200) throw new Error(`上传失败（${reply.status}）`)
}
