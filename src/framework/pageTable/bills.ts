import { getBillName } from '@/trade'
import {
  BILL_STATE_CANCEL,
  BILL_STATE_CHECKED,
  BILL_STATE_DRAFT,
  BILL_STATE_FORCEOVER,
  BILL_STATE_OVER,
  BILL_STATE_PRICEED,
  BILL_STATE_RECEIVED,
  BILL_STATE_SENDED,
  BILL_STATE_STOCKED,
  PLQ_ORDER_BILLTYPE,
} from '@/core/constants'
import type { ParamOf } from '@/core/pages'
import { FILTER, page, pick, type PageRow, type PageRows } from './description'

export const billEditor =
  (type: string): PageRow<'billSale'> =>
  (param) => {
    const keys = {
      billtype: param.billtype || 0,
      billid: param.billid || 0,
      ...pick(param, 'load_cache'),
    }
    const config = { icon: 'system', action: 'config' } as const
    return page('cancel', getBillName(param.billtype), type, keys, { footer: true }, config)
  }

/** All states after the draft, except `BILL_STATE_RED` (reversed). */
const postedStates = [
  BILL_STATE_PRICEED,
  BILL_STATE_CHECKED,
  BILL_STATE_STOCKED,
  BILL_STATE_SENDED,
  BILL_STATE_RECEIVED,
  BILL_STATE_CANCEL,
  BILL_STATE_OVER,
  BILL_STATE_FORCEOVER,
]

const statesOf = (billstate?: number) => {
  if (billstate === BILL_STATE_OVER) return postedStates
  return billstate === BILL_STATE_DRAFT ? [BILL_STATE_DRAFT] : [BILL_STATE_DRAFT, ...postedStates]
}

const captionOf = ({ billtype, billstate = 0 }: ParamOf<'billList'>) => {
  if (billtype) return getBillName(billtype) + '列表'
  return { [BILL_STATE_DRAFT]: '草稿单据', [BILL_STATE_OVER]: '经营历程' }[billstate] ?? ''
}

const filters = ['client', 'area', 'stock', 'position', 'ware', 'person', 'branch'] as const
const filterKeys = filters.flatMap((name) => [`${name}_id`, `${name}_name`] as const)

function billList(param: ParamOf<'billList'>) {
  const keys = pick(param, 'billtype', ...filterKeys, 'startdate', 'enddate')
  const caption = captionOf(param)
  if (param.billtype === PLQ_ORDER_BILLTYPE)
    return page('back', caption, 'lx-order-list', keys, {}, FILTER)
  const billstates = statesOf(param.billstate)
  return page('back', caption, 'lx-bill-list', { billstates, ...keys }, {}, FILTER)
}

export const billPages: PageRows = {
  billSale: billEditor('lx-bill-sale'),
  billSaleBack: billEditor('lx-bill-sale-back'),
  billPlqOrder: billEditor('lx-bill-plq-order'),
  billPlqOut: billEditor('lx-bill-plq-out'),
  billBuy: billEditor('lx-bill-buy'),
  billBuyBack: billEditor('lx-bill-buy-back'),
  billLose: billEditor('lx-bill-lose'),
  billGet: billEditor('lx-bill-get'),
  billAllot: billEditor('lx-bill-allot'),
  billCardChange: billEditor('lx-bill-card-change'),
  billGather: billEditor('lx-bill-gather'),
  billPay: billEditor('lx-bill-pay'),
  billExpense: billEditor('lx-bill-expense'),
  billIncome: billEditor('lx-bill-income'),
  billList,
}
