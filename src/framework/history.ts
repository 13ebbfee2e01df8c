const depthOf = (state: unknown) => Number((state as { depth?: number } | null)?.depth ?? 0)

/**
 * Keeps the browser's history as deep as the page list. The list is the truth: it changes at once, and
 * the history follows step by step, since a step back takes effect only with its `popstate`. Whoever
 * presses back makes the history shallower than the list, and `leaveTo` closes what is above.
 *
 * Answers the function to call whenever the list has changed.
 */
export function mirrorHistory(depth: () => number, leaveTo: (depth: number) => void) {
  let at = depthOf(history.state)
  /** Where back was pressed, until the history has followed. */
  let pressedAt = 0
  let moving = false
  let planned = false

  function follow() {
    planned = false
    if (moving) return
    const wanted = depth()
    // Where a press closed less than a page, the entry that it left is taken again: browsers skip those that a page
    // adds without a tap, and the next press would leave the client.
    const steps = Math.min(wanted, Math.max(at, pressedAt)) - at
    moving = steps < 0
    if (steps) return history.go(steps)
    while (at < wanted) history.pushState({ depth: ++at }, '')
    pressedAt = 0
  }

  // A page that closes and opens the next one in the same moment needs no step at all.
  function plan() {
    if (!planned) queueMicrotask(follow)
    planned = true
  }

  addEventListener('popstate', ({ state }) => {
    pressedAt = moving ? 0 : at
    moving = false
    at = depthOf(state)
    if (at < Math.min(pressedAt, depth())) leaveTo(at)
    plan()
  })
  return plan
}
