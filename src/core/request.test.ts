import { beforeEach, expect, test, vi } from 'vitest'
import { logout } from './appDriver'
import { setCookie } from './comDriver'
import { NoAnswer, httpRequest } from './http'
import { call, checkResult, command, createParam } from './request'

vi.mock('./http', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('./appDriver', () => ({ logout: vi.fn(async () => {}) }))

const replies = (...answers: object[]) => {
  for (const answer of answers) vi.mocked(httpRequest).mockResolvedValueOnce(answer)
}
const ticket = { error_code: 0, result: { async: true, key: 'job1' } }

beforeEach(() => {
  vi.useFakeTimers()
  vi.mocked(httpRequest).mockReset()
  vi.mocked(logout).mockClear()
  setCookie('token', 't1')
})

test('the envelope carries the sign-in of the moment', () => {
  expect(Object.keys(createParam('m'))).toEqual([
    'method',
    'app_id',
    'token',
    'device',
    'deviceid',
    'data',
  ])
  setCookie('token', null)
  expect(createParam('m', { a: 1 })).toMatchObject({ token: null, device: 0, data: { a: 1 } })
})

test.each([
  ['success as text', { error_code: '0', result: 5 }, 5],
  ['success without a result', { error_code: 0 }, undefined],
])('%s', async (_, reply, result) => {
  expect(await checkResult(reply)).toBe(result)
})

test.each([
  ['an error', { error_code: -3, msg: '库存不足！' }, '库存不足！'],
  ['a reply without a code', { msg: '系统维护中' }, '系统维护中'],
  ['an error without a word', { error_code: -3, msg: '' }, '服务器繁忙，请稍后重试！'],
  ['a record of another kind', { status: 500 }, '服务器繁忙，请稍后重试！'],
])('%s fails with the message of the server', async (_, reply, message) => {
  await expect(checkResult(reply as object)).rejects.toThrow(message)
})

test.each([
  ['of the present sign-in signs out', 't1', 't1', 1],
  ['of an earlier sign-in changes nothing', 't0', 't1', 0],
  ['that comes after the sign-out changes nothing', 't1', null, 0],
  ['of a request without a sign-in asks for one', null, null, 1],
  ['of a request without a sign-in changes nothing once there is one', null, 't1', 0],
])('an expired sign-in %s', async (_, sent, stored, times) => {
  setCookie('token', stored)
  await expect(checkResult({ error_code: -901001, msg: 'x' }, sent)).rejects.toThrow(new Error(''))
  expect(logout).toHaveBeenCalledTimes(times)
})

test('an answer that comes under another sign-in is of no use, what was done still counts', async () => {
  replies({ error_code: 0, result: 'company A' }, { error_code: 0, result: 'saved' })
  const asked = call('getParams')
  const told = command('saveBasic')
  setCookie('token', 't2')
  await expect(asked).rejects.toThrow(new Error(''))
  expect(await told).toBe('saved')
})

test('nor is its failure told', async () => {
  replies({ error_code: -3, msg: '库存不足！' })
  const asked = call('getParams')
  setCookie('token', null)
  await expect(asked).rejects.toThrow(new Error(''))
})

test('a job is asked after each second, then every two once it has been seen to run', async () => {
  const running = { error_code: -102004 }
  const done = { error_code: 0, state: 2, result: { error_code: 0, result: 'saved' } }
  replies(ticket, running, running, running, { error_code: 0, state: 1 }, done)
  const times: number[] = []
  const result = call('save')
  for (let second = 1; second <= 6; second++) {
    await vi.advanceTimersByTimeAsync(1000)
    times.push(vi.mocked(httpRequest).mock.calls.length - 1)
  }
  expect(times).toEqual([1, 2, 3, 4, 4, 5])
  expect(await result).toBe('saved')
})

test('a job is followed under the sign-in that started it', async () => {
  replies(ticket, { error_code: 0, state: 2, result: { error_code: 0, result: 'saved' } })
  const saved = command('kvsaSaveBill')
  setCookie('token', 't2')
  await vi.advanceTimersByTimeAsync(1000)
  expect(await saved).toBe('saved')
  expect(vi.mocked(httpRequest).mock.lastCall![1]).toMatchObject({ token: 't1' })
})

test.each([
  [
    'a failed job',
    { error_code: 0, state: 2, result: { error_code: -1, msg: '单据重复！' } },
    '单据重复！',
    0,
  ],
  ['a sign-in that expires meanwhile', { error_code: -901001, msg: '已过期' }, '已过期', 0],
  ['a job that was refused its sign-in', { state: 2, result: { error_code: -901001 } }, '', 1],
])('%s ends the call', async (_, poll, message, signOuts) => {
  replies(ticket, poll)
  const failed = expect(call('save')).rejects.toThrow(new Error(message))
  await vi.advanceTimersByTimeAsync(1000)
  await failed
  expect(logout).toHaveBeenCalledTimes(signOuts)
})

test.each([
  [
    'a job that was refused is over',
    { state: 2, result: { error_code: -1, msg: '重复！' } },
    false,
  ],
  ['a job nobody may ask after can still be done', { error_code: -901001, msg: '已过期' }, true],
])('%s', async (_, poll, open) => {
  replies(ticket, poll)
  const failure = call('save').catch((error: unknown) => error instanceof NoAnswer)
  await vi.advanceTimersByTimeAsync(1000)
  expect(await failure).toBe(open)
})
