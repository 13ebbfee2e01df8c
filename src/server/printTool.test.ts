import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { runTool } from './printTool'

vi.mock('@/core/http', { spy: true })
const send = vi.mocked(httpRequest)

beforeEach(() => {
  send.mockReset().mockResolvedValue({ error_code: 0 })
  Object.assign(lxapp, { tenant_app_id: 12, tenant_app: { id: 12 } })
  localStorage.clear()
})

const task = (address?: string) => runTool(1, 15004, { save_over: true }, address)

test('a task goes to this computer unless a printer is chosen, without envelope or token', async () => {
  await task()
  const record = { type: 1, groupid: 12, actionid: 15004, data: { save_over: true } }
  expect(send).toHaveBeenLastCalledWith('http://localhost:8200/', record)
  localStorage.setItem('kvsm12net_printer_address', '{"value":"192.168.1.20"}')
  await task()
  expect(send).toHaveBeenLastCalledWith('http://192.168.1.20:8200/', record)
})

test.each(['host:80', 'host/x', 'a@b', 'a b', 'a?', 'a#', 'a\\b'])(
  'nothing is sent to %s',
  async (address) => {
    await expect(task(address)).rejects.toThrow('网络打印机没有应答')
    expect(send).not.toHaveBeenCalled()
  },
)

test('a tool that never answers is given up', async () => {
  vi.useFakeTimers()
  send.mockReturnValue(new Promise(() => {}))
  const failure = expect(task()).rejects.toThrow('网络打印机没有应答')
  await vi.advanceTimersByTimeAsync(15_000)
  await failure
  vi.useRealTimers()
})

test('the tool is taken at its word, but has no say over sign-ins and jobs', async () => {
  send.mockResolvedValueOnce({ error_code: -901001, msg: '缺纸！' })
  await expect(task()).rejects.toThrow('缺纸！')
  const result = { async: true, key: 'job' }
  send.mockResolvedValueOnce({ error_code: 0, result })
  expect(await task()).toEqual(result)
  expect(send).toHaveBeenCalledTimes(2)
})
