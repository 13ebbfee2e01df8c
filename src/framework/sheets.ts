/**
 * Selects the sheets, i.e. Vant's popups, dialogs and pictures. Closed ones also match, but are not visible. The footer
 * of a bill also covers the page while its keypad is open. Such elements have the attribute `data-sheet` during that
 * time.
 */
const SHEETS = '.van-popup:not(.van-toast):not([class*="-leave-"]), [data-sheet]'

const isVisible = (sheet: Element) => !!sheet.getClientRects().length
const zIndexOf = (sheet: Element) => Number(getComputedStyle(sheet).zIndex) || 0

/**
 * The element that has to be clicked to close a sheet. In a dialog, this is the cancel button or, if there is none, the
 * confirm button. For other sheets, it is the element before the sheet, e.g. the overlay.
 */
function findCloseElement(sheet: Element) {
  // If a dialog has both buttons, this finds the cancel button, which comes first.
  const button = sheet.querySelector<HTMLElement>('.van-dialog__cancel, .van-dialog__confirm')
  const overlay = sheet.previousElementSibling as HTMLElement | null
  return button ?? overlay
}

/** The element that has to be clicked to close the topmost sheet; undefined if no sheet is open. */
function findCloseElementOfTopSheet() {
  const sheets = [...document.querySelectorAll(SHEETS)].filter(isVisible)
  const top = sheets.sort((a, b) => zIndexOf(a) - zIndexOf(b)).at(-1)
  return top && findCloseElement(top)
}

export const isSheetOpen = () => !!findCloseElementOfTopSheet()

export function closeTopSheet(): boolean {
  const closeElement = findCloseElementOfTopSheet()
  closeElement?.click()
  return !!closeElement
}

/** Calls `onChange` when the first sheet (popup or dialog) opens and when the last one has closed. */
export function watchSheets(onChange: () => void) {
  // Vant sets a class on the body while any sheet is open.
  new MutationObserver(onChange).observe(document.body, { attributeFilter: ['class'] })
}
