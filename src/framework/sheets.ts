/**
 * What lies over a page and is not leaving already. A part of the page that does so at times has
 * `data-sheet` then.
 */
const SHEETS = '.van-popup:not(.van-toast, [class*="-leave-"]), [data-sheet]'

const isSeen = (sheet: Element) => !!sheet.getClientRects().length
const levelOf = (sheet: Element) => Number(getComputedStyle(sheet).zIndex) || 0

/** What says no to a dialog, or that it was read; every other sheet goes with a tap beside it. */
const wayOut = (sheet: Element) =>
  sheet.querySelector<HTMLElement>('.van-dialog__cancel') ??
  sheet.querySelector<HTMLElement>('.van-dialog__confirm') ??
  (sheet.previousElementSibling as HTMLElement | null)

/** Leaves the topmost sheet, picture or dialog over the page; false when there is none. */
export function leaveSheet(): boolean {
  const sheets = [...document.querySelectorAll(SHEETS)].filter(isSeen)
  const top = sheets.sort((a, b) => levelOf(a) - levelOf(b)).at(-1)
  const way = top && wayOut(top)
  way?.click()
  return !!way
}
