const asked = new WeakMap<object, object>()

/**
 * Hands an answer on, unless something newer has been asked for the same `place` by then: in whatever
 * order answers come, the last choice stands.
 */
export async function takeLatest<Answer>(
  place: object,
  answer: Promise<Answer>,
  take: (answer: Answer) => void,
) {
  // Several may wait for one and the same answer.
  const question = {}
  asked.set(place, question)
  const came = await answer
  if (asked.get(place) === question) take(came)
}

/** Nothing that is still to come for a place is wanted any more. */
export const forgetAsked = (place: object) => void asked.delete(place)

/**
 * Asks for each of many things, a few at a time: more would hold each other up, and what the operator
 * does meanwhile.
 */
export async function askEach<Item>(
  items: Item[],
  ask: (item: Item) => Promise<unknown>,
  atOnce = 6,
) {
  const left = items.values()
  const askNext = async () => {
    for (const item of left) await ask(item)
  }
  await Promise.all(Array.from({ length: atOnce }, askNext))
}
