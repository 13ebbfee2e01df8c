import { hasCamera } from '@/core/comDriver'
import { EVENT_BALANCE_CHANGE, EVENT_BILL_CHANGE } from '@/core/constants'
import type { ComponentDescription, Screen } from '@/framework'

export interface MainTab {
  caption: string
  icon: string
  /** Whether the tab reloads each time it is shown. */
  autoreload: boolean
  /** Whether the tab leaves space for a fixed header. */
  hasHeader: boolean
  components: ComponentDescription[]
  /** The event after which the data of the tab is outdated, so that the tab reloads. */
  reloadEvent?: number
  /**
   * What the tab does while nobody is signed in. With 'open', it loads its data as usual. With 'signIn', it opens the
   * sign-in page. Without a value, the tab appears but loads no data.
   */
  signedOutAccess?: 'open' | 'signIn'
}

export interface TabState extends MainTab {
  /** Whether the tab is rendered. Each tab is first rendered when the user opens it. */
  drawn: boolean
  /** Whether `loadDefault` of the tab's components was called for the current user. */
  started: boolean
  /** Whether the data of the tab was requested and has not changed since. */
  isUpToDate: boolean
  /** The tab's outermost component. Undefined until it is mounted. */
  screen?: Screen
}

export const createTab = (
  caption: string,
  icon: string,
  params: ComponentDescription['param'][],
  options: Partial<MainTab> = {},
): MainTab => ({
  caption,
  icon,
  autoreload: true,
  hasHeader: params[0].type === 'lx-header',
  components: params.map((param) => ({ param })),
  ...options,
})

export const captionHeader = (caption: string) => ({
  type: 'lx-header',
  title: { type: 'caption', param: { caption } },
})

export const staffTabs: MainTab[] = [
  createTab('首页', 'hometo', [
    {
      type: 'lx-header',
      left: { icon: 'order', action: 'fastClick' },
      title: {
        type: 'search',
        action: 'searchClick',
        param: { caption: '搜索商品快速开单', jump: true },
      },
      get right() {
        return hasCamera() ? { icon: 'sweep', action: 'scanAction' } : undefined
      },
    },
    { type: 'lx-action-list' },
  ]),
  createTab(
    '库存',
    'inventory',
    [captionHeader('库存管理'), { type: 'lx-stock-center', serverMethod: 'stockcenter' }],
    { signedOutAccess: 'signIn', reloadEvent: EVENT_BILL_CHANGE },
  ),
  createTab(
    '销售',
    'sales',
    [captionHeader('销售管理'), { type: 'lx-sale-center', serverMethod: 'salecenter' }],
    { signedOutAccess: 'signIn', reloadEvent: EVENT_BILL_CHANGE },
  ),
  createTab('报表', 'report', [captionHeader('报表中心'), { type: 'lx-report-center' }], {
    signedOutAccess: 'signIn',
    reloadEvent: EVENT_BALANCE_CHANGE,
  }),
  createTab('我的', 'ito', [{ type: 'lx-kvs-operator' }, { type: 'lx-kvs-mine' }]),
]
