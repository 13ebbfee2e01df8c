import { runAction } from '@/actions'
import {
  ACTION_ALLOT_BILL_EDIT,
  ACTION_BILL_CENTER,
  ACTION_BILL_DRAFT,
  ACTION_BUY_BACK_BILL_EDIT,
  ACTION_BUY_BILL_EDIT,
  ACTION_BUY_MANAGE_LIST,
  ACTION_CUSTOMER_ACCOUNT,
  ACTION_GATHER_BILL_EDIT,
  ACTION_GET_BILL_EDIT,
  ACTION_LOSE_BILL_EDIT,
  ACTION_PAY_BILL_EDIT,
  ACTION_PLQ_ORDER_EDIT,
  ACTION_PROVIDER_ACCOUNT,
  ACTION_SALE_BACK_BILL_EDIT,
  ACTION_SALE_BILL_EDIT,
  ACTION_SALE_MANAGE_LIST,
  ACTION_STOCK_WARE,
} from '@/core/constants'
import type { Entry } from './EntryPanel.vue'
import { openEntry } from './openEntry'

/** An entry that opens a page by its name, under a right where there is one. */
const page = (
  caption: string,
  hint: string,
  icon: string,
  name: string,
  right?: number,
  param?: Record<string, unknown>,
): Entry => ({ caption, hint, icon, run: () => openEntry({ page: name, param, right }) })

/** An entry for a new bill; the action that edits bills has the id of their type. */
const bill = (caption: string, hint: string, icon: string, name: string, billtype: number) =>
  page(caption, hint, icon, name, billtype, { billtype })

export const stockEntries: [Entry, ...Entry[]] = [
  page('库存查询', '库存状况', 'packages', 'stockWare', ACTION_STOCK_WARE),
  bill('采购单', '新增采购单据', 'package-import', 'billBuy', ACTION_BUY_BILL_EDIT),
  bill('采购退货单', '新增采购退货单', 'package-export', 'billBuyBack', ACTION_BUY_BACK_BILL_EDIT),
  bill('付款单', '新增付款单据', 'cash-banknote', 'billPay', ACTION_PAY_BILL_EDIT),
  bill('调拨单', '新增调拨单据', 'transfer', 'billAllot', ACTION_ALLOT_BILL_EDIT),
  bill('报损单', '新增报损单据', 'square-minus', 'billLose', ACTION_LOSE_BILL_EDIT),
  bill('报溢单', '新增报溢单据', 'square-plus', 'billGet', ACTION_GET_BILL_EDIT),
]

export const saleEntries: [Entry, ...Entry[]] = [
  page('销售统计', '销售报表', 'chart-line', 'saleList', ACTION_SALE_MANAGE_LIST),
  bill('销售单', '新增销售单据', 'receipt-yuan', 'billSale', ACTION_SALE_BILL_EDIT),
  bill('销售退货', '新增销售退货', 'truck-return', 'billSaleBack', ACTION_SALE_BACK_BILL_EDIT),
  bill('收款单', '新增收款单据', 'cash-register', 'billGather', ACTION_GATHER_BILL_EDIT),
  bill('订货单', '新增订货单', 'clipboard-text', 'billPlqOrder', ACTION_PLQ_ORDER_EDIT),
]

const action = (caption: string, hint: string, icon: string, id: number): Entry => ({
  caption,
  hint,
  icon,
  run: () => runAction(id),
})

export const reportEntries: [Entry, ...Entry[]] = [
  page('经营状况', '经营状况报表', 'chart-pie', 'manageCenter'),
  page('销售报表', '销售状况报表', 'chart-line', 'saleList', ACTION_SALE_MANAGE_LIST),
  page('采购报表', '采购状态报表', 'chart-bar', 'buyList', ACTION_BUY_MANAGE_LIST),
  page('应收查询', '应收查询报表', 'user-dollar', 'receiveList', ACTION_CUSTOMER_ACCOUNT),
  page('应付查询', '应付查询报表', 'building-warehouse', 'payableList', ACTION_PROVIDER_ACCOUNT),
  action('经营历程', '经营历程报表', 'history', ACTION_BILL_CENTER),
  action('草稿单据', '草稿单据报表', 'file-pencil', ACTION_BILL_DRAFT),
]
