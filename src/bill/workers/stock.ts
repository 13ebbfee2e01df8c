import { BaseBill } from '../BaseBill'
import type { BillKey } from '../billKeys'
import { allotGrid, stockGainGrid, outgoingGoodsGrid } from '../rows/grids'
import { commandKeys, commonKeys } from './keySets'

const goodsBillKeys = (before: BillKey[], ...stocks: BillKey[]): BillKey[] => [
  ...commonKeys,
  ...before,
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

/** Goods that a customer gets for the points of a member card. */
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
