import { BaseBill } from '../BaseBill'
import type { BillKey } from '../billKeys'
import { allotGrid, stockGainGrid, outgoingGoodsGrid } from '../rows/grids'
import { commandKeys, commonKeys } from './keySets'

/** Returns the fields and buttons of a bill that moves goods without payment. `stocks` are its warehouse fields. */
const goodsBillKeys = (partnerKeys: BillKey[], ...stocks: BillKey[]): BillKey[] => [
  ...commonKeys,
  ...partnerKeys,
  'person',
  'branch',
  ...stocks,
  'grdMain',
  'inputbarcode',
  'actionselectware',
  ...commandKeys,
]

export class AllotBillWorker extends BaseBill {
  grid = allotGrid
  keys = goodsBillKeys([], 'stock_in', 'stock_out')
}

export class LoseBillWorker extends BaseBill {
  grid = outgoingGoodsGrid
  keys = goodsBillKeys([], 'stock_out')
}

export class GetBillWorker extends BaseBill {
  grid = stockGainGrid
  keys = goodsBillKeys([], 'stock_in')
}

/** A bill for goods that a customer gets in exchange for the points on a member card. */
export class CardChangeBillWorker extends BaseBill {
  grid = outgoingGoodsGrid
  keys = [...goodsBillKeys(['customer'], 'stock_out'), 'actioncard' as const]
  summaryWord = '积分兑换'

  checkData(billstate: number) {
    const fault = super.checkData(billstate)
    if (fault) return fault
    if (!this.card?.id) return '请选择会员卡!'
  }
}
