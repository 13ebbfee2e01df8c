import {
  CONTROL_CLASS_TABLE,
  CONTROL_TYPE_AD,
  CONTROL_TYPE_AI,
  CONTROL_TYPE_BUTTON_ROW,
  CONTROL_TYPE_HTML,
  CONTROL_TYPE_IMAGE,
  CONTROL_TYPE_LINE,
  CONTROL_TYPE_LIST,
  CONTROL_TYPE_LISTALL,
  CONTROL_TYPE_TABLE,
  CONTROL_TYPE_TAG,
} from '@/core/constants'

/** Names of the building blocks from which companies compose their own pages. The keys are the codes on the server. */
type Captions = Record<string, string | undefined>

const createNameLookup = (captions: Captions) => (kind: string | number) => captions[kind] ?? ''

const controls: Captions = {
  image: '图片信息',
  ad: '广告信息',
  text_image: '图文信息',
  header: '头部信息',
  notice_bar: '通知消息',
  ware_chart: '商品图表',
  ware_list: '商品列表',
  cart: '购物车',
  order_list: '订单列表',
  operator_info: '操作员面板',
  money_info: '余额面板',
  bill_info: '单据面板',
  mine_info: '我的面板',
}

export const getPageControlName = createNameLookup(controls)

/**
 * Like `getPageControlName`, but also names the building blocks of an older version of the page editor. Their codes are
 * numbers.
 */
export const getControlName = createNameLookup({
  ...controls,
  [CONTROL_TYPE_AD]: '广告信息',
  [CONTROL_TYPE_BUTTON_ROW]: '按钮列表',
  [CONTROL_TYPE_IMAGE]: '图片信息',
  [CONTROL_TYPE_TABLE]: '表格信息',
  [CONTROL_TYPE_LIST]: '列表信息',
  [CONTROL_CLASS_TABLE]: '分类表格',
  [CONTROL_TYPE_AI]: '轮播列表',
  [CONTROL_TYPE_TAG]: '标签信息',
  [CONTROL_TYPE_HTML]: '网页信息',
  [CONTROL_TYPE_LINE]: '线表信息',
  [CONTROL_TYPE_LISTALL]: '全部列表',
})

export const getPageControlHeaderButtonName = createNameLookup({
  close: '关闭',
  cart: '购物车',
  search: '搜索',
  store: '店铺',
  clear_cart: '清空购物车',
})

export const getPageControlHeaderTitleName = createNameLookup({
  name: '标题',
  search: '搜索框',
  search_image: '点击搜索',
})

export const getPageControlWareListName = createNameLookup({
  r11: '大图模式',
  r12: '一行两个',
  r13: '一行三个',
  lr: '详细列表',
  '1b2': '一大两小',
  lc: '横向滑动',
})

export const getPageLinkName = createNameLookup({
  page: '微页面',
  notice: '公告信息',
  ware: '商品详情',
  promotion: '促销信息',
  tag: '商品标签',
  receive: '往来信息',
  wareclass: '商品分类',
  prefercouponcenter: '领优惠券',
})
