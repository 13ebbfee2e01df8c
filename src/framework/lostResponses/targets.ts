/**
 * A target is what a command changes, e.g. the order that is paid. Two rules apply to all open pages of a user:
 * - Commands for the same target run one at a time.
 * - A command with `basedOn` is not sent if another command of this client has changed the target since that data was
 *   requested. Commands without `find` do not count as changes.
 */

import { currentUserKey } from '@/core/awaitOrFindResult'

/**
 * The key of a target (e.g. an order) in the maps below. Each user has separate keys. The key is empty if the command
 * has no target or nobody is signed in. Then nothing is stored.
 */
function userTargetKey(target: string) {
  const userKey = currentUserKey()
  return target && userKey ? `${userKey} ${target}` : ''
}

/**
 * Thrown instead of sending a command if this client may have changed the target, e.g. an order, since the page
 * requested its data. The page has to load the data again.
 */
export class Outdated extends Error {
  constructor(message = '数据已更新，请核对后重新提交！') {
    super(message)
  }
}

const runningCommands = new Map<string, Promise<unknown>>()

/**
 * Runs a command. If another command for the same target (e.g. the same order) is running, waits until that command has
 * ended, and then throws `Outdated`: the user has not seen the result of that command.
 */
export async function runExclusively<Result>(
  target: string,
  run: () => Promise<Result>,
): Promise<Result> {
  const key = userTargetKey(target)
  const running = runningCommands.get(key)
  if (running) {
    await running.catch(() => {})
    // An error without a text is not shown. The page of the other command has already shown the result.
    throw new Outdated('')
  }
  const result = run()
  if (key) runningCommands.set(key, result)
  return result.finally(() => runningCommands.delete(key))
}

/**
 * Counts the changes of all targets, e.g. orders. Loaded data is marked with the count at the time of its request. The
 * data is outdated if the last change of its target has a higher number.
 */
let changeCount = 0
const lastChanges = new Map<string, number>()

/** Call when a target, e.g. an order, may have changed. Returns the number of this change. */
export function markAsChanged(target: string) {
  const key = userTargetKey(target)
  if (!key) return 0
  changeCount++
  lastChanges.set(key, changeCount)
  return changeCount
}

/** The number of the last change of a target, e.g. an order; 0 if this client has not changed the target. */
export const lastChangeNumber = (target: string) => lastChanges.get(userTargetKey(target)) ?? 0

const changeCountAtRequest = Symbol('changeCount')

/** Loaded data that also contains the value of `changeCount` at the time of the request. */
export type WithChangeCount<Data = object> = Data & { [changeCountAtRequest]: number }

/**
 * Call right before requesting data. The returned function marks the loaded data, so that `isOutdated` can tell whether
 * this client may have changed something since the request.
 */
export function rememberChangeCount() {
  const mark = { [changeCountAtRequest]: changeCount }
  return <Data extends object>(data: Data): WithChangeCount<Data> => Object.assign(data, mark)
}

/**
 * Whether this client may have changed a target, e.g. an order, since this data was requested. Without a mark from
 * `rememberChangeCount`, any change makes the data outdated.
 */
export const isOutdated = (data: Partial<WithChangeCount>, target: string) =>
  (data[changeCountAtRequest] ?? 0) < lastChangeNumber(target)
