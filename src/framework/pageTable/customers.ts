/*
 * Describes the pages on which customers order, pay, return goods and look at their cards.
 * `index.ts` offers them through `getExtraPageDescription`, so `getPageDescription` does not find
 * them. Nearly all rows have a fixed component; only `cardView` chooses it by a parameter, with
 * the help of `cardPages`.
 */
import { S2I } from '@/core/comDriver'
import { FILTER, page, pick, type PageRows } from './description'

/**
 * `PageOptions` allows only the literal `true` for `footer`. Without `as const` the type would
 * widen to boolean and no longer fit.
 */
const footer = { footer: true } as const

/** For each kind of card or coupon: the caption and the component of its page, and the name of the id parameter. */
const cardPages: Record<number, [caption: string, type: string, key: string] | undefined> = {
  1: ['会员卡', 'lx-card-view', 'card_id'],
  2: ['储值卡', 'lx-save-view', 'save_id'],
  3: ['代金券', 'lx-cash-coupon-view', 'cash_coupon_id'],
  4: ['优惠券', 'lx-prefer-coupon-view', 'prefer_coupon_id'],
}

/**
 * The pages for recharging, points and savings all get these ids, so a key added here reaches all
 * three.
 */
const cardKeys = ['tenant_id', 'tenant_app_id', 'client_id', 'card_id'] as const

export const customerPages: PageRows = {
  orderCreate: () =>
    page('cancel', '确认订单', 'lx-order-create', {}, { ...footer, serverMethod: 'ordersettle' }),
  orderPay: (param) =>
    page('cancel', '订单支付', 'lx-order-pay', pick(param, 'billid', 'show'), {
      ...footer,
      serverMethod: 'orderpayaction',
    }),
  orderPayState: (param) =>
    page('cancel', '付款记录', 'lx-order-pay-state', pick(param, 'bill'), footer),
  paymentDetails: (param) =>
    page('cancel', '支付结果', 'lx-payment-details', pick(param, 'bill', 'paymode')),
  transferPay: () => page('cancel', '转账支付', 'lx-transfer-pay'),

  // This page and `backView` take the same parameters and the same data source; only caption and
  // component differ.
  billView: (param) =>
    page('cancel', '订单详情', 'lx-bill-view', pick(param, 'billtype', 'billid'), {
      ...footer,
      serverMethod: 'bill',
    }),
  backView: (param) =>
    page('cancel', '退货详情', 'lx-back-view', pick(param, 'billtype', 'billid'), {
      ...footer,
      serverMethod: 'bill',
    }),
  orderOutCenter: (param) =>
    page('cancel', '出库发货记录', 'lx-order-out-center', pick(param, 'bill')),
  orderBackSelect: (param) =>
    page('back', '申请退货', 'lx-order-back-select', pick(param, 'order_bill'), footer),
  followJournal: (param) => page('cancel', '操作日志', 'lx-follow-journal', pick(param, 'bill')),
  // The two empty objects hold the places of the parameters and the options, so that the button
  // comes in the right position.
  followList: () =>
    page('cancel', '商品关注', 'lx-follow-list', {}, {}, { icon: 'cart', action: 'cart' }),
  plqBackList: () => page('cancel', '退货单', 'lx-table-back-list', {}, {}, FILTER),

  addressList: (param) =>
    page('cancel', '收货地址', 'lx-address-list', pick(param, 'selectMode'), footer),
  addressEdit: (param) => page('cancel', '编辑地址', 'lx-address-edit', pick(param, 'addressid')),

  rechargeCreate: () => page('cancel', '余额充值', 'lx-recharge-create'),
  cardView: ({ consumer_type, consumer_id }) => {
    // The kind may arrive as a number or as text, and the keys of `cardPages` are numbers, hence
    // `S2I`. A kind that is not in the table gives an empty caption and an empty tag instead of an
    // exception.
    const [caption, type, key] = cardPages[S2I(consumer_type)] ?? ['', '', '']
    // Each component expects the id under a name of its own: kind 3 with id 7 passes `{
    // cash_coupon_id: 7 }`.
    return page('back', caption, type, { [key]: consumer_id })
  },
  cardRecharge: (param) =>
    page('back', '充值', 'lx-all-recharge-create', pick(param, ...cardKeys), {
      serverMethod: 'cardrecharge',
    }),
  cardPoints: (param) => page('back', '积分明细', 'lx-card-point-change', pick(param, ...cardKeys)),
  cardSaves: (param) => page('back', '储值明细', 'lx-card-save-change', pick(param, ...cardKeys)),
  cardMemo: () =>
    page('back', '使用须知', 'lx-card-type-memo', {}, { serverMethod: 'cardtypememo' }),
}
