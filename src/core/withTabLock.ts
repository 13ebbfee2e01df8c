import { sleep } from './comDriver'

/** Nobody waits for longer: a tab that the phone has put to sleep keeps its turn. */
const LOCK_TIMEOUT = 60_000

const lastActions = new Map<string, Promise<unknown>>()

/** One after the other in this tab, for browsers without locks. */
function lockInThisTab<Result>(name: string, action: () => Promise<Result>): Promise<Result> {
  const result = (lastActions.get(name) ?? Promise.resolve()).then(action)
  lastActions.set(
    name,
    result.catch(() => {}),
  )
  return result
}

/** Does one thing after the other under a name, in all tabs. */
export function withTabLock<Result>(name: string, action: () => Promise<Result>): Promise<Result> {
  let running: Promise<Result> | undefined
  const startOnce = () => (running ??= action())
  const locked = navigator.locks
    ? navigator.locks.request(name, startOnce)
    : lockInThisTab(name, startOnce)
  return Promise.race([locked, sleep(LOCK_TIMEOUT).then(startOnce)])
}
