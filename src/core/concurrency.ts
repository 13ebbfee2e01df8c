const latestCalls = new WeakMap<object, object>()

/**
 * Hands an answer on, unless something newer has been asked for the same `place` by then: in whatever
 * order answers come, the last choice stands.
 */
export async function takeLatest<Result>(
  slot: object,
  response: Promise<Result>,
  onResult: (answer: Result) => void,
) {
  // Several may wait for one and the same answer.
  const call = {}
  latestCalls.set(slot, call)
  const result = await response
  if (latestCalls.get(slot) === call) onResult(result)
}

/** Nothing that is still to come for a place is wanted any more. */
export const ignorePending = (slot: object) => void latestCalls.delete(slot)

/**
 * Asks for each of many things, a few at a time: more would hold each other up, and what the operator
 * does meanwhile.
 */
export async function forEachConcurrently<Item>(
  items: Item[],
  run: (item: Item) => Promise<unknown>,
  limit = 6,
) {
  const remaining = items.values()
  const runRemaining = async () => {
    for (const item of remaining) await run(item)
  }
  await Promise.all(Array.from({ length: limit }, runRemaining))
}
