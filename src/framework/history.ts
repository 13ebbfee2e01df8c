const depthOf = (state: unknown) => Number((state as { depth?: number } | null)?.depth ?? 0)

/**
 * Keeps the browser history as deep as the list of open pages, so that the back key closes a page.
 *
 * The list changes at once. The history follows later, since `history.go` takes effect only with its `popstate` event.
 * If the user presses back, the history becomes shallower than the list, and `closePagesAbove` has to close the pages
 * above that depth.
 *
 * Returns a function that must be called whenever the list has changed.
 */
export function mirrorHistory(depth: () => number, closePagesAbove: (depth: number) => void) {
  if (!history.state) history.replaceState({ depth: 0 }, '')
  let currentDepth = depthOf(history.state)
  /** The depth at which the user has pressed back; 0 after the history was adjusted. */
  let depthAtBackKey = 0
  /** The number of steps that the history still has to go; negative for steps back. */
  let pendingSteps = 0
  let popstateTimer: ReturnType<typeof setTimeout>
  let isScheduled = false

  function adjustHistory() {
    isScheduled = false
    if (pendingSteps) return
    const wanted = depth()
    // If back has only closed a dialog, the history goes forward to its old entry. A new entry would not do: browsers
    // skip entries that a page adds without a tap, and the next press would leave the client.
    const deepestEntry = Math.max(currentDepth, depthAtBackKey)
    pendingSteps = Math.min(wanted, deepestEntry) - currentDepth
    if (pendingSteps) {
      // If there is no entry to go forward to, no `popstate` arrives.
      if (pendingSteps > 0) popstateTimer = setTimeout(endMove, 1000)
      return history.go(pendingSteps)
    }
    while (currentDepth < wanted) history.pushState({ depth: ++currentDepth }, '')
    depthAtBackKey = 0
  }

  // Adjusts the history after all changes of this moment: if one page closes and another one opens, nothing has to be
  // done.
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
      // An entry without a state was added by a changed hash, and nobody has pressed back. If the history was moving,
      // it is the first entry instead, left by an older version of the client.
      if (!pendingSteps) return
    }
    const depthBefore = currentDepth
    currentDepth = depthOf(history.state)
    // The user may press back while the history goes forward.
    const isOwnMove = (currentDepth - depthBefore) * pendingSteps > 0
    endMove()
    if (isOwnMove) return
    depthAtBackKey = depthBefore
    if (currentDepth < Math.min(depthBefore, depth())) closePagesAbove(currentDepth)
  })
  return scheduleAdjustment
}
