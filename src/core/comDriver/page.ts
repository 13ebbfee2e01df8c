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
  for (let above = element.parentElement; above; above = above.parentElement)
    if (above.matches(selector)) path.push(above)
  return path.length ? path : element
}
