// @vitest-environment node
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createDevServer, type WorldReport } from './index'

/**
 * Looks up `devServer` at each request, so the one HTTP server can serve the new instance that
 * each test gets.
 */
const server = createServer((request, response) => void devServer.answer(request, response))
let devServer: ReturnType<typeof createDevServer>
let address: string

const post = async (path: string, data: object) =>
  (await fetch(address + path, { method: 'POST', body: JSON.stringify(data) })).json()
const check = () => post('/', { method: 'checkUser', data: {} })
const control = (data: object): Promise<WorldReport> => post('/control', data)

beforeEach(async () => {
  devServer = createDevServer()
  await once(server.listen(0, 'localhost'), 'listening')
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  address = `http://localhost:${(server.address() as AddressInfo).port}`
})
afterEach(() => void server.close())

test('an answer waits until it is let go, and the next one does not', async () => {
  await control({ hold: { id: 'a', method: 'checkUser', times: 1, error_code: -7 } })
  // Setting new orders must not cancel the hold.
  await control({ orders: [] })
  let come = false
  // Not awaited, since this answer cannot come before the release.
  const answer = check().finally(() => (come = true))
  // Waits until the request is held. Otherwise the next `check` might arrive first and be held in
  // its place.
  await expect.poll(async () => (await control({})).held).toEqual(['a'])
  expect(await check()).toMatchObject({ error_code: 0 })
  expect(come).toBe(false)
  expect((await control({ release: 'a' })).released).toBe(1)
  expect(await answer).toMatchObject({ error_code: -7 })
})
