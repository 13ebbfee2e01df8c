import { h, type Component } from 'vue'
import InputDialog from '@/framework/InputDialog.vue'
import LxOperator from '@/kit/LxOperator.vue'
import QuantitySheet from '@/kit/QuantitySheet.vue'
import LXBill from '@/screens/bills/LXBill.vue'
import { chartBoards } from '@/screens/home/boards/chartBoards'
import ChartReport from '@/screens/home/boards/ChartReport.vue'
import MainErp from '@/screens/home/boards/MainErp.vue'
import StockReport from '@/screens/home/boards/StockReport.vue'

/** All components whose file name begins with LX. Their tags follow from it: LXBillList.vue is `lx-bill-list`. */
const screens = import.meta.glob<Component>('./{kit,screens}/**/L[Xx]*.vue', {
  eager: true,
  import: 'default',
})
const tagOf = (path: string) =>
  path
    .replace(/.*\/L[Xx](.*)\.vue/, 'lx$1')
    .replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)

/**
 * The kinds of bills. Each has a tag of its own in the page table, e.g. `lx-bill-sale`, but all use the component
 * LXBill.
 */
const bills = [
  'sale',
  'sale-back',
  'buy',
  'buy-back',
  'allot',
  'lose',
  'get',
  'card-change',
  'plq-order',
  'plq-out',
  'gather',
  'recharge',
  'pay',
  'income',
  'expense',
]

/** Creates a component that shows the chart board with this id. */
const chartBoard = (id: string) => () => h(ChartReport, { board: chartBoards[id] })

/** All components by tag. The descriptions in `framework/pageTable/` list the tags of which each page consists. */
export const registry: Record<string, Component> = {
  ...Object.fromEntries(Object.entries(screens).map(([path, screen]) => [tagOf(path), screen])),
  ...Object.fromEntries(bills.map((kind) => [`lx-bill-${kind}`, LXBill])),
  'input-dialog': InputDialog,
  'quantity-sheet': QuantitySheet,
  'lx-kvs-operator': LxOperator,
  'lx-home-report-main-erp': MainErp,
  'lx-home-report-sale-report': chartBoard('sale_report'),
  'lx-home-report-buy-report': chartBoard('buy_report'),
  'lx-home-report-order-report': chartBoard('order_report'),
  'lx-home-report-stock-report': StockReport,
}
