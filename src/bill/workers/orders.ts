import { S2F } from '@/core/comDriver'
import { BaseBill } from '../BaseBill'
import type { BillKey } from '../billKeys'
import {
  toListEntry,
  toDeliveryEntry,
  createOrderRow,
  toPaymentEntry,
  type Delivery,
  type OrderRow,
  type FormattedPayment,
} from '../orderProgress'
import { deliveryGrid, orderGrid } from '../rows/grids'
import { commonKeys } from './keySets'

/**
 * An order by a customer. It can be edited until it is approved. After that, the page shows its deliveries and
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

  /** The rows with goods that are not shipped yet. */
  checked: OrderRow[] = []
  outs: Delivery[] = []
  /** The customer's payments. */
  gather: FormattedPayment[] = []
  /** The history: when the order was approved, shipped and so on. */
  log: ReturnType<typeof toListEntry>[] = []

  async showData() {
    const { checked = [], out = [], gather = [], log = [] } = this.data.bill!
    this.checked = await Promise.all(checked.map(createOrderRow))
    this.outs = out.map(toDeliveryEntry)
    this.gather = gather.map(toPaymentEntry)
    this.log = log.map(toListEntry)
  }

  /** Returns the total of the order. It includes the freight, because the customer pays for it. */
  calcBillSumToCore() {
    return super.calcBillSumToCore() + this.amount('expresssumto')
  }

  /** Updates the totals. Payments for an order are separate bills, so the paid amount comes from the server. */
  calcSumTo() {
    super.calcSumTo()
    if (!this.loaded) return
    this.totals.paysumto = S2F(this.data.bill!.paysumto)
    this.totals.balancesumto = this.totals.billsumto - this.totals.paysumto
  }
}

/** The bill for one delivery of an order. */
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
