import type { ComponentPublicInstance } from 'vue'
import { lxapp } from '../lxapp'

export const app = lxapp

/** Whether a page of this name is open, seen or not. */
export const checkPageOpened = (name: string) => lxapp.view.main.pages.includes(name)

/** Settles after the component has been drawn again. */
export const nextTick = (component: ComponentPublicInstance) => component.$nextTick()

/** The elements above one that match a selector; the element itself when none does. */
export function domPath(element: Element, selector: string): Element | Element[] {
  const path: Element[] = []
  for (let ancestor = element.parentElement; ancestor; ancestor = ancestor.parentElement)
    if (ancestor.matches(selector)) path.push(ancestor)
  return path.length ? path : element
}
