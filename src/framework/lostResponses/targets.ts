/**
 * Commands that add to the same target, e.g. payments of one order, run one at a time. A page must not send a command
 * if the target has changed since the page loaded its data. Both hold across all pages, separately for each user.
 */

import { currentUserKey } from '@/core/awaitResult'

/** Identifies a target of the signed-in user. Empty for commands without a target: these never wait for each other. */
function targetKey(target: string) {
  const userKey = currentUserKey()
  return target && userKey ? `${userKey} ${target}` : ''
}

/**
 * Thrown if a command was not sent because its target has changed since the page loaded its data. The page has to
 * reload it.
 */
export class Outdated extends Error {
  constructor(message = '数据已更新，请核对后重新提交！') {
    super(message)
  }
}

const runningCommands = new Map<string, Promise<unknown>>()

/** Runs a command, or the lookup of an earlier one, while no other command for the same target runs. */
export async function runExclusively<Result>(
  target: string,
  run: () => Promise<Result>,
): Promise<Result> {
  const key = targetKey(target)
  const running = runningCommands.get(key)
  if (running) {
    await running.catch(() => {})
    // The other page has already shown the outcome, and the user may have chosen the same thing here. So this command
    // is not sent, and there is no further message.
    throw new Outdated('')
  }
  const result = run()
  if (key) runningCommands.set(key, result)
  return result.finally(() => runningCommands.delete(key))
}

/**
 * Counts the changes of all targets. Serves as a clock: all times in this file are values of it. Comparing them tells
 * whether data was requested before or after a change.
 */
let changeCount = 0
const lastChanges = new Map<string, number>()

/** Call when a target was changed, or may have been. Returns the time of the change. */
export function noteChange(target: string) {
  const key = targetKey(target)
  if (key) lastChanges.set(key, ++changeCount)
  return lastChangeTime(target)
}

/** When the target was last changed, as counted by `changeCount`; 0 if it was not. */
export const lastChangeTime = (target: string) => lastChanges.get(targetKey(target)) ?? 0

const requestedAt = Symbol('date')

/** Data that knows when it was requested. */
export type Timestamped<Figures = object> = Figures & { [requestedAt]: number }

/** Call when data is requested. Returns a function that adds the time of this request to the loaded data. */
export function rememberRequestTime() {
  const timestamp = { [requestedAt]: changeCount }
  return <Figures extends object>(data: Figures): Timestamped<Figures> =>
    Object.assign(data, timestamp)
}

/** Whether the target was changed after this data was requested. Data without a time counts as outdated. */
export const isOutdated = (data: Partial<Timestamped>, target: string) =>
  (data[requestedAt] ?? 0) < lastChangeTime(target)
