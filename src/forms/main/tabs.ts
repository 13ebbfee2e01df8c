import { hasCamera } from '@/core/comDriver'
import { EVENT_BALANCE_CHANGE, EVENT_BILL_CHANGE } from '@/core/constants'
import type { ComponentDescription, Screen } from '@/framework'

export interface MainTab {
  caption: string
  icon: string
  /** Load the tab's data again each time it is shown. */
  autoreload: boolean
  /** The tab leaves room for the fixed header. */
  hasHeader: boolean
  components: ComponentDescription[]
  /** The event after which its data is no longer right. */
  reloadEvent?: number
  /** Without a sign-in it shows all the same (`open`), or asks for one; else only what needs no data. */
  signedOutAccess?: 'open' | 'asks'
}

/** A tab as it stands: its description, and how far it has come. */
export interface TabState extends MainTab {
  /** It is drawn from the first time on that it is shown. */
  drawn: boolean
  /** They have been told to begin. */
  started: boolean
  /** Its data is still right. */
  isUpToDate: boolean
  /** Its page, once that has been drawn. */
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

/** What the staff find on the first page. */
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
    { signedOutAccess: 'asks', reloadEvent: EVENT_BILL_CHANGE },
  ),
  createTab(
    '销售',
    'sales',
    [captionHeader('销售管理'), { type: 'lx-sale-center', serverMethod: 'salecenter' }],
    { signedOutAccess: 'asks', reloadEvent: EVENT_BILL_CHANGE },
  ),
  createTab('报表', 'report', [captionHeader('报表中心'), { type: 'lx-report-center' }], {
    signedOutAccess: 'asks',
    reloadEvent: EVENT_BALANCE_CHANGE,
  }),
  createTab('我的', 'ito', [{ type: 'lx-kvs-operator' }, { type: 'lx-kvs-mine' }]),
]
