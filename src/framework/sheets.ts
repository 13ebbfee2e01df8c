/**
 * Everything that covers a page (popups, dialogs, pictures) and is not closing already. An element that covers the page
 * only at times, e.g. the footer of a bill with its keypad, has the attribute `data-sheet` as long as it does.
 */
const SHEETS = '.van-popup:not(.van-toast):not([class*="-leave-"]), [data-sheet]'

const isVisible = (sheet: Element) => !!sheet.getClientRects().length
const zIndexOf = (sheet: Element) => Number(getComputedStyle(sheet).zIndex) || 0

/**
 * What closes a sheet when it is clicked: the cancel button of a dialog, else its confirm button, else the overlay
 * behind the sheet.
 */
const findCloseElement = (sheet: Element) =>
  sheet.querySelector<HTMLElement>('.van-dialog__cancel') ??
  sheet.querySelector<HTMLElement>('.van-dialog__confirm') ??
  (sheet.previousElementSibling as HTMLElement | null)

/** What closes the topmost sheet when it is clicked; undefined if no sheet is open. */
function findTopCloseElement() {
  const sheets = [...document.querySelectorAll(SHEETS)].filter(isVisible)
  const top = sheets.sort((a, b) => zIndexOf(a) - zIndexOf(b)).at(-1)
  return top && findCloseElement(top)
}

export const hasSheet = () => !!findTopCloseElement()

/** Closes the topmost sheet. Returns false if none is open. */
export function closeTopSheet(): boolean {
  const element = findTopCloseElement()
  element?.click()
  return !!element
}

/** Calls `changed` when the first sheet opens or the last one closes. Vant sets a class on the body meanwhile. */
export const watchSheets = (changed: () => void) =>
  new MutationObserver(changed).observe(document.body, { attributeFilter: ['class'] })
