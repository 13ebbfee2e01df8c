const depthOf = (state: unknown) => Number((state as { depth?: number } | null)?.depth ?? 0)

/**
 * Keeps the browser's history as deep as the page list. The list is the truth: it changes at once, and
 * the history follows step by step, since a step back takes effect only with its `popstate`. Whoever
 * presses back makes the history shallower than the list, and `leaveTo` closes the pages above.
 *
 * Answers the function to call whenever the list has changed.
 */
export function mirrorHistory(depth: () => number, leaveTo: (depth: number) => void) {
  let at = depthOf(history.state)
  let moving = false
  let planned = false

  function follow() {
    planned = false
    const wanted = depth()
    if (moving || at === wanted) return
    if (at > wanted) {
      moving = true
      history.go(wanted - at)
    }
    while (at < wanted) history.pushState({ depth: ++at }, '')
  }

  addEventListener('popstate', ({ state }) => {
    const asked = moving
    moving = false
    at = depthOf(state)
    if (!asked && at < depth()) leaveTo(at)
    follow()
  })

  // A page that closes and opens the next one in the same moment needs no step at all.
  return () => {
    if (!planned) queueMicrotask(follow)
    planned = true
  }
}
