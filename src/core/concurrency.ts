/** The latest call of `applyLatestResponse` for each slot. */
const latestCalls = new WeakMap<object, object>()

/**
 * Passes a response to `onResult`, unless a newer call was made for the same `slot` meanwhile. `slot` is the object
 * that the response is for, such as a row of a bill. So the latest choice wins, in whatever order the responses arrive.
 */
export async function applyLatestResponse<Result>(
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

/** Makes `applyLatestResponse` ignore the responses that have not arrived yet for this slot. */
export const ignorePendingResponse = (slot: object) => void latestCalls.delete(slot)

/**
 * Runs an asynchronous function for each item, but at most `limit` at a time. More requests at once would slow down
 * each other and the requests of pages that the user opens meanwhile.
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
