import { shallowReactive } from 'vue'
import { cancelWaitingTaps } from '@/core/appDriver'
import type { PageView } from '@/core/lxapp'
import { syncHistoryWithPages } from './history'
import type { PageForm } from './pageForm'
import { isSheetOpen, closeTopSheet, watchSheets } from './sheets'
import { ignoreTapsUntilDrawn, ignoreTapsBriefly } from './taps'

/** The open pages, lowest first. Only the last one is visible; the others stay as they were left. */
export const openPages = shallowReactive<PageForm[]>([])

export const isOnTop = (form: unknown) => openPages.at(-1) === form

export const isBelowOtherPage = (form: unknown) => openPages.slice(0, -1).includes(form as PageForm)

let updateHistory = () => {}

/** Closes all pages above `openPages[lastIndexToKeep]`, topmost first. */
export function leavePages(lastIndexToKeep = 0) {
  const pagesAbove = openPages.slice(lastIndexToKeep + 1)
  for (const form of pagesAbove.reverse()) form.leave()
}

/**
 * Goes back within the visible page: closes a popup or dialog, or lets the page return to its previous view. Returns
 * false if neither is possible. Then the caller has to close the page.
 */
function goBackWithinPage() {
  if (closeTopSheet()) return true
  // A component responds to this event only if it has returned to its previous view.
  const responses = openPages.at(-1)?.sendEvent('showBack') ?? []
  return responses.length > 0
}

/**
 * How many entries the browser history needs: one for each page above the first page, or one for a dialog on the first
 * page. Each press of the back key uses up one entry.
 */
function wantedHistoryDepth() {
  const pagesAboveFirst = openPages.length - 1
  if (pagesAboveFirst > 0) return pagesAboveFirst
  return isSheetOpen() ? 1 : 0
}

/** Goes back within the visible page, or else closes all pages above `openPages[lastIndexToKeep]`. */
function onBackKey(lastIndexToKeep: number) {
  const hasGoneBack = goBackWithinPage()
  if (!hasGoneBack) leavePages(lastIndexToKeep)
}

/**
 * Makes the back key of the phone or browser close the topmost page or dialog. The browser history has an entry for
 * each open page for this purpose.
 */
export function closePagesOnBackKey() {
  updateHistory = syncHistoryWithPages(wantedHistoryDepth, onBackKey)
  watchSheets(updateHistory)
  // After a reload, only the first page is open. This goes back to its history entry.
  updateHistory()
}

export function addPage(form: PageForm) {
  openPages.push(form)
  cancelWaitingTaps()
  ignoreTapsBriefly()
  ignoreTapsUntilDrawn()
  updateHistory()
}

export function removePage(form: PageForm) {
  const index = openPages.indexOf(form)
  if (index < 0) return
  const wasVisible = index === openPages.length - 1
  openPages.splice(index, 1)
  cancelWaitingTaps()
  if (wasVisible) ignoreTapsBriefly()
  updateHistory()
}

export const mainView: PageView = {
  get pages() {
    return openPages.map((form) => form.param.page ?? '')
  },
  back() {
    if (goBackWithinPage()) return true
    const previousIndex = openPages.length - 2
    if (previousIndex < 0) return false
    leavePages(previousIndex)
    return true
  },
}
