const depthOf = (state: unknown) => Number((state as { depth?: number } | null)?.depth ?? 0)

/**
 * Keeps the browser's history as deep as the page list. The list is the truth: it changes at once, and
 * the history follows step by step, since a step back takes effect only with its `popstate`. Whoever
 * presses back makes the history shallower than the list, and `leaveTo` closes what is above.
 *
 * Answers the function to call whenever the list has changed.
 */
export function mirrorHistory(depth: () => number, leaveTo: (depth: number) => void) {
  if (!history.state) history.replaceState({ depth: 0 }, '')
  let at = depthOf(history.state)
  /** Where back was pressed, until the history has followed. */
  let pressedAt = 0
  /** The steps that are under way. */
  let moving = 0
  let patience: ReturnType<typeof setTimeout>
  let planned = false

  function follow() {
    planned = false
    if (moving) return
    const wanted = depth()
    // Where a press closed less than a page, the entry that it left is taken again: browsers skip those that a page
    // adds without a tap, and the next press would leave the client.
    moving = Math.min(wanted, Math.max(at, pressedAt)) - at
    // Where nothing lies ahead, no `popstate` comes.
    if (moving > 0) patience = setTimeout(arrive, 1000)
    if (moving) return history.go(moving)
    while (at < wanted) history.pushState({ depth: ++at }, '')
    pressedAt = 0
  }

  // A page that closes and opens the next one in the same moment needs no step at all.
  function plan() {
    if (!planned) queueMicrotask(follow)
    planned = true
  }

  function arrive() {
    clearTimeout(patience)
    moving = pressedAt = 0
    plan()
  }

  addEventListener('popstate', ({ state }) => {
    if (!state) {
      history.replaceState({ depth: at + moving }, '')
      // A changed hash has added the entry: that is nobody's way back. One that the page has gone to is the first of a
      // client before an update, which left it without a state.
      if (!moving) return
    }
    const from = at
    at = depthOf(history.state)
    // Back may be pressed while the history goes forward again.
    const isOurs = (at - from) * moving > 0
    arrive()
    if (isOurs) return
    pressedAt = from
    if (at < Math.min(from, depth())) leaveTo(at)
  })
  return plan
}
