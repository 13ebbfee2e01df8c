/** What lies over a page; a part of the page that does so at times has `data-sheet` then. */
const SHEETS = '.van-popup--bottom, .van-image-preview, [data-sheet]'

/** Leaves the sheet or picture that lies over the page, as a tap beside it does; false when there is none. */
export function leaveSheet(): boolean {
  const sheets = [...document.querySelectorAll(SHEETS)]
  const top = sheets.filter((sheet) => sheet.getClientRects().length).at(-1)
  const beside = top?.previousElementSibling as HTMLElement | null | undefined
  beside?.click()
  return !!beside
}
