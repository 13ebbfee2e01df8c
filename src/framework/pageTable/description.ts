import type { ComponentParamOf, PageName, ParamOf } from '@/core/pages'

/** A page made of screen components, from top to bottom. */
export interface PageDescription {
  /** The container leaves room for the fixed header; so it does when nothing is said. */
  hasHeader?: boolean
  /** The page's component shows a footer bar of its own. */
  hasFooter?: boolean
  components: ComponentDescription[]
}

export interface ComponentDescription {
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each component has settings of its own
  param: { type: string; serverMethod?: string; spaceBottom?: boolean; [key: string]: any }
}

/** A page whose own component, the last, is given these keys. */
interface PageWithKeys<Keys> extends PageDescription {
  components: [...ComponentDescription[], { param: ComponentDescription['param'] & Keys }]
}

/** Makes a page of what it is opened with. The component has to get all `param` of its entry in `Pages`. */
export type PageRow<Name extends PageName> = (
  param: ParamOf<Name>,
) => PageWithKeys<{ [Key in keyof ComponentParamOf<Name>]-?: unknown }>
export type PageRows = { [Name in PageName]?: PageRow<Name> }

/** The parameters of the opener that a component is given; what is missing stays out. */
export function pick<Param extends object, Key extends keyof Param>(param: Param, ...keys: Key[]) {
  const given = keys.filter((key) => key in param).map((key) => [key, param[key]])
  return Object.fromEntries(given) as Record<Key, unknown>
}

type Action = 'add' | 'param' | 'save' | 'confirm' | 'popup' | 'cart' | 'config' | 'adds' | 'copy'
export type Button = { icon: string; action: Action }

export const ADD: Button = { icon: 'add', action: 'add' }
export const FILTER: Button = { icon: 'screening', action: 'param' }
export const SAVE: Button = { icon: 'save', action: 'save' }
export const CONFIRM: Button = { icon: 'confirm', action: 'confirm' }
export const MENU: Button = { icon: 'menu', action: 'popup' }

/** `back` lets the page's component undo an inner step first, `cancel` closes the page at once. */
type BackAction = 'back' | 'cancel'

interface PageOptions {
  footer?: true
  /** Its data source. */
  serverMethod?: string
}

/** A page under a header: its way back, caption, component with keys, and buttons. */
export const page = <Keys extends object>(
  backAction: BackAction,
  caption: string,
  type: string,
  keys = {} as Keys,
  { footer, serverMethod }: PageOptions = {},
  ...[right, right2]: (Button | undefined | false)[]
): PageWithKeys<Keys> => {
  const header = {
    type: 'lx-header',
    left: { icon: 'back', action: backAction, param: {} },
    title: { type: 'caption', param: { caption } },
    ...(right && { right }),
    ...(right2 && { right2 }),
  }
  return {
    ...(footer && { hasFooter: true }),
    components: [
      { param: header },
      { param: { type, ...(serverMethod && { serverMethod }), ...keys } },
    ],
  }
}

/** A page whose header is a search field, which may hold a text from the start. */
export const searchPage = <Keys extends object>(
  type: string,
  keys: Keys,
  text: unknown,
  right?: Button,
) => {
  const description = page('cancel', '搜索商品货号/名称', type, keys, {}, right)
  const { title } = description.components[0].param
  title.type = 'search'
  if (text) title.param.text = text
  return description
}

/** A page whose component draws its own top bar. */
export const plainPage = <Keys extends object>(
  type: string,
  keys = {} as Keys,
  footer = false,
): PageWithKeys<Keys> => ({
  ...(footer && { hasFooter: true }),
  components: [{ param: { type, ...keys } }],
})
