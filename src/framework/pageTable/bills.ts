/*
 * Describes the editors of the various bills and the list of bills. The editors differ only in
 * their component, so `billEditor` takes its tag and returns the row; the caption follows from the
 * bill type given on opening, not from the page name. The list turns the one requested state into
 * the full set of states to show. Orders go to a list component of their own, which gets no
 * states.
 */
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

/** Describes the page for editing one kind of bill. `type` is the tag of the page's component, e.g. `lx-bill-sale`. */
export const billEditor =
  (type: string): PageRow<'billSale'> =>
  (param) => {
    // `billtype` and `billid` are always present, as 0 if not given. `load_cache` is left out if
    // the opener did not pass it.
    const billParam = {
      billtype: param.billtype || 0,
      billid: param.billid || 0,
      ...pick(param, 'load_cache'),
    }
    // Without `as const`, `action` would be a plain string and would not fit the type `Button`.
    const configButton = { icon: 'system', action: 'config' } as const
    const caption = getBillName(param.billtype)
    return page('cancel', caption, type, billParam, { footer: true }, configButton)
  }

/** The states after the draft. `BILL_STATE_RED` is missing, because the list never shows reversed bills. */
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

/** The states of the bills that a list shows: only drafts, only posted bills, or both. */
const listedStates = (chosenState?: number) => {
  // `BILL_STATE_OVER` stands for all posted states here, not just for itself: 1002 gives eight
  // states, 2 gives only `[2]`, and no state or any other gives all nine.
  if (chosenState === BILL_STATE_DRAFT) return [BILL_STATE_DRAFT]
  if (chosenState === BILL_STATE_OVER) return postedStates
  return [BILL_STATE_DRAFT, ...postedStates]
}

/**
 * The bill type takes precedence over the state: type 15004 with state 1002 gives 销售单列表, not 经营历程.
 */
const listCaption = ({ billtype, billstate }: ParamOf<'billList'>) => {
  if (billtype) return getBillName(billtype) + '列表'
  if (billstate === BILL_STATE_DRAFT) return '草稿单据'
  if (billstate === BILL_STATE_OVER) return '经营历程'
  return ''
}

const filters = ['client', 'area', 'stock', 'position', 'ware', 'person', 'branch'] as const
/**
 * Each name yields two keys, e.g. `client_id` and `client_name`, so the seven filters give 14
 * keys.
 */
const filterKeys = filters.flatMap((name) => [`${name}_id`, `${name}_name`] as const)

function billListPage(param: ParamOf<'billList'>) {
  const caption = listCaption(param)
  const filter = pick(param, 'billtype', ...filterKeys, 'startdate', 'enddate')
  // The strict comparison works for a type given as '10001' too, because `findDescription`
  // converts numeric parameters before it calls the row. A given `billstate` is not passed on to
  // this list.
  if (param.billtype === PLQ_ORDER_BILLTYPE)
    return page('back', caption, 'lx-order-list', filter, {}, FILTER)

  const billFilter = { billstates: listedStates(param.billstate), ...filter }
  return page('back', caption, 'lx-bill-list', billFilter, {}, FILTER)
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
  billList: billListPage,
}
