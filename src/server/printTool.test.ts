/*
 * Checks where `runTool` sends a task, which addresses it refuses, and how it treats silence and
 * errors. `httpRequest` is a spy, so nothing leaves the test; the printer's address comes from
 * local storage or from the argument.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { runTool } from './printTool'

// With `spy`, the module's other exports keep working, so `runTool` can still throw a real
// `NoAnswer`.
vi.mock('@/core/http', { spy: true })
const send = vi.mocked(httpRequest)

beforeEach(() => {
  send.mockReset().mockResolvedValue({ error_code: 0 })
  // Without a `tenant_app`, `runTool` throws before it sends anything.
  Object.assign(lxapp, { tenant_app_id: 12, tenant_app: { id: 12 } })
  localStorage.clear()
})

const runTask = (address?: string) => runTool(1, 15004, { save_over: true }, address)

test('a task is sent to the chosen printer, or else to this computer, without a token', async () => {
  await runTask()
  const record = { type: 1, groupid: 12, actionid: 15004, data: { save_over: true } }
  expect(send).toHaveBeenLastCalledWith('http://localhost:8200/', record)
  localStorage.setItem('kvsm12net_printer_address', '{"value":"192.168.1.20"}')
  await runTask()
  expect(send).toHaveBeenLastCalledWith('http://192.168.1.20:8200/', record)
})

// Each text has a character that would change the URL's meaning. With `a@b`, for example, the host
// would be `b`.
test.each(['host:80', 'host/x', 'a@b', 'a b', 'a?', 'a#', 'a\\b'])(
  'nothing is sent to %s',
  async (address) => {
    await expect(runTask(address)).rejects.toThrow('网络打印机没有应答')
    expect(send).not.toHaveBeenCalled()
  },
)

test('without a response the request fails after a timeout', async () => {
  vi.useFakeTimers()
  send.mockReturnValue(new Promise(() => {}))
  // The expectation is attached before the clock moves, so the rejection is handled when it
  // happens. Awaiting it here would hang, since the fake clock advances only on the next line.
  const failure = expect(runTask()).rejects.toThrow('网络打印机没有应答')
  await vi.advanceTimersByTimeAsync(15_000)
  await failure
  vi.useRealTimers()
})

test("the tool's error message is shown, but its codes neither sign out nor start a job", async () => {
  send.mockResolvedValueOnce({ error_code: -901001, msg: '缺纸！' })
  await expect(runTask()).rejects.toThrow('缺纸！')
  const result = { async: true, key: 'job' }
  send.mockResolvedValueOnce({ error_code: 0, result })
  expect(await runTask()).toEqual(result)
  // One request for each `runTask`: the result marked `async` is returned as it is, with no
  // further call.
  expect(send).toHaveBeenCalledTimes(2)
})
