import type { InjectionKey } from 'vue'
import type { Form } from './form'

/** What a form asks of a screen component; a component gives those it has use for. */
export interface ScreenHooks<Data = unknown> {
  /** Once, while the form starts: read the page parameters, set first values, register listeners. */
  loadDefault?: () => void
  /** After every load of page data; without a data source there is no data. */
  showData?: (data?: Data, asked?: PageDataEntry) => void
  /** The data asked for with this entry could not be had. Without this hook the page offers another try. */
  loadFailed?: (asked: PageDataEntry) => void
  /** Adds the component's own keys to its part of the page-data request. */
  getUserParam?: (entry: PageDataEntry) => PageDataEntry
  /** A form event; the `data` of the answer goes to the sender. */
  receiveEvent?: (name: string, param: FormEventParam) => { data: unknown } | void
  /** Before the form goes: drop listeners. */
  closeForm?: () => void
  /** Forget what was loaded: the next request starts over. */
  clear?: () => void
}

export interface FormEventParam {
  group?: unknown
  [key: string]: unknown
}

export interface PageDataEntry {
  servermethod: string
  [key: string]: unknown
}

/** A live screen component as its form sees it. */
export interface Screen {
  readonly componentID: string
  readonly serverMethod: string
  readonly hooks: ScreenHooks
  readonly parent?: Screen
  element: () => Node | null
}

export const formKey: InjectionKey<Form> = Symbol('form')
/** The screen component around a component. */
export const screenKey: InjectionKey<Screen> = Symbol('screen')

const isUnder = (screen: Screen | undefined, root: Screen): boolean =>
  !!screen && (screen === root || isUnder(screen.parent, root))

const inPageOrder = (a: Screen, b: Screen) => {
  const [from, to] = [a.element(), b.element()]
  if (isUnder(b, a)) return -1
  if (isUnder(a, b)) return 1
  if (!from || !to) return 0
  return from.compareDocumentPosition(to) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1
}

/** The screens under `root`, itself included, parents before their children, in the order of the page. */
export const screensUnder = (screens: Iterable<Screen>, root?: Screen) =>
  [...screens].filter((screen) => !root || isUnder(screen, root)).sort(inPageOrder)
