import { S2F } from '@/core/comDriver'
import { BaseBill } from '../BaseBill'
import type { BillKey } from '../billKeys'
import {
  formatEntry,
  formatDelivery,
  createOrderRow,
  formatPayment,
  type Delivery,
  type OrderRow,
  type FormattedPayment,
} from '../orderProgress'
import { deliveryGrid, orderGrid } from '../rows/grids'
import { commonKeys } from './keySets'

/**
 * An order by a customer. It is edited like a sale until it is approved. After that the page shows its deliveries and
 * payments.
 */
export class PlqOrderBillWorker extends BaseBill {
  grid = orderGrid
  keys: BillKey[] = [
    ...commonKeys,
    'customer',
    'customerpaymode',
    'person',
    'receive',
    'grdMain',
    'expresssumto',
    'prefersumto',
    'actionselectware',
    'actionprint',
    'actiondraft',
    'actioncheck',
    'actionuncheck',
    'actionprice',
    'actioncancel',
    'actionforceover',
    'actiongather',
  ]
  summaryWord = '订货'

  /** The rows still to be shipped, the deliveries, the payments and the history. */
  checked: OrderRow[] = []
  outs: Delivery[] = []
  gather: FormattedPayment[] = []
  log: ReturnType<typeof formatEntry>[] = []

  async showData() {
    const { checked = [], out = [], gather = [], log = [] } = this.data.bill!
    this.checked = await Promise.all(checked.map(createOrderRow))
    this.outs = out.map(formatDelivery)
    this.gather = gather.map(formatPayment)
    this.log = log.map(formatEntry)
  }

  /** The customer also pays the freight. */
  calcBillSumToCore() {
    return super.calcBillSumToCore() + this.amount('expresssumto')
  }

  /** An order has no payments of its own. They are separate bills, so the paid amount comes from the server. */
  calcSumTo() {
    super.calcSumTo()
    if (!this.loaded) return
    this.totals.paysumto = S2F(this.data.bill!.paysumto)
    this.totals.balancesumto = this.totals.billsumto - this.totals.paysumto
  }
}

/** A delivery of an order. */
export class PlqOutBillWorker extends BaseBill {
  grid = deliveryGrid
  keys: BillKey[] = [
    ...commonKeys,
    'customer',
    'person',
    'branch',
    'stock_out',
    'grdMain',
    'express',
    'expressno',
    'receive',
    'actionselectware',
    'actionprint',
    'actionprev',
    'actionnext',
    'actiondraft',
    'actionstock',
    'actionsend',
    'actionreceive',
    'actionover',
    'actionunover',
    'actionred',
    'actionaccountdetail',
  ]
}
