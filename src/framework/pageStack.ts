import { shallowReactive } from 'vue'
import type { PageView } from '@/core/lxapp'
import { mirrorHistory } from './history'
import type { PageForm } from './pageForm'

/** The open pages, the lowest first; the last one is seen, the others wait under it as they were left. */
export const openPages = shallowReactive<PageForm[]>([])

let follow = () => {}

/** Starts with the first page; after a reload the history goes back to where it began. */
export function startHistory() {
  follow = mirrorHistory(
    () => Math.max(openPages.length - 1, 0),
    (depth) =>
      openPages
        .slice(depth + 1)
        .reverse()
        .forEach((form) => form.leave()),
  )
  follow()
}

export function addPage(form: PageForm) {
  openPages.push(form)
  follow()
}

export function removePage(form: PageForm) {
  const place = openPages.indexOf(form)
  if (place >= 0) openPages.splice(place, 1)
  follow()
}

export const mainView: PageView = {
  get pages() {
    return openPages.map((form) => form.param.page ?? '')
  },
  back: () => openPages.at(-1)?.leave(),
}
