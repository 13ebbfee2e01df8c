const depthOf = (state: unknown) => Number((state as { depth?: number } | null)?.depth ?? 0)

/**
 * Keeps the browser history as deep as the list of open pages (`wantedDepth`), so that the back key closes a page.
 *
 * The list changes at once. The history follows later, since `history.go` takes effect only with its `popstate` event.
 * If the user presses back, the history becomes shallower than the list, and `closePagesAbove` has to close the pages
 * above that depth.
 *
 * Returns a function that must be called whenever the list has changed.
 */
export function syncHistoryWithPages(
  wantedDepth: () => number,
  closePagesAbove: (depth: number) => void,
) {
  if (!history.state) history.replaceState({ depth: 0 }, '')
  let currentDepth = depthOf(history.state)
  /** The depth that the history had when the user pressed back; 0 after the history was adjusted. */
  let depthAtBackKey = 0
  /** The number of steps that the history still has to go; negative for steps back. */
  let pendingSteps = 0
  let popstateTimer: ReturnType<typeof setTimeout>
  let isScheduled = false

  function adjustHistory() {
    isScheduled = false
    if (pendingSteps) return
    const newDepth = wantedDepth()
    // Pressing back does not delete the history entry. If back has only closed a dialog, the history goes forward to the
    // same entry again. A new entry would not help: browsers skip entries that were added without a tap, so the next
    // press of the back key would leave the client.
    const deepestEntry = Math.max(currentDepth, depthAtBackKey)
    const existingDepth = Math.min(newDepth, deepestEntry)
    if (existingDepth !== currentDepth) {
      moveTo(existingDepth)
      return
    }
    while (currentDepth < newDepth) {
      currentDepth++
      history.pushState({ depth: currentDepth }, '')
    }
    depthAtBackKey = 0
  }

  function moveTo(depth: number) {
    pendingSteps = depth - currentDepth
    // The entry may no longer exist. Then no `popstate` arrives, and the timer ends the move.
    if (pendingSteps > 0) popstateTimer = setTimeout(endMove, 1000)
    history.go(pendingSteps)
  }

  // Several changes at the same moment lead to a single adjustment. For example, if one page closes and another one opens,
  // the history can stay as it is.
  function scheduleAdjustment() {
    if (!isScheduled) queueMicrotask(adjustHistory)
    isScheduled = true
  }

  function endMove() {
    clearTimeout(popstateTimer)
    pendingSteps = 0
    depthAtBackKey = 0
    scheduleAdjustment()
  }

  addEventListener('popstate', ({ state }) => {
    if (!state) {
      history.replaceState({ depth: currentDepth + pendingSteps }, '')
      // If the client has not moved the history itself, the hash of the address has changed. The user has not pressed
      // back, so no page closes. Otherwise, the entry comes from an older version of the client.
      if (!pendingSteps) return
    }
    const depthBefore = currentDepth
    currentDepth = depthOf(history.state)
    const hasGoneBack = currentDepth < depthBefore
    const hasGoneForward = currentDepth > depthBefore
    // The user may press back while the client moves the history forward. The direction tells whose step this was.
    const isOwnMove = (hasGoneBack && pendingSteps < 0) || (hasGoneForward && pendingSteps > 0)
    endMove()
    if (isOwnMove) return
    depthAtBackKey = depthBefore
    if (hasGoneBack && currentDepth < wantedDepth()) closePagesAbove(currentDepth)
  })
  return scheduleAdjustment
}
