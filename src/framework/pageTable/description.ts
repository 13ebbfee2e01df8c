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

export type PageKeys = Record<string, unknown>
export type PageRow = (param: PageKeys) => PageDescription

/** The parameters of the opener that a component is given. */
export const pick = (param: PageKeys, ...names: string[]): PageKeys =>
  Object.fromEntries(names.filter((name) => name in param).map((name) => [name, param[name]]))

type Action = 'add' | 'param' | 'save' | 'confirm' | 'popup' | 'cart' | 'config' | 'adds' | 'copy'
export type Button = { icon: string; action: Action }

export const ADD: Button = { icon: 'add', action: 'add' }
export const FILTER: Button = { icon: 'screening', action: 'param' }
export const SAVE: Button = { icon: 'save', action: 'save' }
export const CONFIRM: Button = { icon: 'confirm', action: 'confirm' }
export const MENU: Button = { icon: 'menu', action: 'popup' }

/** `back` lets the page's component undo an inner step first, `cancel` closes the page at once. */
type Leave = 'back' | 'cancel'

interface Frame {
  footer?: true
  /** Its data source. */
  serverMethod?: string
}

/** A page under a header: its way back, caption, component with keys, and buttons. */
export const page = (
  leave: Leave,
  caption: string,
  type: string,
  keys: PageKeys = {},
  { footer, serverMethod }: Frame = {},
  ...[right, right2]: (Button | undefined | false)[]
): PageDescription => {
  const header = {
    type: 'lx-header',
    left: { icon: 'back', action: leave, param: {} },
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
export const searchPage = (
  type: string,
  keys: PageKeys,
  text: unknown,
  right?: Button,
): PageDescription => {
  const description = page('cancel', '搜索商品货号/名称', type, keys, {}, right)
  const { title } = description.components[0].param
  title.type = 'search'
  if (text) title.param.text = text
  return description
}

/** A page whose component draws its own top bar. */
export const plainPage = (type: string, keys: PageKeys = {}, footer = false): PageDescription => ({
  ...(footer && { hasFooter: true }),
  components: [{ param: { type, ...keys } }],
})
