/**
 * What lies over a page and is not leaving already. A part of the page that does so at times has
 * `data-sheet` then.
 */
const SHEETS = '.van-popup:not(.van-toast):not([class*="-leave-"]), [data-sheet]'

const isVisible = (sheet: Element) => !!sheet.getClientRects().length
const zIndexOf = (sheet: Element) => Number(getComputedStyle(sheet).zIndex) || 0

/** What says no to a dialog, or that it was read; every other sheet goes with a tap beside it. */
const closerOf = (sheet: Element) =>
  sheet.querySelector<HTMLElement>('.van-dialog__cancel') ??
  sheet.querySelector<HTMLElement>('.van-dialog__confirm') ??
  (sheet.previousElementSibling as HTMLElement | null)

/** What takes the topmost sheet, picture or dialog off the page; nothing when there is none. */
function topCloser() {
  const sheets = [...document.querySelectorAll(SHEETS)].filter(isVisible)
  const top = sheets.sort((a, b) => zIndexOf(a) - zIndexOf(b)).at(-1)
  return top && closerOf(top)
}

export const hasSheet = () => !!topCloser()

/** Leaves what lies topmost over the page; false when there is nothing. */
export function closeTopSheet(): boolean {
  const closer = topCloser()
  closer?.click()
  return !!closer
}

/** Calls when the first sheet has come or the last one has gone: the widget kit marks the body meanwhile. */
export const watchSheets = (changed: () => void) =>
  new MutationObserver(changed).observe(document.body, { attributeFilter: ['class'] })
