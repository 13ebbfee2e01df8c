const depthOf = (state: unknown) => Number((state as { depth?: number } | null)?.depth ?? 0)

/**
 * Keeps the browser's history as deep as the page list. The list is the truth: it changes at once, and
 * the history follows step by step, since a step back takes effect only with its `popstate`. Whoever
 * presses back makes the history shallower than the list, and `leaveTo` closes what is above.
 *
 * Answers the function to call whenever the list has changed.
 */
export function mirrorHistory(depth: () => number, closePagesAbove: (depth: number) => void) {
  if (!history.state) history.replaceState({ depth: 0 }, '')
  let currentDepth = depthOf(history.state)
  /** Where back was pressed, until the history has followed. */
  let depthAtBackKey = 0
  /** The steps that are under way. */
  let pendingSteps = 0
  let popstateTimer: ReturnType<typeof setTimeout>
  let isScheduled = false

  function adjustHistory() {
    isScheduled = false
    if (pendingSteps) return
    const wanted = depth()
    // Where a press closed less than a page, the entry that it left is taken again: browsers skip those that a page
    // adds without a tap, and the next press would leave the client.
    pendingSteps = Math.min(wanted, Math.max(currentDepth, depthAtBackKey)) - currentDepth
    // Where nothing lies ahead, no `popstate` comes.
    if (pendingSteps > 0) popstateTimer = setTimeout(endMove, 1000)
    if (pendingSteps) return history.go(pendingSteps)
    while (currentDepth < wanted) history.pushState({ depth: ++currentDepth }, '')
    depthAtBackKey = 0
  }

  // A page that closes and opens the next one in the same moment needs no step at all.
  function scheduleAdjustment() {
    if (!isScheduled) queueMicrotask(adjustHistory)
    isScheduled = true
  }

  function endMove() {
    clearTimeout(popstateTimer)
    pendingSteps = depthAtBackKey = 0
    scheduleAdjustment()
  }

  addEventListener('popstate', ({ state }) => {
    if (!state) {
      history.replaceState({ depth: currentDepth + pendingSteps }, '')
      // A changed hash has added the entry: that is nobody's way back. One that the page has gone to is the first of a
      // client before an update, which left it without a state.
      if (!pendingSteps) return
    }
    const depthBefore = currentDepth
    currentDepth = depthOf(history.state)
    // Back may be pressed while the history goes forward again.
    const isOwnMove = (currentDepth - depthBefore) * pendingSteps > 0
    endMove()
    if (isOwnMove) return
    depthAtBackKey = depthBefore
    if (currentDepth < Math.min(depthBefore, depth())) closePagesAbove(currentDepth)
  })
  return scheduleAdjustment
}
