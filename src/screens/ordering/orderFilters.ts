import * as c from '@/core/constants'
import * as rows from '../filter/filterRows'

/** The criteria by which staff can filter the list of customers' orders. */
export const orderFilters = [
  ...rows.dateRange,
  rows.optionalChoice('billstates', '订单状态', [
    ['订单状态', []],
    ['待审核', [c.BILL_STATE_DRAFT]],
    ['待出库', [c.BILL_STATE_CHECKED]],
    ['待发货', [c.BILL_STATE_STOCKED]],
    ['待收获', [c.BILL_STATE_SENDED]],
    ['已收获', [c.BILL_STATE_RECEIVED]],
    ['已取消', [c.BILL_STATE_CANCEL]],
    ['已完成', [c.BILL_STATE_OVER]],
    ['强制完成', [c.BILL_STATE_FORCEOVER]],
  ]),
  rows.optionalChoice('paystates', '付款状态', [
    ['付款状态', []],
    ['未付款', [c.PAY_STATE_NO_PAY]],
    ['部分付款', [c.PAY_STATE_PART_PAY]],
    ['已付款', [c.PAY_STATE_ALL_PAY]],
  ]),
  rows.optionalChoice(
    'payselect',
    '支付方式',
    [
      ['全部', ''],
      ['已选支付方式', 1],
      ['未选支付方式', 2],
    ],
    0,
  ),
  rows.person,
  rows.client,
]
