import type { IncomingMessage, ServerResponse } from 'node:http'
import { buffer } from 'node:stream/consumers'

/** What the client needs to upload pictures: the address, the folder and the signed permission. */
export const uploadPolicy = {
  accessid: 'demo',
  policy: 'demo-policy',
  signature: 'demo-signature',
  dir: 'pictures/',
  host: '/api/storage',
}

/** Stands in for the object storage: keeps uploaded pictures in memory and serves them. */
export function createStorage() {
  const pictures = new Map<string, File>()

  async function store(request: IncomingMessage): Promise<boolean> {
    const headers = { 'content-type': request.headers['content-type'] ?? '' }
    const form = await new Response(await buffer(request), { headers }).formData()
    const [key, picture] = [String(form.get('key')), form.get('file')]
    const allowed =
      form.get('OSSAccessKeyId') === uploadPolicy.accessid &&
      form.get('policy') === uploadPolicy.policy &&
      form.get('signature') === uploadPolicy.signature &&
      key.startsWith(uploadPolicy.dir)
    if (!allowed || !(picture instanceof File)) return false
    pictures.set(key, picture)
    return true
  }

  return async (request: IncomingMessage, response: ServerResponse) => {
    const key = /^\/storage\/([^?]+)/.exec(request.url ?? '')?.[1] ?? ''
    const picture = pictures.get(key)
    if (request.method === 'POST') response.writeHead((await store(request)) ? 200 : 403).end()
    else if (picture) {
      response.setHeader('Content-Type', picture.type)
      // An uploaded file may contain a script. It must not run here, where the client stores its sign-in.
      response.setHeader('Content-Security-Policy', 'sandbox')
      response.end(Buffer.from(await picture.arrayBuffer()))
    } else response.writeHead(404).end()
  }
}
