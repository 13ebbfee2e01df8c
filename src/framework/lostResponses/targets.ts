/**
 * A target is something that commands add to, e.g. an order that gets payments. Two rules apply to all open pages
 * together, and separately for each user:
 * - Commands for the same target run one at a time.
 * - A page does not send a command if the target has changed since the page has loaded its data.
 */

import { currentUserKey } from '@/core/awaitResult'

/** Identifies a target of the signed-in user. Empty for commands without a target, to which the rules do not apply. */
function userTargetKey(target: string) {
  const userKey = currentUserKey()
  return target && userKey ? `${userKey} ${target}` : ''
}

/**
 * Thrown if a command was not sent because its target has changed since the page has loaded its data. The page has to
 * load the data again.
 */
export class Outdated extends Error {
  constructor(message = '数据已更新，请核对后重新提交！') {
    super(message)
  }
}

const runningCommands = new Map<string, Promise<unknown>>()

/**
 * Runs a command. If another command for the same target is running, waits for the end of that one instead, and then
 * throws `Outdated`.
 */
export async function runExclusively<Result>(
  target: string,
  run: () => Promise<Result>,
): Promise<Result> {
  const key = userTargetKey(target)
  const running = runningCommands.get(key)
  if (running) {
    await running.catch(() => {})
    // The user may have sent the same thing from two pages, so this command is not sent. The other page has already shown
    // how its command has ended. The empty text prevents a second message.
    throw new Outdated('')
  }
  const result = run()
  if (key) runningCommands.set(key, result)
  return result.finally(() => runningCommands.delete(key))
}

/**
 * The number of changes of all targets so far. All times in this file are values of this counter. Comparing two of them
 * tells whether data was requested before or after a change.
 */
let changeCount = 0
const lastChanges = new Map<string, number>()

/** Remembers that a target was changed, or may have been changed. Returns the time of the change. */
export function noteChange(target: string) {
  const key = userTargetKey(target)
  if (!key) return 0
  changeCount++
  lastChanges.set(key, changeCount)
  return changeCount
}

/** When the target was last changed, as counted by `changeCount`; 0 if it was not. */
export const lastChangeTime = (target: string) => lastChanges.get(userTargetKey(target)) ?? 0

const requestedAt = Symbol('date')

/** Data that knows when it was requested. */
export type Timestamped<Figures = object> = Figures & { [requestedAt]: number }

/** Call right before requesting data. Returns a function that adds the time of the request to the loaded data. */
export function createTimestamper() {
  const timestamp = { [requestedAt]: changeCount }
  return <Figures extends object>(data: Figures): Timestamped<Figures> =>
    Object.assign(data, timestamp)
}

/** Whether the target was changed after this data was requested. Data without a time counts as outdated. */
export const isOutdated = (data: Partial<Timestamped>, target: string) =>
  (data[requestedAt] ?? 0) < lastChangeTime(target)
