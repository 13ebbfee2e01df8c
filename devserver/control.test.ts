// @vitest-environment node
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { WorldReport } from './control'
import { createDevServer } from './index'
import { uploadPolicy } from './storage'
import { Worlds } from './worlds'

/**
 * The callback reads `devServer` when a request comes in, not when the server is created, so each
 * test talks to the instance that `beforeEach` made last.
 */
const server = createServer((request, response) => void devServer.handleRequest(request, response))
let devServer: ReturnType<typeof createDevServer>
let address: string

const post = async (path: string, data: object) =>
  (await fetch(address + path, { method: 'POST', body: JSON.stringify(data) })).json()
const check = () => post('/', { method: 'checkUser', data: {} })
const control = (data: object): Promise<WorldReport> => post('/control', data)

beforeEach(async () => {
  devServer = createDevServer()
  // Port 0 lets the system pick a free port. `address()` can tell which one only once the server
  // is listening, hence the wait.
  await once(server.listen(0, 'localhost'), 'listening')
  address = `http://localhost:${(server.address() as AddressInfo).port}`
})
afterEach(() => void server.close())

test('a held response waits until it is released, while the next one is sent at once', async () => {
  await control({ hold: { id: 'a', method: 'checkUser', times: 1, error_code: -7 } })
  // Replacing the orders by an empty list must not remove the hold, because `applyControl` keeps
  // the orders that belong to one.
  await control({ orders: [] })
  let come = false
  const answer = check().finally(() => (come = true))
  // The second `check` may start only when the first is known to be held. Otherwise it could use
  // up the hold, which applies just once.
  await expect.poll(async () => (await control({})).held).toEqual(['a'])
  expect(await check()).toMatchObject({ error_code: 0 })
  expect(come).toBe(false)
  expect((await control({ release: 'a' })).released).toBe(1)
  expect(await answer).toMatchObject({ error_code: -7 })
})

test('the least recently used world is removed, but never the one without a name', () => {
  const worlds = new Worlds(2)
  const [people, first, second] = ['', 'first', 'second'].map((name) => worlds.get(name))
  expect(worlds.get('first')).toBe(first)
  // The limit is two and `first` was just read again, so the third name pushes out `second`.
  // Asking for `second` afterwards makes a new world, so that check comes last.
  worlds.get('third')
  expect(worlds.get('first')).toBe(first)
  expect(worlds.get('')).toBe(people)
  expect(worlds.get('second')).not.toBe(second)
})

test('an uploaded file is served unchanged, but cannot run scripts', async () => {
  const form = new FormData()
  const { accessid, policy, signature, dir } = uploadPolicy
  const fields = { OSSAccessKeyId: accessid, policy, signature, key: `${dir}page.html` }
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  form.append('file', new Blob(['<script>'], { type: 'text/html' }))
  expect((await fetch(`${address}/storage`, { method: 'POST', body: form })).status).toBe(200)
  const stored = await fetch(`${address}/storage/${fields.key}`)
  // A bare `sandbox` policy allows no scripts, so a browser shows the HTML without running them.
  expect(stored.headers.get('Content-Security-Policy')).toBe('sandbox')
  expect(await stored.text()).toBe('<script>')
})
