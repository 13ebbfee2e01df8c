import { shallowReactive } from 'vue'
import { cancelWaitingTaps } from '@/core/appDriver'
import type { PageView } from '@/core/lxapp'
import { syncHistoryWithPages } from './history'
import type { PageForm } from './pageForm'
import { isSheetOpen, closeTopSheet, watchSheets } from './sheets'
import { ignoreTapsUntilDrawn, ignoreTapsBriefly } from './taps'

/** The open pages, lowest first. Only the last one is visible; the others stay as they were left. */
export const openPages = shallowReactive<PageForm[]>([])

/** Whether a page is the visible one. */
export const isOnTop = (form: unknown) => openPages.at(-1) === form

/** Whether a page is open, but below another page. */
export const isBelowOtherPage = (form: unknown) =>
  openPages.slice(0, -1).some((page) => page === form)

let updateHistory = () => {}

/** Leaves all pages above the one with index `lowest`, topmost first. */
export function leavePages(lowest = 0) {
  for (const form of openPages.slice(lowest + 1).reverse()) form.leave()
}

/**
 * Tries to go back within the visible page: closes a popup or dialog, or lets the page undo a step. Returns false if
 * neither is possible. Then the caller has to close the page.
 */
function goBackWithinPage() {
  if (closeTopSheet()) return true
  // A component responds to this event only if it has undone a step.
  const responses = openPages.at(-1)?.sendEvent('showBack') ?? []
  return responses.length > 0
}

/**
 * How deep the browser history should be: one entry for each page above the first. A dialog over the first page needs an
 * entry too. Otherwise the back key would leave the client.
 */
function wantedHistoryDepth() {
  if (openPages.length > 1) return openPages.length - 1
  return isSheetOpen() ? 1 : 0
}

/**
 * Connects the open pages with the browser history. After a reload, only the first page is open, so the history goes back
 * to its first entry.
 */
export function closePagesOnBackKey() {
  const onBackKey = (depth: number) => {
    if (!goBackWithinPage()) leavePages(depth)
  }
  updateHistory = syncHistoryWithPages(wantedHistoryDepth, onBackKey)
  watchSheets(updateHistory)
  updateHistory()
}

export function addPage(form: PageForm) {
  openPages.push(form)
  cancelWaitingTaps()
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
    const pageCount = openPages.length
    if (goBackWithinPage()) return true
    if (pageCount < 2) return false
    leavePages(pageCount - 2)
    return true
  },
}
