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

/** An order of a customer: edited like a sale until it is approved, followed from then on. */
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

  /** Its rows still to ship, its deliveries, its payments and its history. */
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

  /** The customer pays the freight. */
  calcBillSumToCore() {
    return super.calcBillSumToCore() + this.amount('expresssumto')
  }

  /** An order takes no payment itself: what was paid for it, be it before its approval, the server knows. */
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
