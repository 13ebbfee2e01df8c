/*
 * Defines the entries for stock, sales and reports as plain data: texts, an icon and a `run`
 * callback. Building the lists starts nothing; an action or page opens only when `run` is called.
 * All but one of the entries pass an action id to `runAction`, and the remaining one opens a page
 * by its name.
 */
import { runAction } from '@/actions'
import { openPage } from '@/core/appDriver'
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

const createActionEntry = (caption: string, hint: string, icon: string, action: number): Entry => ({
  caption,
  hint,
  icon,
  // The arrow function delays the call. Without it, `runAction` would run for each entry while
  // this module loads.
  run: () => runAction(action),
})

/**
 * The tuple type requires at least one entry, so an emptied list fails the type check, and readers
 * of the first entry need no check for `undefined`.
 */
export const stockEntries: [Entry, ...Entry[]] = [
  createActionEntry('库存查询', '库存状况', 'packages', ACTION_STOCK_WARE),
  createActionEntry('采购单', '新增采购单据', 'package-import', ACTION_BUY_BILL_EDIT),
  createActionEntry('采购退货单', '新增采购退货单', 'package-export', ACTION_BUY_BACK_BILL_EDIT),
  createActionEntry('付款单', '新增付款单据', 'cash-banknote', ACTION_PAY_BILL_EDIT),
  createActionEntry('调拨单', '新增调拨单据', 'transfer', ACTION_ALLOT_BILL_EDIT),
  createActionEntry('报损单', '新增报损单据', 'square-minus', ACTION_LOSE_BILL_EDIT),
  createActionEntry('报溢单', '新增报溢单据', 'square-plus', ACTION_GET_BILL_EDIT),
]

/**
 * The first entry starts the same action as 销售报表 in `reportEntries`, under another caption. A
 * change to that action affects both lists.
 */
export const saleEntries: [Entry, ...Entry[]] = [
  createActionEntry('销售统计', '销售报表', 'chart-line', ACTION_SALE_MANAGE_LIST),
  createActionEntry('销售单', '新增销售单据', 'receipt-yuan', ACTION_SALE_BILL_EDIT),
  createActionEntry('销售退货', '新增销售退货', 'truck-return', ACTION_SALE_BACK_BILL_EDIT),
  createActionEntry('收款单', '新增收款单据', 'cash-register', ACTION_GATHER_BILL_EDIT),
  createActionEntry('订货单', '新增订货单', 'clipboard-text', ACTION_PLQ_ORDER_EDIT),
]

export const reportEntries: [Entry, ...Entry[]] = [
  {
    caption: '经营状况',
    hint: '经营状况报表',
    icon: 'chart-pie',
    // This entry does not go through `runAction`, so it passes its own `checkLogin` option.
    run: () => openPage('manageCenter', { checkLogin: true }),
  },
  createActionEntry('销售报表', '销售状况报表', 'chart-line', ACTION_SALE_MANAGE_LIST),
  createActionEntry('采购报表', '采购状态报表', 'chart-bar', ACTION_BUY_MANAGE_LIST),
  createActionEntry('应收查询', '应收查询报表', 'user-dollar', ACTION_CUSTOMER_ACCOUNT),
  createActionEntry('应付查询', '应付查询报表', 'building-warehouse', ACTION_PROVIDER_ACCOUNT),
  createActionEntry('经营历程', '经营历程报表', 'history', ACTION_BILL_CENTER),
  createActionEntry('草稿单据', '草稿单据报表', 'file-pencil', ACTION_BILL_DRAFT),
]
