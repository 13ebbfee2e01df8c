import type { ComponentPublicInstance } from 'vue'
import { lxapp } from '../lxapp'

export const app = lxapp

/** Whether a page with this name is open, on top or below other pages. */
export const checkPageOpened = (name: string) => lxapp.view.main.pages.includes(name)

/** Resolves after the component has been rendered again. */
export const nextTick = (component: ComponentPublicInstance) => component.$nextTick()

/** All ancestors of an element that match the selector, or the element itself if none does. */
export function domPath(element: Element, selector: string): Element | Element[] {
  const path: Element[] = []
  for (let ancestor = element.parentElement; ancestor; ancestor = ancestor.parentElement)
    if (ancestor.matches(selector)) path.push(ancestor)
  return path.length ? path : element
}
