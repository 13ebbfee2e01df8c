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
 * - When a page has opened or closed, the caller must call the returned function, which adjusts the history.
 * - When the user presses back, `closePagesAbove` must go back within the visible page, or close the pages above the
 *   new depth of the history.
 */
export function syncHistoryWithPages(
  wantedDepth: () => number,
  closePagesAbove: (depth: number) => void,
) {
  if (!history.state) history.replaceState({ depth: 0 }, '')
  let currentDepth = currentEntryDepth()
  /** The depth up to which the history can go forward after the user has pressed back, otherwise 0. */
  let forwardLimit = 0
  /** How many entries the running `history.go` moves, negative for moves back. 0 while nothing moves. */
  let pendingSteps = 0
  let popstateTimer: ReturnType<typeof setTimeout>
  let isAdjustmentScheduled = false

  function adjustHistoryToPages() {
    isAdjustmentScheduled = false
    if (pendingSteps) return
    const newDepth = wantedDepth()
    const mustGoBack = newDepth < currentDepth
    // Going forward reuses old entries. The back key would skip new entries that are added without a tap.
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

  // Waits until the current code has run: if one page replaces another, the history can stay as it is.
  function scheduleHistoryAdjustment() {
    if (!isAdjustmentScheduled) queueMicrotask(adjustHistoryToPages)
    isAdjustmentScheduled = true
  }

  addEventListener('popstate', ({ state }) => {
    if (!state) {
      // The URL's hash has changed, or `history.go` has reached an entry that an older client version created.
      history.replaceState({ depth: currentDepth + pendingSteps }, '')
      const hasHashChanged = !pendingSteps
      if (hasHashChanged) return
    }
    const depthBefore = currentDepth
    currentDepth = currentEntryDepth()
    const movedSteps = currentDepth - depthBefore
    // If the user presses back while the client moves forward, `movedSteps` is negative and `pendingSteps` positive.
    const isOwnMove = movedSteps * pendingSteps > 0
    endHistoryMove()
    if (isOwnMove) return
    forwardLimit = depthBefore
    const hasGoneBack = movedSteps < 0
    if (hasGoneBack && currentDepth < wantedDepth()) closePagesAbove(currentDepth)
  })
  return scheduleHistoryAdjustment
}
