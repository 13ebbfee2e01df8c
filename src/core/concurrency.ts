/** The latest call of `applyLatestResponse` for each target. */
const latestCalls = new WeakMap<object, object>()

/**
 * Passes a response to `onResult`. If there was a later call for the same `target`, e.g. a row of a bill, ignores the
 * response. So the user's latest choice wins, in whatever order the responses arrive.
 */
export async function applyLatestResponse<Result>(
  target: object,
  response: Promise<Result>,
  onResult: (result: Result) => void,
) {
  // Two callers may pass the same promise, so each call is identified by an object of its own.
  const call = {}
  latestCalls.set(target, call)
  const result = await response
  if (latestCalls.get(target) === call) onResult(result)
}

/** Cancels `applyLatestResponse` for this target: a response that arrives later is ignored. */
export const ignorePendingResponse = (target: object) => void latestCalls.delete(target)

/**
 * Runs an asynchronous function for each item, at most `limit` at a time. More requests at once would slow down the
 * pages that the user opens meanwhile.
 */
export async function forEachConcurrently<Item>(
  items: Item[],
  run: (item: Item) => Promise<unknown>,
  limit = 6,
) {
  // All loops share this iterator, so each item is processed by only one of them.
  const remainingItems = items.values()
  const processRemainingItems = async () => {
    for (const item of remainingItems) await run(item)
  }
  const loops = Array.from({ length: limit }, processRemainingItems)
  await Promise.all(loops)
}
