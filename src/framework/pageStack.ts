import { shallowReactive } from 'vue'
import { cancelWaitingTaps } from '@/core/appDriver'
import type { PageView } from '@/core/lxapp'
import { mirrorHistory } from './history'
import type { PageForm } from './pageForm'
import { hasSheet, closeTopSheet, watchSheets } from './sheets'
import { notePageChange } from './taps'

/** The open pages, the lowest first; the last one is seen, the others wait under it as they were left. */
export const openPages = shallowReactive<PageForm[]>([])

/** Whether a page is the one that is seen. */
export const isOnTop = (form: unknown) => openPages.at(-1) === form

/** Whether another page lies over it. */
export const isCovered = (form: unknown) => openPages.slice(0, -1).some((page) => page === form)

let updateHistory = () => {}

/** Leaves the pages above one, the highest first. */
export function leavePages(lowest = 0) {
  for (const form of openPages.slice(lowest + 1).reverse()) form.leave()
}

/** What a step back undoes before it leaves the page: what lies over it, then a step within it. */
const undoWithinPage = () => closeTopSheet() || !!openPages.at(-1)?.sendEvent('showBack').length

/** Starts with the first page; after a reload the history goes back to where it began. */
export function startHistory() {
  updateHistory = mirrorHistory(
    // What lies over the first page takes a step, too: else back would lead out of the client.
    () => (openPages.length > 1 ? openPages.length - 1 : +hasSheet()),
    (depth) => undoWithinPage() || leavePages(depth),
  )
  watchSheets(updateHistory)
  updateHistory()
}

export function addPage(form: PageForm) {
  openPages.push(form)
  cancelWaitingTaps()
  notePageChange(true)
  updateHistory()
}

export function removePage(form: PageForm) {
  const index = openPages.indexOf(form)
  if (index < 0) return
  openPages.splice(index, 1)
  cancelWaitingTaps()
  if (index === openPages.length) notePageChange()
  updateHistory()
}

export const mainView: PageView = {
  get pages() {
    return openPages.map((form) => form.param.page ?? '')
  },
  back() {
    const { length } = openPages
    if (undoWithinPage()) return true
    leavePages(Math.max(length - 2, 0))
    return length > 1
  },
}
