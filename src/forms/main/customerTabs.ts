/*
 * Describes the customers' four tabs as data; nothing is rendered or loaded here. `createTab`
 * fills in defaults, which its last argument overrides, and derives `hasHeader` from the first
 * component, so an `lx-header` has to stay first in its list. A header and a list are tied by an
 * equal `group`: 'goods' in the second tab, 'bill' in the third.
 */
import { EVENT_BALANCE_CHANGE, EVENT_BILL_CHANGE } from '@/core/constants'
import { captionHeader, createTab, type MainTab } from './tabs'

/**
 * The headers of the first two tabs share this one object, so a change to it affects both.
 */
const cart = { icon: 'cart', action: 'cart' }
const SEARCH = '搜索商品货号/名称'

/**
 * The last tab starts with `lx-kvs-operator`, so its `hasHeader` is false. It sets no
 * `signedOutAccess` either: signed out, it appears without data.
 */
export const customerTabs: MainTab[] = [
  createTab(
    '首页',
    'hometo',
    [
      {
        type: 'lx-header',
        // A search filters only lists with the same `group`, and not the lists of other tabs.
        group: 'home',
        left: {
          icon: 'coupon-new',
          action: 'page',
          param: { page: 'preferCouponCenter', dyncMode: true },
        },
        title: { type: 'search', action: 'showGoodsTab', param: { caption: SEARCH, jump: true } },
        right: cart,
      },
      { type: 'lx-prefer-coupon-chart' },
      { type: 'lx-table-ware-half', serverMethod: 'waretagged' },
    ],
    { signedOutAccess: 'open' },
  ),
  createTab(
    '商品',
    'sales',
    [
      {
        type: 'lx-header',
        group: 'goods',
        title: { type: 'search', param: { caption: SEARCH, group: 'goods' } },
        right: cart,
      },
      { type: 'lx-ware-list', group: 'goods', showClass: true },
    ],
    // A reload each time the tab is shown would lose the scroll position of the list.
    { signedOutAccess: 'open', autoreload: false },
  ),
  createTab(
    '订单',
    'order',
    [
      { ...captionHeader('订单'), group: 'bill', right: { icon: 'screening', action: 'param' } },
      { type: 'lx-table-order-list', group: 'bill' },
    ],
    { signedOutAccess: 'signIn', reloadEvent: EVENT_BILL_CHANGE },
  ),
  createTab(
    '我的',
    'ito',
    [
      { type: 'lx-kvs-operator' },
      { type: 'lx-money-panel', serverMethod: 'clientbalance' },
      { type: 'lx-card-list-package', serverMethod: 'cardpackage' },
      { type: 'lx-mine' },
    ],
    { reloadEvent: EVENT_BALANCE_CHANGE },
  ),
]
