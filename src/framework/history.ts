/** The state that this file stores in each entry of the browser history. The first entry has depth 0. */
type EntryState = { depth?: number } | null

function currentEntryDepth() {
  const state = history.state as EntryState
  return Number(state?.depth ?? 0)
}

/**
 * Keeps the browser history as deep as the stack of open pages (`wantedDepth`), so that the back key closes a page.
 *
 * - If a page opens or closes, the history is adjusted a moment later.
 * - If the user presses back, the history becomes shallower than the page stack. Then `closePagesAbove` has to close
 *   the pages above that depth.
 *
 * Returns a function that must be called whenever a page has opened or closed.
 */
export function syncHistoryWithPages(
  wantedDepth: () => number,
  closePagesAbove: (depth: number) => void,
) {
  if (!history.state) history.replaceState({ depth: 0 }, '')
  let currentDepth = currentEntryDepth()
  /**
   * The depth before the user pressed back. The browser still keeps the entries up to this depth, so the history can go
   * forward to them. 0 if there are none.
   */
  let depthBeforeBackKey = 0
  /**
   * The steps of a running `history.go`, which ends with a `popstate` event. Negative for steps back, 0 if none runs.
   */
  let pendingSteps = 0
  let popstateTimer: ReturnType<typeof setTimeout>
  let isAdjustmentScheduled = false

  function adjustHistoryToPages() {
    isAdjustmentScheduled = false
    if (pendingSteps) return
    const newDepth = wantedDepth()
    // The back key needs an entry that it can use up. If it has closed a dialog but no page, the history goes forward
    // to the old entry again. A new entry would not help: browsers skip entries that were added without a tap, so the
    // next press of the back key would leave the client.
    const deepestOldEntry = Math.max(currentDepth, depthBeforeBackKey)
    const reachableDepth = Math.min(newDepth, deepestOldEntry)
    if (reachableDepth !== currentDepth) {
      moveHistoryTo(reachableDepth)
      return
    }
    addEntriesUpTo(newDepth)
    depthBeforeBackKey = 0
  }

  function addEntriesUpTo(depth: number) {
    while (currentDepth < depth) {
      currentDepth++
      history.pushState({ depth: currentDepth }, '')
    }
  }

  function moveHistoryTo(depth: number) {
    pendingSteps = depth - currentDepth
    // The browser may have dropped the entries ahead of the current one. Then no `popstate` event arrives.
    const mayLackPopstate = pendingSteps > 0
    if (mayLackPopstate) popstateTimer = setTimeout(endHistoryMove, 1000)
    history.go(pendingSteps)
  }

  function endHistoryMove() {
    clearTimeout(popstateTimer)
    pendingSteps = 0
    depthBeforeBackKey = 0
    scheduleHistoryAdjustment()
  }

  // Several changes at the same moment lead to a single adjustment. For example, if one page closes and another one
  // opens, the history can stay as it is.
  function scheduleHistoryAdjustment() {
    if (!isAdjustmentScheduled) queueMicrotask(adjustHistoryToPages)
    isAdjustmentScheduled = true
  }

  addEventListener('popstate', ({ state }) => {
    if (!state) {
      // An entry without a state has one of two causes:
      // - The hash of the address has changed. The user has not pressed back, so no page closes.
      // - `history.go` has led to an entry that an older version of the client has added.
      history.replaceState({ depth: currentDepth + pendingSteps }, '')
      const hasHashChanged = !pendingSteps
      if (hasHashChanged) return
    }
    const depthBefore = currentDepth
    currentDepth = currentEntryDepth()
    const hasGoneBack = currentDepth < depthBefore
    const hasGoneForward = currentDepth > depthBefore
    // The user may press back while the client moves the history forward. The direction tells whose step this was.
    const isOwnMove = (hasGoneBack && pendingSteps < 0) || (hasGoneForward && pendingSteps > 0)
    endHistoryMove()
    if (isOwnMove) return
    depthBeforeBackKey = depthBefore
    if (hasGoneBack && currentDepth < wantedDepth()) closePagesAbove(currentDepth)
  })
  return scheduleHistoryAdjustment
}
