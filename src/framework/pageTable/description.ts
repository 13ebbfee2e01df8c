import type { ComponentParamOf, PageName, ParamOf } from '@/core/pages'

export interface PageDescription {
  /** Whether to leave room for the fixed header; true by default. */
  hasHeader?: boolean
  /** Whether to leave room for a fixed bar at the bottom, e.g. with the total and a button; false by default. */
  hasFooter?: boolean
  /** The components from top to bottom. */
  components: ComponentDescription[]
}

export interface ComponentDescription {
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each component has settings of its own
  param: { type: string; serverMethod?: string; spaceBottom?: boolean; [key: string]: any }
}

/** A page whose last component needs the parameters `Param`. */
interface PageWithParam<Param> extends PageDescription {
  components: [...ComponentDescription[], { param: ComponentDescription['param'] & Param }]
}

/**
 * A function that describes a page, given the parameters with which the page is opened. The last component must get all
 * parameters that `Pages` in `core/pages.ts` lists as `param` of this page.
 */
export type PageRow<Name extends PageName> = (
  param: ParamOf<Name>,
) => PageWithParam<{ [Key in keyof ComponentParamOf<Name>]-?: unknown }>
export type PageRows = { [Name in PageName]?: PageRow<Name> }

/** Copies the parameters with these names. Parameters that were not given are left out. */
export function pick<Param extends object, Key extends keyof Param>(param: Param, ...keys: Key[]) {
  const givenKeys = keys.filter((key) => key in param)
  const entries = givenKeys.map((key) => [key, param[key]])
  return Object.fromEntries(entries) as Record<Key, unknown>
}

type Action = 'add' | 'param' | 'save' | 'confirm' | 'popup' | 'cart' | 'config' | 'adds' | 'copy'
export type Button = { icon: string; action: Action }

export const ADD: Button = { icon: 'add', action: 'add' }
export const FILTER: Button = { icon: 'screening', action: 'param' }
export const SAVE: Button = { icon: 'save', action: 'save' }
export const CONFIRM: Button = { icon: 'confirm', action: 'confirm' }
export const MENU: Button = { icon: 'menu', action: 'popup' }

/**
 * What the back button in the header does. `cancel` closes the page. `back` returns to the component's previous view.
 * If there is no previous view, `back` also closes the page.
 */
type BackAction = 'back' | 'cancel'

interface PageOptions {
  footer?: true
  /** The data source of `getPageData` that provides the component's data. */
  serverMethod?: string
}

/**
 * Describes a page with a header (back button, caption, up to two buttons on the right) and one component with its
 * parameters.
 */
export const page = <Param extends object>(
  backAction: BackAction,
  caption: string,
  type: string,
  param = {} as Param,
  { footer, serverMethod }: PageOptions = {},
  ...[right, right2]: (Button | undefined | false)[]
): PageWithParam<Param> => {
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
      { param: { type, ...(serverMethod && { serverMethod }), ...param } },
    ],
  }
}

/** Describes a page with a search field in its header. `text` is the initial search text. */
export const searchPage = <Param extends object>(
  type: string,
  param: Param,
  text: unknown,
  right?: Button,
) => {
  const description = page('cancel', '搜索商品货号/名称', type, param, {}, right)
  const { title } = description.components[0].param
  title.type = 'search'
  if (text) title.param.text = text
  return description
}

/** Describes a page whose component draws its own header. */
export const plainPage = <Param extends object>(
  type: string,
  param = {} as Param,
  { footer }: Pick<PageOptions, 'footer'> = {},
): PageWithParam<Param> => ({
  ...(footer && { hasFooter: true }),
  components: [{ param: { type, ...param } }],
})
