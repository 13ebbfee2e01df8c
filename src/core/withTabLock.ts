import { sleep } from './comDriver'

/** How long an action waits for the previous one (ms). In a suspended tab, an action may never end. */
const LOCK_TIMEOUT = 60_000

/** For each name, a promise that resolves when the last action has ended, even if that action has failed. */
const lastActions = new Map<string, Promise<unknown>>()

/**
 * For browsers without the Web Locks API: runs actions with the same name one after the other, but only in this tab.
 */
function queueInThisTab<Result>(name: string, action: () => Promise<Result>): Promise<Result> {
  const previousAction = lastActions.get(name) ?? Promise.resolve()
  const result = previousAction.then(action)
  const endOfAction = result.catch(() => {})
  lastActions.set(name, endOfAction)
  return result
}

/**
 * Runs actions with the same name one after the other, also across tabs if the browser supports it. After a minute, an
 * action starts even if the previous one is still running.
 */
export function withTabLock<Result>(name: string, action: () => Promise<Result>): Promise<Result> {
  let running: Promise<Result> | undefined
  const startOnce = () => (running ??= action())
  const startedInTurn = navigator.locks
    ? navigator.locks.request(name, startOnce)
    : queueInThisTab(name, startOnce)
  const startedWithoutLock = sleep(LOCK_TIMEOUT).then(startOnce)
  return Promise.race([startedInTurn, startedWithoutLock])
}
