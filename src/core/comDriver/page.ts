import type { ComponentPublicInstance } from 'vue'
import { lxapp } from '../lxapp'

export const app = lxapp

/** Whether a page with this name is open. Other pages may cover it. */
export const checkPageOpened = (name: string) => lxapp.view.main.pages.includes(name)

export const nextTick = (component: ComponentPublicInstance) => component.$nextTick()

/** Returns all ancestors of an element that match the selector. If there are none, returns the element itself. */
export function domPath(element: Element, selector: string): Element | Element[] {
  const found: Element[] = []
  for (let ancestor = element.parentElement; ancestor; ancestor = ancestor.parentElement)
    if (ancestor.matches(selector)) found.push(ancestor)
  return found.length ? found : element
}
