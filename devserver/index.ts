import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { APP_ZRN_C_M } from '@/core/constants'
import { applyControl, type Control } from './control'
import { handle } from './handle'
import { sendPicture } from './picture'
import { FULAI } from './seed/companies'
import { createPeople, DEMO_PASSWORD } from './seed/people'
import { createStorage } from './storage'
import type { LoggedRequest, Person } from './world'
import { Worlds } from './worlds'

export interface DevServer {
  handleRequest(request: IncomingMessage, response: ServerResponse): Promise<void>
  /** The demo users, to be printed on the console. */
  signIns: string
}

const readBody = async (request: IncomingMessage) => {
  const parts: Buffer[] = []
  for await (const part of request) parts.push(part as Buffer)
  return Buffer.concat(parts).toString('utf8')
}

/** The name of the world, from a cookie that only tests set. It is empty for people in a browser. */
const worldName = (request: IncomingMessage) =>
  /(?:^|;\s*)world=([^;]+)/.exec(request.headers.cookie ?? '')?.[1] ?? ''

/** Whether a page of another site has sent the request. Requests sent by a test itself have no `Origin` header. */
const isFromOtherSite = ({ headers: { origin, host } }: IncomingMessage) =>
  !!origin && new URL(origin).host !== host

/**
 * The origin under which the client reaches this server. Without a usable `Origin` header, the requested host
 * is used.
 */
const clientOrigin = (request: IncomingMessage) => {
  const { origin, host } = request.headers
  return origin && !isFromOtherSite(request) ? origin : `http://${host}`
}

export function createDevServer(): DevServer {
  const worlds = new Worlds()
  const storage = createStorage()

  async function handleRequest(request: IncomingMessage, response: ServerResponse) {
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Content-Type', 'application/json; charset=utf-8')
    const name = worldName(request)
    try {
      if (request.url?.startsWith('/storage')) return await storage(request, response)
      if (request.method === 'GET') return sendPicture(request, response)
      const body: unknown = JSON.parse(await readBody(request))
      if (request.url?.startsWith('/control')) {
        if (isFromOtherSite(request)) throw new Error('Only for pages of this server.')
        const control = body as Control
        if (control.reset) worlds.remove(name)
        response.end(JSON.stringify(applyControl(worlds.get(name), control)))
        return
      }
      const world = worlds.get(name)
      world.origin = clientOrigin(request)
      const reply = handle(world, body as LoggedRequest['body'])
      if (reply.delay) await wait(reply.delay)
      await reply.hold?.wait(response)
      response.statusCode = reply.status
      response.end(reply.body)
    } catch {
      response.statusCode = 400
      response.end(JSON.stringify({ error_code: -400, msg: '请求无法识别！' }))
    }
  }

  return { handleRequest, signIns: describeSignIns() }
}

/** Lists the demo users: the staff, and the customers with the address of their shop. */
function describeSignIns() {
  const people = createPeople()
  const linesOf = (group: Person[]) =>
    group.map(({ name, mobile }) => `  ${mobile}  ${name}`).join('\n')
  const staff = linesOf(people.filter(({ memberships }) => memberships.length))
  const customers = linesOf(people.filter(({ memberships }) => !memberships.length))
  const shop = `/?app_id=${APP_ZRN_C_M}&tenant_app_id=${FULAI}`
  return `\n  Sign-ins, password ${DEMO_PASSWORD}:\n${staff}\n\n  Customers, at ${shop}\n${customers}\n`
}
