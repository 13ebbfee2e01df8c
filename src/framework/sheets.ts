/**
 * What lies over a page and is not leaving already. A part of the page that does so at times has
 * `data-sheet` then.
 */
const SHEETS = '.van-popup:not(.van-toast):not([class*="-leave-"]), [data-sheet]'

const isSeen = (sheet: Element) => !!sheet.getClientRects().length
const levelOf = (sheet: Element) => Number(getComputedStyle(sheet).zIndex) || 0

/** What says no to a dialog, or that it was read; every other sheet goes with a tap beside it. */
const wayOut = (sheet: Element) =>
  sheet.querySelector<HTMLElement>('.van-dialog__cancel') ??
  sheet.querySelector<HTMLElement>('.van-dialog__confirm') ??
  (sheet.previousElementSibling as HTMLElement | null)

/** What takes the topmost sheet, picture or dialog off the page; nothing when there is none. */
function topWayOut() {
  const sheets = [...document.querySelectorAll(SHEETS)].filter(isSeen)
  const top = sheets.sort((a, b) => levelOf(a) - levelOf(b)).at(-1)
  return top && wayOut(top)
}

export const hasSheet = () => !!topWayOut()

/** Leaves what lies topmost over the page; false when there is nothing. */
export function leaveSheet(): boolean {
  const way = topWayOut()
  way?.click()
  return !!way
}

/** Calls when the first sheet has come or the last one has gone: the widget kit marks the body meanwhile. */
export const watchSheets = (changed: () => void) =>
  new MutationObserver(changed).observe(document.body, { attributeFilter: ['class'] })
