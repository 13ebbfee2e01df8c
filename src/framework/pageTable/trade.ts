/*
 * Describes the pages for reports, goods, the cart, stock checks and settings. Most rows use
 * `page` with a fixed caption. `search` and `quickBill` share `goodsSearchPage`, which puts a
 * search field in the header and chooses the list by the current app. Rows with `plainPage` leave
 * header and back button to their component. Defaults are set where a component needs a value;
 * otherwise `pick` leaves missing parameters out.
 */
import { isCustomerApp } from '@/core/appDriver'
import type { ParamOf } from '@/core/pages'
import {
  ADD,
  FILTER,
  MENU,
  page,
  pick,
  plainPage,
  searchPage,
  type Button,
  type PageRows,
} from './description'

const footer = { footer: true } as const
/**
 * Both ways to open a goods list pass these on, so a key added here reaches `search` and
 * `quickBill` alike.
 */
const goodsKeys = ['cart', 'billtype', 'orientation', 'client_id', 'stock_id'] as const

/** A list of goods with a search field. Customers and staff have different lists. */
const goodsSearchPage = (param: ParamOf<'search'>, mode: string, rightButton?: Button) => {
  // Checked on each call instead of once on loading, so the list follows the current `app_id`.
  const listTag = isCustomerApp() ? 'lx-ware-list' : 'lx-table-ware-class'
  const listParam = { showClass: true, mode, ...pick(param, ...goodsKeys) }
  // `searchStr` goes to the search field in the header; the list does not get it among its
  // parameters.
  return searchPage(listTag, listParam, param.searchStr, rightButton)
}

/** Pages for reports, goods, orders, stock checks and settings. */
export const tradePages: PageRows = {
  // The empty object stands for the options. The add button becomes `right`, the filter button
  // `right2`.
  checkCenter: (param) =>
    page(
      'back',
      '盘点记录',
      'lx-check-center',
      pick(param, 'stock_id', 'stock_name', 'startdate', 'enddate'),
      {},
      ADD,
      FILTER,
    ),
  // The key is `searchstr` here but `searchStr` in `search`. Names are case-sensitive, so an
  // opener must use the one that belongs to the page.
  stockWare: (param) =>
    page('back', '库存列表', 'lx-stock-ware', pick(param, 'searchstr'), {}, FILTER),
  saleList: () => page('back', '客户销售统计', 'lx-sale-list', {}, {}, FILTER, MENU),
  buyList: () => page('back', '供应商采购统计', 'lx-buy-list', {}, {}, FILTER, MENU),
  manageCenter: () =>
    page('back', '经营状况', 'lx-manage-center', {}, { serverMethod: 'managecenter' }, FILTER),
  receiveList: () => page('back', '客户应收', 'lx-receive-list'),
  payableList: () => page('back', '供应商应付', 'lx-payable-list'),

  search: (param) => {
    // Has the same action as `CONFIRM` but another icon, so the constant can't replace it.
    const confirmButton: Button = { icon: 'confirms', action: 'confirm' }
    const cartButton: Button = { icon: 'cart', action: 'cart' }
    // Only the mode `select` gets the confirm button; any other mode, or none, gets the cart.
    const button = param.mode === 'select' ? confirmButton : cartButton
    return goodsSearchPage(param, param.mode || '', button)
  },
  // The mode is fixed, so a `mode` from the opener has no effect, and the header has no button on
  // the right.
  quickBill: (param) => goodsSearchPage(param, 'quick'),
  // Missing values become '' or 0, so the component finds these five keys in any case. Only `cart`
  // may be absent, and if given, it is the opener's own object.
  wareView: (param) =>
    page(
      'cancel',
      '商品信息',
      'lx-ware-view',
      {
        mode: param.mode || '',
        billtype: param.billtype || 0,
        orientation: param.orientation || 0,
        stock_id: param.stock_id || 0,
        client_id: param.client_id || 0,
        ...pick(param, 'cart'),
      },
      { ...footer, serverMethod: 'wareselect' },
    ),
  cartView: (param) =>
    page(
      'cancel',
      '购物车',
      'lx-cart-view',
      { mode: param.mode || '', ...pick(param, 'cart') },
      { ...footer, serverMethod: 'warearray' },
    ),
  goodsList: () =>
    page('cancel', '商品清单', 'lx-goods-list', {}, { ...footer, serverMethod: 'orderpayaction' }),
  plqOrderOut: (param) =>
    page('cancel', '出库/发货记录', 'lx-plq-order-out', pick(param, 'handler'), footer),
  plqOrderStock: (param) =>
    page('cancel', '出库清单', 'lx-plq-order-stock', pick(param, 'bill', 'checked'), footer),
  plqOrderGather: (param) =>
    page('cancel', '付款记录', 'lx-plq-order-gather', pick(param, 'handler'), footer),
  preferCouponCenter: () => page('back', '领券中心', 'lx-prefer-coupon-center'),

  stockCheck: (param) =>
    page('back', '盘点中心', 'lx-stock-check', pick(param, 'check_bill_id'), footer),
  // Without a header from `page`, the component has to offer its own way back.
  fastCheckList: (param) =>
    plainPage('lx-fast-check-list', pick(param, 'stock_id', 'stock_name', 'details'), footer),
  // The first button looks like `ADD` but sends `adds` instead of `add`, so the two are not
  // interchangeable.
  fastCheckSku: (param) =>
    page(
      'cancel',
      '明细数据',
      'lx-fast-check-sku',
      pick(param, 'ware', 'stock_quantity', 'stock_batch', 'check_quantity', 'check_batch'),
      footer,
      { icon: 'add', action: 'adds' },
      { icon: 'copy', action: 'copy' },
    ),
  fastSearch: (param) =>
    plainPage('lx-fast-ware-search', pick(param, 'billtype', 'orientation', 'autoScan'), footer),
  fastBill: () => plainPage('lx-fast-ware-list'),

  mainConfig: () => page('cancel', '常用功能配置', 'lx-main-config', {}, footer),
  homeReportConfig: () => page('cancel', '编辑数据看板', 'lx-home-report-config', {}, footer),
  printSetup: () => page('cancel', '打印设置', 'lx-print-setup'),
  aboutList: () => page('cancel', '关于我们', 'lx-about-list', {}, footer),
}
