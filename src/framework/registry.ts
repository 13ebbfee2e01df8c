import { markRaw, type Component as ViewComponent } from 'vue'
import type { ComponentDescription } from './pageTable'

export type ScreenLoader = () => Promise<{ default: ViewComponent }>

/** Which tag is which screen component; start-up fills it. The code comes with the first page that needs it. */
export const screenRegistry: Record<string, ScreenLoader> = {}

/** A component of a page, ready to be drawn. */
export interface ScreenPart {
  component: ViewComponent
  param: ComponentDescription['param']
}

export const isRegistered = ({ param }: ComponentDescription) =>
  Object.hasOwn(screenRegistry, param.type)

/** Loads the components of a page; a tag that nobody has registered is left out. */
export const loadScreens = (components: ComponentDescription[]): Promise<ScreenPart[]> =>
  Promise.all(
    components.filter(isRegistered).map(async ({ param }) => ({
      component: markRaw((await screenRegistry[param.type]()).default),
      param,
    })),
  )
