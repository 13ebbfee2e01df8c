/** The state stored in each entry of the browser history. `depth` is the number of entries before this one. */
type EntryState = { depth?: number } | null

/** If a move forward causes no `popstate` event within this time (ms), there was no entry to move to. */
const POPSTATE_TIMEOUT = 1000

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
   * How far the history can go forward after the user has pressed back: the browser still has the entries up to the
   * earlier depth. 0 if there is nothing to go forward to.
   */
  let forwardLimit = 0
  /** The number of entries by which the running `history.go` moves, negative for moves back. 0 while nothing moves. */
  let pendingSteps = 0
  let popstateTimer: ReturnType<typeof setTimeout>
  let isAdjustmentScheduled = false

  function adjustHistoryToPages() {
    isAdjustmentScheduled = false
    if (pendingSteps) return
    const newDepth = wantedDepth()
    const mustGoBack = newDepth < currentDepth
    // If the back key has only closed a dialog, the history goes forward again instead of getting a new entry.
    // Browsers skip entries that were added without a tap, so the next back key would leave the client.
    const forwardDepth = Math.min(newDepth, forwardLimit)
    const canGoForward = forwardDepth > currentDepth
    if (mustGoBack) moveHistoryTo(newDepth)
    else if (canGoForward) moveHistoryTo(forwardDepth)
    else {
      addHistoryEntriesUpTo(newDepth)
      forwardLimit = 0
    }
  }

  function addHistoryEntriesUpTo(depth: number) {
    while (currentDepth < depth) {
      currentDepth++
      history.pushState({ depth: currentDepth }, '')
    }
  }

  function moveHistoryTo(depth: number) {
    pendingSteps = depth - currentDepth
    const mayLackEntry = pendingSteps > 0
    if (mayLackEntry) popstateTimer = setTimeout(endHistoryMove, POPSTATE_TIMEOUT)
    history.go(pendingSteps)
  }

  function endHistoryMove() {
    clearTimeout(popstateTimer)
    pendingSteps = 0
    forwardLimit = 0
    scheduleHistoryAdjustment()
  }

  // Waits for all changes of this moment: if one page replaces another, the history can stay as it is.
  function scheduleHistoryAdjustment() {
    if (!isAdjustmentScheduled) queueMicrotask(adjustHistoryToPages)
    isAdjustmentScheduled = true
  }

  addEventListener('popstate', ({ state }) => {
    if (!state) {
      // The hash of the URL has changed, or `history.go` has led to an entry of an older client version.
      history.replaceState({ depth: currentDepth + pendingSteps }, '')
      const hasHashChanged = !pendingSteps
      if (hasHashChanged) return
    }
    const depthBefore = currentDepth
    currentDepth = currentEntryDepth()
    const movedSteps = currentDepth - depthBefore
    // If the user presses back while the client moves forward, the two numbers have opposite signs.
    const isOwnMove = movedSteps * pendingSteps > 0
    endHistoryMove()
    if (isOwnMove) return
    forwardLimit = depthBefore
    const hasGoneBack = movedSteps < 0
    if (hasGoneBack && currentDepth < wantedDepth()) closePagesAbove(currentDepth)
  })
  return scheduleHistoryAdjustment
}
