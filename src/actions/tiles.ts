import { userStorageKey, getHomeReportAction } from '@/core/appDriver'
import { getCookie } from '@/core/comDriver'
import {
  ACTION_ALLOT_BILL_EDIT,
  ACTION_BASIC_SETUP,
  ACTION_BILL_CENTER,
  ACTION_BILL_DRAFT,
  ACTION_BUY_BACK_BILL_EDIT,
  ACTION_BUY_BILL_EDIT,
  ACTION_BUY_BILL_LIST,
  ACTION_BUY_MANAGE_LIST,
  ACTION_CUSTOMER_ACCOUNT,
  ACTION_EXPENSE_BILL_EDIT,
  ACTION_FAST_BILL,
  ACTION_GATHER_BILL_EDIT,
  ACTION_GET_BILL_EDIT,
  ACTION_INCOME_BILL_EDIT,
  ACTION_LOSE_BILL_EDIT,
  ACTION_PAY_BILL_EDIT,
  ACTION_PLQ_ORDER_EDIT,
  ACTION_PLQ_ORDER_LIST,
  ACTION_PROVIDER_ACCOUNT,
  ACTION_SALE_BACK_BILL_EDIT,
  ACTION_SALE_BILL_EDIT,
  ACTION_SALE_BILL_LIST,
  ACTION_SALE_MANAGE_LIST,
  ACTION_STOCK_CHECK_EDIT,
  ACTION_STOCK_CHECK_LIST,
  ACTION_STOCK_WARE,
  ACTION_WARE_LIST,
} from '@/core/constants'

/** A tile on the home tab: a button that runs the action with the same id. */
export interface MainActionItem {
  id: number
  caption: string
  icon: string
  /** Whether the home tab shows this tile until the user has chosen tiles. */
  def?: true
}

const allTiles: [id: number, caption: string, icon: string, isDefault?: true][] = [
  [ACTION_FAST_BILL, '快速开单', 'bolt', true],
  [ACTION_PLQ_ORDER_EDIT, '订货单', 'clipboard-text', true],
  [ACTION_SALE_BILL_EDIT, '销售单', 'receipt-yuan', true],
  [ACTION_SALE_BACK_BILL_EDIT, '销售退货', 'truck-return', true],
  [ACTION_BUY_BILL_EDIT, '采购单', 'package-import', true],
  [ACTION_BUY_BACK_BILL_EDIT, '采购退货', 'package-export', true],
  [ACTION_PAY_BILL_EDIT, '付款单', 'cash-banknote'],
  [ACTION_GATHER_BILL_EDIT, '收款单', 'cash-register'],
  [ACTION_LOSE_BILL_EDIT, '报损单', 'square-minus'],
  [ACTION_GET_BILL_EDIT, '报溢单', 'square-plus'],
  [ACTION_ALLOT_BILL_EDIT, '调拨单', 'transfer'],
  [ACTION_EXPENSE_BILL_EDIT, '费用单', 'receipt'],
  [ACTION_INCOME_BILL_EDIT, '收入单', 'coins'],
  [ACTION_SALE_BILL_LIST, '销售列表', 'list-details', true],
  [ACTION_PLQ_ORDER_LIST, '订货列表', 'list-check', true],
  [ACTION_BUY_BILL_LIST, '采购列表', 'checklist', true],
  [ACTION_BILL_CENTER, '经营历程', 'history'],
  [ACTION_BILL_DRAFT, '业务草稿', 'file-pencil'],
  [ACTION_STOCK_WARE, '库存状况', 'packages'],
  [ACTION_STOCK_CHECK_EDIT, '盘点中心', 'packages'],
  [ACTION_STOCK_CHECK_LIST, '盘点记录', 'packages'],
  [ACTION_CUSTOMER_ACCOUNT, '客户应收', 'user-dollar'],
  [ACTION_PROVIDER_ACCOUNT, '供应应付', 'building-warehouse'],
  [ACTION_SALE_MANAGE_LIST, '销售状况', 'chart-line'],
  [ACTION_BUY_MANAGE_LIST, '采购状况', 'chart-dots'],
  [ACTION_WARE_LIST, '商品管理', 'bottle'],
  [ACTION_BASIC_SETUP, '基本信息', 'address-book'],
]

/** All tiles that users can put on their home tab. */
export const getMainAction = (): MainActionItem[] =>
  allTiles.map(([id, caption, icon, isDefault]) => {
    const tile: MainActionItem = { id, caption, icon }
    if (isDefault) tile.def = true
    return tile
  })

const readStoredList = (name: string) => {
  const list = getCookie(userStorageKey(name))
  return Array.isArray(list) ? (list as unknown[]) : []
}

/** The ids of the tiles on the home tab: those that the user has chosen, or else the default tiles. */
export function getMainSelectAction(): number[] {
  const tiles = getMainAction()
  const chosenIds = readStoredList('main_actions').map(Number)
  const defaultIds = tiles.filter(({ def }) => def).map(({ id }) => id)
  const ids = chosenIds.length ? chosenIds : defaultIds
  return ids.filter((id) => tiles.some((tile) => tile.id === id))
}

/** The ids of the reports that the user has chosen for the home tab. Reports that no longer exist are left out. */
export function getHomeReportSelectAction(): string[] {
  const reportIds = getHomeReportAction().map(({ id }) => id)
  const chosenIds = readStoredList('home_report_actions').map(String)
  return chosenIds.filter((id) => reportIds.includes(id))
}
