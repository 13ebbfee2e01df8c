/*
 * Turns a request body into a planned response. `handle` logs the request, looks for a fault order
 * and otherwise has `reply` either poll a job or call a method. `dispatch` picks that method from
 * the tables for the public, visitors, customers or staff, and `callMethod` turns what it throws
 * into an error code. The log, fault orders, jobs and id counter live in the `World`, which these
 * functions change.
 */
import { JOB_RUNNING, type ServerResult } from '@/core/protocol'
import { customerMethods, visitorMethods, visitorOf } from './customers'
import type { Hold } from './hold'
import { staffMethods } from './methods'
import { publicMethods } from './methods/public'
import { Refusal, SignInNeeded } from './refusal'
import { isCustomerApp, sessionOf } from './sessions'
import type { LoggedRequest, FaultOrder, World } from './world'

/**
 * Nothing here waits: `delay` and `hold` are only passed on to the caller.
 */
export interface PlannedResponse {
  status: number
  body: string
  delay: number
  hold?: Hold
}

/** Handles one request like the real server, unless a test has ordered a faulty response. */
export function handle(world: World, body: LoggedRequest['body']): PlannedResponse {
  world.log.push({ time: Date.now(), body })
  const order = takeFaultOrder(world, body.method ?? '')
  // An ordered body, even an empty one, replaces the call, so the method does not run. With `lost`
  // it does run, and only its answer is dropped.
  const answer = order?.body ?? JSON.stringify(reply(world, body, order))
  return {
    status: order?.status ?? 200,
    body: order?.lost ? '' : answer,
    delay: order?.delay ?? 0,
    hold: order?.hold,
  }
}

function takeFaultOrder(world: World, method: string): FaultOrder | undefined {
  // The first order that fits wins. 0 means used up; without `times`, an order applies to every
  // call.
  const order = world.faultOrders.find((entry) => entry.method === method && entry.times !== 0)
  if (order?.times) order.times--
  return order
}

function reply(world: World, body: LoggedRequest['body'], order?: FaultOrder): ServerResult {
  if (order?.error_code) return { error_code: order.error_code, msg: order.msg ?? '' }
  if (body.method === 'checkAsyncAction') return pollJob(world, body)

  const result = callMethod(world, body)
  if (!order?.job) return result
  const key = `job${world.nextId++}`
  // The method has already run; only its result is held back. The steps are copied because
  // `pollJob` removes them, and the order may start further jobs.
  world.jobs.set(key, { token: body.token, steps: [...order.job], result })
  return { error_code: 0, msg: '', result: { async: true, key } }
}

function callMethod(world: World, body: LoggedRequest['body']): ServerResult {
  try {
    // JSON would drop an undefined `result`, so it becomes null.
    return { error_code: 0, msg: '', result: dispatch(world, body) ?? null }
  } catch (error) {
    if (error instanceof Refusal) return { error_code: error.code, msg: error.msg }
    console.error(error)
    return { error_code: -500, msg: '服务器出错了，请稍后重试！' }
  }
}

type Methods = Record<string, (caller: unknown, data: unknown) => unknown>

function dispatch(world: World, body: LoggedRequest['body']): unknown {
  const { method = '', app_id, data } = body
  const has = (methods: object) => Object.hasOwn(methods, method)
  if (has(publicMethods)) return publicMethods[method](world, data, body)
  if (isCustomerApp(app_id) && has(visitorMethods))
    return (visitorMethods as Methods)[method](visitorOf(world, body), data)

  const methods = isCustomerApp(app_id) ? customerMethods : staffMethods
  if (!has(methods)) throw new Refusal(`服务器没有此功能：${method}`)
  const session = sessionOf(world, body)
  if (!session) throw new SignInNeeded()
  return (methods as Methods)[method]({ world, ...session }, data)
}

/**
 * Returns the next state of an asynchronous job and, after the last state, its result. Only the sign-in that
 * started the job may poll it.
 */
function pollJob(
  world: World,
  { token, data }: LoggedRequest['body'],
): ServerResult & { state?: number } {
  const job = world.jobs.get((data as { key: string }).key)
  if (!job || job.token !== token) return { error_code: -1, msg: '任务不存在！' }
  const step = job.steps.shift()
  // Once the steps are used up, every further poll gets the result again.
  if (step === undefined) return { error_code: 0, msg: '', state: 2, result: job.result }
  return step < 0
    ? { error_code: step, msg: step === JOB_RUNNING ? '' : '任务失败！' }
    : { error_code: 0, msg: '', state: step }
}
