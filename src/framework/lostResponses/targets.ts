import { currentUserKey } from '@/core/awaitResult'

/**
 * Whose turn it is to add to a thing, an order for example, and whether what a page has read of it still holds. Each
 * person has turns of their own, and they outlive the page.
 */
const targetKey = (target: string) =>
  target && currentUserKey() ? `${currentUserKey()} ${target}` : ''

/** Nothing was sent: something was added since the page has read what it shows, which it has to read anew. */
export class Outdated extends Error {
  constructor(message = '数据已更新，请核对后重新提交！') {
    super(message)
  }
}

const runningCommands = new Map<string, Promise<unknown>>()

/** Runs what adds to a thing, or looks for what was added, while nothing else does. */
export async function runExclusively<Result>(
  target: string,
  run: () => Promise<Result>,
): Promise<Result> {
  const key = targetKey(target)
  const running = runningCommands.get(key)
  if (running) {
    await running.catch(() => {})
    // Its own page has told how it ended, and what was chosen here may be just that.
    throw new Outdated('')
  }
  const result = run()
  if (key) runningCommands.set(key, result)
  return result.finally(() => runningCommands.delete(key))
}

/** Counts what was added to anything: the time by which figures are dated. */
let changeCount = 0
const lastChanges = new Map<string, number>()

/** Something was added to a thing, or may have been. Answers when. */
export function noteChange(target: string) {
  const key = targetKey(target)
  if (key) lastChanges.set(key, ++changeCount)
  return lastChange(target)
}

export const lastChange = (target: string) => lastChanges.get(targetKey(target)) ?? 0

const requestedAt = Symbol('date')

/** Figures that say by when they were asked for. */
export type Timestamped<Figures = object> = Figures & { [requestedAt]: number }

/** Called as figures are asked for; what it answers dates them so once they have come. */
export function rememberRequestTime() {
  const timestamp = { [requestedAt]: changeCount }
  return <Figures extends object>(data: Figures): Timestamped<Figures> =>
    Object.assign(data, timestamp)
}

/** Whether something was added since figures were asked for. Those without a date are older than all. */
export const isOutdated = (data: Partial<Timestamped>, target: string) =>
  (data[requestedAt] ?? 0) < lastChange(target)
