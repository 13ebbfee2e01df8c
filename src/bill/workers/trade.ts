/*
 * Defines the bills that trade goods for money. All four share the keys from `tradeBillKeys` and
 * differ in partner, warehouse and extras. Sales and purchase returns take goods out of a
 * warehouse, while purchases and sales returns bring them in.
 */
import { BaseBill } from '../BaseBill'
import type { BillKey } from '../billKeys'
import { buyBackGrid, buyGrid, saleBackGrid, saleGrid } from '../rows/grids'
import { commandKeys, commonKeys } from './keySets'

/**
 * Spread into sales and purchases; the two returns have no freight fields.
 */
const freightKeys: BillKey[] = ['express', 'express_account', 'expresssumto', 'expressdirpaysumto']

/** Returns the keys of a sale, purchase or return: the shared fields and buttons, and those in `own`. */
const tradeBillKeys = (partner: BillKey, stock: BillKey, ...own: BillKey[]): BillKey[] => [
  ...commonKeys,
  partner,
  'person',
  'branch',
  stock,
  'defdiscount',
  'deftax',
  'paydate',
  'payment',
  'paymentsumto',
  'multipay',
  'prefersumto',
  ...own,
  'grdMain',
  'inputbarcode',
  'actionselectware',
  ...commandKeys,
]

export class SaleBillWorker extends BaseBill {
  grid = saleGrid
  /**
   * Cards and coupons are offered on sales alone. `as const` keeps the literal types of these
   * keys, which would otherwise widen to `string`.
   */
  keys = [
    ...tradeBillKeys('customer', 'stock_out', 'chargesumto', 'receive', ...freightKeys),
    ...(['inputcardno', 'cardname', 'actioncard', 'actionsave'] as const),
    ...(['actioncashcoupon', 'actionprefercoupon'] as const),
  ]
  summaryWord = '销售'
}

export class SaleBackBillWorker extends BaseBill {
  grid = saleBackGrid
  keys = tradeBillKeys('customer', 'stock_in')
  summaryWord = '销售退货'
}

export class BuyBillWorker extends BaseBill {
  grid = buyGrid
  keys = tradeBillKeys('provider', 'stock_in', 'chargesumto', ...freightKeys)
  summaryWord = '采购'
}

export class BuyBackBillWorker extends BaseBill {
  grid = buyBackGrid
  /**
   * Goods go back to the supplier, so the partner is that of a purchase but the warehouse field is
   * `stock_out`.
   */
  keys = tradeBillKeys('provider', 'stock_out')
  summaryWord = '采购退货'
}
