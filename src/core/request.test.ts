/*
 * Checks how requests are built and how responses become results, errors or a sign-out. The server
 * is a queue of prepared responses, `logout` is a mock that counts sign-outs, and fake timers
 * drive the polling of jobs. The stored token is the shared state: each test starts with `t1`, and
 * changing it between the call and the response plays a sign-out or another user's sign-in.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { logout } from './appDriver'
import { setCookie } from './comDriver'
import { NoAnswer, SilentStop, httpRequest } from './http'
import { sendQuery, checkResult, sendCommand, createParam } from './request'

// The error classes stay the real ones, so that `SilentStop` and `NoAnswer` here are the same
// classes that `request.ts` throws.
vi.mock('./http', async (original) => ({ ...(await original<object>()), httpRequest: vi.fn() }))
vi.mock('./appDriver', () => ({ logout: vi.fn(async () => {}) }))

/**
 * Responses are used up in the order of the requests. For a job, the first one answers the call
 * itself and the others answer the polls.
 */
const mockResponses = (...answers: object[]) => {
  for (const answer of answers) vi.mocked(httpRequest).mockResolvedValueOnce(answer)
}
const ticket = { error_code: 0, result: { async: true, key: 'job1' } }

beforeEach(() => {
  vi.useFakeTimers()
  vi.mocked(httpRequest).mockReset()
  vi.mocked(logout).mockClear()
  setCookie('token', 't1')
})

test('a request contains the current token', () => {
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
  ['the code 0 as text means success', { error_code: '0', result: 5 }, 5],
  ['a success may have no result', { error_code: 0 }, undefined],
])('%s', async (_, reply, result) => {
  expect(await checkResult(reply)).toBe(result)
})

test.each([
  ['an error', { error_code: -3, msg: '库存不足！' }, '库存不足！'],
  ['a reply without a code', { msg: '系统维护中' }, '系统维护中'],
  ['an error without a message', { error_code: -3, msg: '' }, '服务器繁忙，请稍后重试！'],
  ['a record that is not from the application server', { status: 500 }, '服务器繁忙，请稍后重试！'],
])('%s fails with a message', async (_, reply, message) => {
  await expect(checkResult(reply as object)).rejects.toThrow(message)
})

// The columns are the token sent, the token stored now and the expected number of sign-outs.
// `checkResult` signs out if both tokens are equal, which includes null and null. A null is passed
// on as it is, since the default for `sentToken` replaces only undefined.
test.each([
  ['signs the user out if the request used the current token', 't1', 't1', 1],
  ['changes nothing if the request used an earlier token', 't0', 't1', 0],
  ['changes nothing after a sign-out', 't1', null, 0],
  ['opens the sign-in page if the request had no token', null, null, 1],
  ['changes nothing if the request had no token but somebody has signed in since', null, 't1', 0],
])('an expired sign-in %s', async (_, sent, stored, times) => {
  setCookie('token', stored)
  await expect(checkResult({ error_code: -901001, msg: 'x' }, sent)).rejects.toThrow(new Error(''))
  expect(logout).toHaveBeenCalledTimes(times)
})

test('after a change of the sign-in a call fails, but a command still returns its result', async () => {
  mockResponses({ error_code: 0, result: 'company A' }, { error_code: 0, result: 'saved' })
  const asked = sendQuery('getParams')
  const told = sendCommand('saveBasic')
  // Both calls have read `t1` before their first await, and neither has handled its response yet,
  // so this change falls between request and response.
  setCookie('token', 't2')
  await expect(asked).rejects.toThrow(SilentStop)
  expect(await told).toBe('saved')
})

test('after a change of the sign-in the error of a call is not shown', async () => {
  mockResponses({ error_code: -3, msg: '库存不足！' })
  const asked = sendQuery('getParams')
  setCookie('token', null)
  await expect(asked).rejects.toThrow(SilentStop)
})

test('a job is polled every second, then every two seconds once its state was reported', async () => {
  const running = { error_code: -102004 }
  const done = { error_code: 0, state: 2, result: { error_code: 0, result: 'saved' } }
  // The ticket answers the call, and polls follow at 1, 2, 3 and 4 seconds. The fourth returns
  // state 1, which lengthens the interval to 2 seconds, so second 5 adds no poll and the last one
  // comes at second 6.
  mockResponses(ticket, running, running, running, { error_code: 0, state: 1 }, done)
  const times: number[] = []
  const result = sendQuery('save')
  for (let second = 1; second <= 6; second++) {
    await vi.advanceTimersByTimeAsync(1000)
    times.push(vi.mocked(httpRequest).mock.calls.length - 1)
  }
  expect(times).toEqual([1, 2, 3, 4, 4, 5])
  expect(await result).toBe('saved')
})

test('a job is polled with the token that started it', async () => {
  mockResponses(ticket, { error_code: 0, state: 2, result: { error_code: 0, result: 'saved' } })
  const saved = sendCommand('kvsaSaveBill')
  setCookie('token', 't2')
  await vi.advanceTimersByTimeAsync(1000)
  expect(await saved).toBe('saved')
  expect(vi.mocked(httpRequest).mock.lastCall![1]).toMatchObject({ token: 't1' })
})

// An expired sign-in counts differently by where it stands. In the poll's own code it only ends
// the wait with an error, but inside the job's `result` it goes through `checkResult`, which signs
// the user out.
test.each([
  [
    'a failed job',
    { error_code: 0, state: 2, result: { error_code: -1, msg: '单据重复！' } },
    '单据重复！',
    0,
  ],
  ['a sign-in that expires during the job', { error_code: -901001, msg: '已过期' }, '已过期', 0],
  ['a job that reports an expired sign-in', { state: 2, result: { error_code: -901001 } }, '', 1],
])('%s ends the call', async (_, poll, message, signOuts) => {
  mockResponses(ticket, poll)
  // The expectation is attached before the timers advance, as the call fails during that step and
  // the rejection would otherwise have no handler yet.
  const failed = expect(sendQuery('save')).rejects.toThrow(new Error(message))
  await vi.advanceTimersByTimeAsync(1000)
  await failed
  expect(logout).toHaveBeenCalledTimes(signOuts)
})

test.each([
  [
    'the outcome of a refused job is known',
    { state: 2, result: { error_code: -1, msg: '重复！' } },
    false,
  ],
  [
    'the outcome of a job is unknown if its status is refused',
    { error_code: -901001, msg: '已过期' },
    true,
  ],
])('%s', async (_, poll, open) => {
  mockResponses(ticket, poll)
  const failure = sendQuery('save').catch((error: unknown) => error instanceof NoAnswer)
  await vi.advanceTimersByTimeAsync(1000)
  expect(await failure).toBe(open)
})
