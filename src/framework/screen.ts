import type { InjectionKey } from 'vue'
import type { Form } from './form'

/** Functions that the form of a page calls on its components. A component only implements those it needs. */
export interface ScreenHooks<Data = unknown> {
  /** Called once when the page opens, e.g. to read the page parameters, set initial values or register listeners. */
  loadDefault?: () => void
  /**
   * If the component has a `serverMethod`, called when its data has been loaded. Otherwise called without data, after
   * every load of page data.
   */
  showData?: (data?: Data, entry?: PageDataEntry) => void
  /** Called if the component's data could not be loaded. If this function is missing, the page offers a retry. */
  loadFailed?: (entry: PageDataEntry) => void
  /** Adds the component's own parameters to its entry in the page-data request. */
  getUserParam?: (entry: PageDataEntry) => PageDataEntry
  /** Receives the events of `form.sendEvent`. The returned `data` goes back to the sender. */
  receiveEvent?: (name: string, param: FormEventParam) => { data: unknown } | void
  /** Called before the page closes, e.g. to remove listeners. */
  closeForm?: () => void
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

/** What a page's `Form` knows about a component. The form loads data with `serverMethod` and calls the `hooks`. */
export interface Screen {
  readonly componentID: string
  readonly serverMethod: string
  readonly hooks: ScreenHooks
  readonly parent?: Screen
  element: () => Node | null
}

export const formKey: InjectionKey<Form> = Symbol('form')
/** With this key, Vue's `inject` returns a component's parent component (see `useComponent`). */
export const screenKey: InjectionKey<Screen> = Symbol('screen')

const isWithin = (screen: Screen | undefined, root: Screen): boolean =>
  !!screen && (screen === root || isWithin(screen.parent, root))

/** Compares two components for sorting. The upper one comes first, and a component comes before those inside it. */
function comparePageOrder(a: Screen, b: Screen) {
  const aContainsB = isWithin(b, a)
  if (aContainsB) return -1
  const bContainsA = isWithin(a, b)
  if (bContainsA) return 1
  const elementA = a.element()
  const elementB = b.element()
  if (!elementA || !elementB) return 0
  const aComesFirst = elementA.compareDocumentPosition(elementB) & Node.DOCUMENT_POSITION_FOLLOWING
  return aComesFirst ? -1 : 1
}

/** The components on a page, from top to bottom. With `root`, only that component and those inside it. */
export function screensWithin(screens: Iterable<Screen>, root?: Screen) {
  const wantedScreens = [...screens].filter((screen) => !root || isWithin(screen, root))
  return wantedScreens.sort(comparePageOrder)
}
