import {
  ACTION_BUY_MANAGE_LIST,
  ACTION_PLQ_ORDER_LIST,
  ACTION_SALE_MANAGE_LIST,
  PLQ_ORDER_BILLTYPE,
} from '@/core/constants'
import type { PageEntry } from '../openEntry'

/** A board with a chart of the last days: where its figures come from and what they are called. */
export interface ChartBoard {
  title: string
  source: string
  quantity: string
  sumto: string
  details: PageEntry
}

export const chartBoards: Record<string, ChartBoard> = {
  sale_report: {
    title: '销售报表',
    source: 'salereport',
    quantity: '销售数量',
    sumto: '销售金额',
    details: { page: 'saleList', right: ACTION_SALE_MANAGE_LIST },
  },
  order_report: {
    title: '订单报表',
    source: 'orderreport',
    quantity: '订单数量',
    sumto: '订单金额',
    details: {
      page: 'billList',
      param: { billtype: String(PLQ_ORDER_BILLTYPE) },
      right: ACTION_PLQ_ORDER_LIST,
    },
  },
  buy_report: {
    title: '采购报表',
    source: 'buyreport',
    quantity: '采购数量',
    sumto: '采购金额',
    details: { page: 'buyList', right: ACTION_BUY_MANAGE_LIST },
  },
}
