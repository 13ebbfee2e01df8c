import { h, type Component } from 'vue'
import InputDialog from '@/framework/InputDialog.vue'
import LxOperator from '@/kit/LxOperator.vue'
import QuantitySheet from '@/kit/QuantitySheet.vue'
import LXBill from '@/screens/bills/LXBill.vue'
import { chartBoards } from '@/screens/home/boards/chartBoards'
import ChartReport from '@/screens/home/boards/ChartReport.vue'
import MainErp from '@/screens/home/boards/MainErp.vue'
import StockReport from '@/screens/home/boards/StockReport.vue'

/** Components whose file name begins with LX. The file name determines the tag: LXBillList.vue is `lx-bill-list`. */
const screens = import.meta.glob<Component>('./{kit,screens}/**/L[Xx]*.vue', {
  eager: true,
  import: 'default',
})
function tagOf(path: string) {
  const nameWithoutLX = path.replace(/.*\/L[Xx](.*)\.vue/, '$1')
  return 'lx' + nameWithoutLX.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)
}

/** The kinds of bills. Each kind has its own tag, e.g. `lx-bill-sale`, but all tags stand for the component LXBill. */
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

const chartBoardComponent = (id: string) => () => h(ChartReport, { board: chartBoards[id] })

/** All components by tag. The descriptions in `framework/pageTable/` list the tags on each page. */
export const registry: Record<string, Component> = {
  ...Object.fromEntries(Object.entries(screens).map(([path, screen]) => [tagOf(path), screen])),
  ...Object.fromEntries(bills.map((kind) => [`lx-bill-${kind}`, LXBill])),
  'input-dialog': InputDialog,
  'quantity-sheet': QuantitySheet,
  'lx-kvs-operator': LxOperator,
  'lx-home-report-main-erp': MainErp,
  'lx-home-report-sale-report': chartBoardComponent('sale_report'),
  'lx-home-report-buy-report': chartBoardComponent('buy_report'),
  'lx-home-report-order-report': chartBoardComponent('order_report'),
  'lx-home-report-stock-report': StockReport,
}
