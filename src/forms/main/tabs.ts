import { hasCamera } from '@/core/comDriver'
import type { ComponentDescription } from '@/framework'

export interface MainTab {
  caption: string
  icon: string
  /** Load the tab's data again each time it is shown. */
  autoreload: boolean
  /** The tab leaves room for the fixed header. */
  hasHeader: boolean
  components: ComponentDescription[]
}

const tab = (
  caption: string,
  icon: string,
  ...params: ComponentDescription['param'][]
): MainTab => ({
  caption,
  icon,
  autoreload: true,
  hasHeader: params[0].type === 'lx-header',
  components: params.map((param) => ({ param })),
})

const header = (caption: string) => ({
  type: 'lx-header',
  title: { type: 'caption', param: { caption } },
})

export const tabs: MainTab[] = [
  tab(
    '首页',
    'hometo',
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
  ),
  tab('库存', 'inventory', header('库存管理'), {
    type: 'lx-stock-center',
    serverMethod: 'stockcenter',
  }),
  tab('销售', 'sales', header('销售管理'), { type: 'lx-sale-center', serverMethod: 'salecenter' }),
  tab('报表', 'report', header('报表中心'), { type: 'lx-report-center' }),
  tab('我的', 'ito', { type: 'lx-kvs-operator' }, { type: 'lx-kvs-mine' }),
]
