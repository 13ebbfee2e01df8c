/** The latest call of `takeLatest` for each slot. */
const latestCalls = new WeakMap<object, object>()

/**
 * Passes a response to `onResult`, unless a newer call was made for the same `slot` meanwhile. So the latest choice
 * wins, in whatever order the responses arrive.
 */
export async function takeLatest<Result>(
  slot: object,
  response: Promise<Result>,
  onResult: (result: Result) => void,
) {
  // Two callers may pass the same promise, so each call is identified by an object of its own.
  const call = {}
  latestCalls.set(slot, call)
  const result = await response
  if (latestCalls.get(slot) === call) onResult(result)
}

/** Ignores responses that are still on their way for this slot. */
export const ignorePending = (slot: object) => void latestCalls.delete(slot)

/**
 * Runs an asynchronous function for each item, a few at a time. More requests at once would slow down each other and
 * whatever the user does meanwhile.
 */
export async function forEachConcurrently<Item>(
  items: Item[],
  run: (item: Item) => Promise<unknown>,
  limit = 6,
) {
  // All runs take their items from this one iterator.
  const remaining = items.values()
  const runRemaining = async () => {
    for (const item of remaining) await run(item)
  }
  await Promise.all(Array.from({ length: limit }, runRemaining))
}
