import { markRaw, type Component as ViewComponent } from 'vue'
import type { ComponentDescription } from './pageTable'

export type ScreenLoader = () => Promise<{ default: ViewComponent }>

type Registry = Record<string, ScreenLoader>

/** Which tag is which screen component. The code comes with the first page that needs it. */
const screenRegistry: Registry = {}
let findOthers: () => Promise<{ registry: Registry }>

/** Start-up says what the first page shows, and where all others are told. */
export function registerScreens(first: Registry, others: typeof findOthers) {
  Object.assign(screenRegistry, first)
  findOthers = others
}

export const loadRegistry = async () =>
  void Object.assign(screenRegistry, (await findOthers()).registry)

/** A component of a page, ready to be drawn. */
export interface ScreenPart {
  component: ViewComponent
  param: ComponentDescription['param']
}

export const isRegistered = ({ param }: ComponentDescription) =>
  Object.hasOwn(screenRegistry, param.type)

/** Loads the components of a page; a tag that nobody has registered is left out. */
export async function loadScreens(components: ComponentDescription[]): Promise<ScreenPart[]> {
  if (!components.every(isRegistered)) await loadRegistry()
  return Promise.all(
    components.filter(isRegistered).map(async ({ param }) => ({
      component: markRaw((await screenRegistry[param.type]()).default),
      param,
    })),
  )
}
