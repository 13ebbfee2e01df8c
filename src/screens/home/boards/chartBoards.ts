import {
  ACTION_BUY_MANAGE_LIST,
  ACTION_PLQ_ORDER_LIST,
  ACTION_SALE_MANAGE_LIST,
} from '@/core/constants'

/** A report with a chart on the home tab. The chart shows a quantity and an amount for each day. */
export interface ChartBoard {
  title: string
  /** The name of the report on the server. */
  source: string
  quantityCaption: string
  sumtoCaption: string
  /** The id of the action that opens the full report. */
  details: number
}

export const chartBoards: Record<string, ChartBoard> = {
  sale_report: {
    title: '销售报表',
    source: 'salereport',
    quantityCaption: '销售数量',
    sumtoCaption: '销售金额',
    details: ACTION_SALE_MANAGE_LIST,
  },
  order_report: {
    title: '订单报表',
    source: 'orderreport',
    quantityCaption: '订单数量',
    sumtoCaption: '订单金额',
    details: ACTION_PLQ_ORDER_LIST,
  },
  buy_report: {
    title: '采购报表',
    source: 'buyreport',
    quantityCaption: '采购数量',
    sumtoCaption: '采购金额',
    details: ACTION_BUY_MANAGE_LIST,
  },
}
