import { sleep } from './comDriver'

/**
 * After this time an action starts although another tab still has the lock. A tab that the phone has put to sleep would
 * never release it.
 */
const LOCK_TIMEOUT = 60_000

/** For each name, a promise that resolves when the last action has ended, even if that action has failed. */
const lastActions = new Map<string, Promise<unknown>>()

/**
 * For browsers without the Web Locks API: runs actions with the same name one after the other, but only in this tab.
 */
function queueInThisTab<Result>(name: string, action: () => Promise<Result>): Promise<Result> {
  const lastAction = lastActions.get(name) ?? Promise.resolve()
  const result = lastAction.then(action)
  const end = result.catch(() => {})
  lastActions.set(name, end)
  return result
}

/** Runs actions with the same name one after the other, even if they are started in different tabs. */
export function withTabLock<Result>(name: string, action: () => Promise<Result>): Promise<Result> {
  let running: Promise<Result> | undefined
  const startOnce = () => (running ??= action())
  const resultWithLock = navigator.locks
    ? navigator.locks.request(name, startOnce)
    : queueInThisTab(name, startOnce)
  const resultAfterTimeout = sleep(LOCK_TIMEOUT).then(startOnce)
  return Promise.race([resultWithLock, resultAfterTimeout])
}
