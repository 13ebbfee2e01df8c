import { BaseBill } from '../BaseBill'
import type { BillKey } from '../billKeys'
import { allotGrid, getGrid, goodsOut } from '../rows/grids'
import { commands, common } from './keySets'

const goodsKeys = (before: BillKey[], ...stocks: BillKey[]): BillKey[] => [
  ...common,
  ...before,
  'person',
  'branch',
  ...stocks,
  'grdMain',
  'inputbarcode',
  'actionselectware',
  ...commands,
]

export class AllotBillWorker extends BaseBill {
  grid = allotGrid
  keys = goodsKeys([], 'stock_in', 'stock_out')
}

export class LoseBillWorker extends BaseBill {
  grid = goodsOut
  keys = goodsKeys([], 'stock_out')
}

export class GetBillWorker extends BaseBill {
  grid = getGrid
  keys = goodsKeys([], 'stock_in')
}

/** Goods for the points of the card that the bill came with. */
export class CardChangeBillWorker extends BaseBill {
  grid = goodsOut
  keys = [...goodsKeys(['customer'], 'stock_out'), 'actioncard' as const]
  summaryWord = '积分兑换'

  checkData(billstate: number) {
    return super.checkData(billstate) || (this.card?.id ? undefined : '请选择会员卡!')
  }
}
