/*
 * Puts together the receipt template of a bill type as plain text. receiptTemplate reads the bill
 * type from a setting name, looks up its head, rows and foot in `parts`, and joins them with the
 * lines that these receipts share, such as number, date and dashes. Placeholders in braces stay in
 * the text unfilled.
 */
import { getBillName } from '@/trade'
import * as kind from '@/core/constants'

/** Receipts are 32 columns wide. */
const dashes = '-'.repeat(32)

interface Parts {
  head: string[]
  /** The column titles, followed by the lines for one row of the bill. */
  rows: string[]
  foot: string[]
}

/** The name of a ware or account has its own line, so that long names do not shift the columns below. */
const goods = (price: string, sum: string) => [
  '  数量      单价      金额',
  '{rownum}. {商品名称}({商品单位}) {商品属性}',
  `  {10数量}{10${price}}{${sum}}`,
]
const sold = goods('税后单价', '税后金额')
const moved = goods('单价', '金额')
const money = ['  科目                金额', '{rownum}. {科目名称}', '                      {金额}']

/**
 * Shared by `trade` and by the income and expense receipts, so a change here shows in all of them.
 */
const paid = ['单据金额：{单据金额}', '已付金额：{已付金额}', '未付金额：{未付金额}']
const trade = ['合计数量：{合计数量}', '优惠金额：{优惠金额}', ...paid]
const thanks = ['客服电话：{客服电话}', '谢谢惠顾，欢迎再次光临！']

/**
 * A bill type without an entry gets no template, which is why the value type includes undefined.
 */
const parts: Record<number, Parts | undefined> = {
  [kind.KVS_BILLTYPE_SALE]: { head: ['客户：{客户}'], rows: sold, foot: [...trade, ...thanks] },
  [kind.KVS_BILLTYPE_SALE_BACK]: { head: ['客户：{客户}'], rows: sold, foot: trade },
  [kind.KVS_BILLTYPE_BUY]: { head: ['供应商：{供应商}'], rows: sold, foot: trade },
  [kind.KVS_BILLTYPE_BUY_BACK]: { head: ['供应商：{供应商}'], rows: sold, foot: trade },
  [kind.KVS_BILLTYPE_ALLOT]: {
    head: ['调出：{出库仓库}', '调入：{入库仓库}'],
    rows: moved,
    foot: ['合计数量：{合计数量}'],
  },
  [kind.KVS_BILLTYPE_LOSE]: {
    head: ['仓库：{出库仓库}'],
    rows: moved,
    foot: ['合计数量：{合计数量}', '合计金额：{合计金额}'],
  },
  [kind.KVS_BILLTYPE_GET]: {
    head: ['仓库：{入库仓库}'],
    rows: moved,
    foot: ['合计数量：{合计数量}', '合计金额：{合计金额}'],
  },
  [kind.KVS_BILLTYPE_CARD_CHANGE]: {
    head: ['客户：{客户}'],
    rows: moved,
    foot: ['合计数量：{合计数量}'],
  },
  [kind.KVS_BILLTYPE_GATHER]: {
    head: ['客户：{客户}'],
    rows: money,
    foot: ['优惠金额：{优惠金额}', '收款金额：{合计金额}'],
  },
  [kind.KVS_BILLTYPE_RECHARGE]: {
    head: ['客户：{客户}'],
    rows: money,
    foot: ['充值金额：{单据金额}'],
  },
  [kind.KVS_BILLTYPE_PAY]: {
    head: ['供应商：{供应商}'],
    rows: money,
    foot: ['优惠金额：{优惠金额}', '付款金额：{合计金额}'],
  },
  [kind.KVS_BILLTYPE_INCOME]: { head: ['付款单位：{客户}'], rows: money, foot: paid },
  [kind.KVS_BILLTYPE_EXPENSE]: { head: ['收款单位：{客户}'], rows: money, foot: paid },
  [kind.PLQ_ORDER_BILLTYPE]: {
    head: ['客户：{客户}', '收货人：{收货人} {收货人电话}'],
    rows: sold,
    foot: ['应付运费：{应付运费}', ...trade, ...thanks],
  },
  [kind.PLQ_OUT_BILLTYPE]: {
    head: ['客户：{客户}', '仓库：{出库仓库}', '收货人：{收货人} {收货人电话}'],
    rows: sold,
    foot: ['合计数量：{合计数量}', '物流公司：{物流公司}', '物流单号：{物流单号}'],
  },
}

/** The receipt template of a bill type, by the name of its setting. Undefined for all other settings. */
export function receiptTemplate(setting: string, company: string): string | undefined {
  // `mobile_print_12` gives 12. For any other kind of name the match is null, Number(undefined) is
  // NaN, and `parts` has no entry under that key, so the check below returns undefined.
  const billtype = Number(/^mobile_print_(\d+)$/.exec(setting)?.[1])
  const bill = parts[billtype]
  if (!bill) return undefined
  // The titles go above `#明细` and the other lines between the two markers, so every `rows` list
  // must start with its title line.
  const [titles, ...row] = bill.rows
  return [
    company,
    `${getBillName(billtype)} {单据编号}`,
    '日期：{单据日期}',
    ...bill.head,
    '经手人：{经手人}',
    dashes,
    titles,
    '#明细',
    ...row,
    '#明细结束',
    dashes,
    ...bill.foot,
  ].join('\n')
}
