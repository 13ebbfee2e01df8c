import type { InjectionKey } from 'vue'
import type { Form } from './form'

/** Functions that the form of a page calls on its components. A component only implements those it needs. */
export interface ScreenHooks<Data = unknown> {
  /** Called once while the form starts: read the page parameters, set initial values, register listeners. */
  loadDefault?: () => void
  /** Called after every load of page data. Components without a `serverMethod` get no data. */
  showData?: (data?: Data, entry?: PageDataEntry) => void
  /** Called if the component's data could not be loaded. If this function is missing, the page offers a retry. */
  loadFailed?: (entry: PageDataEntry) => void
  /** Adds the component's own parameters to its entry in the page-data request. */
  getUserParam?: (entry: PageDataEntry) => PageDataEntry
  /** Receives the events of `form.sendEvent`. The returned `data` goes back to the sender. */
  receiveEvent?: (name: string, param: FormEventParam) => { data: unknown } | void
  /** Called before the form closes: remove listeners. */
  closeForm?: () => void
  /** Forgets the loaded data, so that the next request starts over. */
  clear?: () => void
}

export interface FormEventParam {
  group?: unknown
  [key: string]: unknown
}

/** The part of a page-data request that asks for the data of one component. */
export interface PageDataEntry {
  servermethod: string
  [key: string]: unknown
}

/** What the form of a page knows about one of its components. */
export interface Screen {
  readonly componentID: string
  readonly serverMethod: string
  readonly hooks: ScreenHooks
  readonly parent?: Screen
  element: () => Node | null
}

export const formKey: InjectionKey<Form> = Symbol('form')
/** Key under which a component finds the component that surrounds it (see `useComponent`). */
export const screenKey: InjectionKey<Screen> = Symbol('screen')

/** Whether a component is `root` or inside it. */
const isWithin = (screen: Screen | undefined, root: Screen): boolean =>
  !!screen && (screen === root || isWithin(screen.parent, root))

/** Sorts components by their place on the page, parents before their children. */
function comparePlaces(a: Screen, b: Screen) {
  if (isWithin(b, a)) return -1
  if (isWithin(a, b)) return 1
  const elementA = a.element()
  const elementB = b.element()
  if (!elementA || !elementB) return 0
  const isBBelowA = elementA.compareDocumentPosition(elementB) & Node.DOCUMENT_POSITION_FOLLOWING
  return isBBelowA ? -1 : 1
}

/** The component `root` and those inside it, sorted by their place on the page. Without `root`, all components. */
export const screensWithin = (screens: Iterable<Screen>, root?: Screen) =>
  [...screens].filter((screen) => !root || isWithin(screen, root)).sort(comparePlaces)
