import type { BaseBill, BillForm, BillKey, BillParam, BillTotals } from '@/bill'
import type { Command } from './billCommands'
import {
  AllotBillWorker,
  BuyBackBillWorker,
  BuyBillWorker,
  CardChangeBillWorker,
  ExpenseBillWorker,
  GatherBillWorker,
  GetBillWorker,
  IncomeBillWorker,
  LoseBillWorker,
  PayBillWorker,
  PlqOrderBillWorker,
  PlqOutBillWorker,
  RechargeBillWorker,
  SaleBackBillWorker,
  SaleBillWorker,
} from '@/bill'

type HeadField = [key: BillKey, caption: string]
type TotalField = [total: keyof BillTotals, caption: string]

/** Describes the editor of one kind of bill, from top to bottom. */
export interface BillView {
  worker: new (form: BillForm, param: BillParam) => BaseBill
  head: HeadField[]
  /** What the rows contain: goods with prices, goods with quantities only, or accounts. */
  rows: 'priced' | 'counted' | 'accounts'
  /**
   * The captions of the amount paid and of the company's account for it. If missing, these two fields are not shown.
   */
  payment?: [amount: string, account: string]
  /** Shows the discount on the whole bill. */
  prefer?: true
  totals?: TotalField[]
  /** Shows the default discount and tax rate for new rows. */
  defaults?: true
  /** Shows the carrier with the freight and other charges. */
  freight?: true
  /** Shows the carrier with the tracking number. */
  tracking?: true
  /** The footer buttons besides "print"; by default "save as draft" and "post". */
  commands?: Command[]
}

const tradeTotals: TotalField[] = [
  ['warequantity', '合计数量'],
  ['waresumto', '合计金额'],
  ['billsumto', '单据金额'],
  ['paysumto', '已收金额'],
  ['balancesumto', '未收金额'],
]

const tradeView = { rows: 'priced', prefer: true, totals: tradeTotals, defaults: true } as const
const accountsView = {
  rows: 'accounts',
  totals: [['billsumto', '单据金额']] as TotalField[],
} as const
const receivedCaptions: [string, string] = ['收款金额', '收款账户']
const paidCaptions: [string, string] = ['付款金额', '付款账户']

/** What the editor shows for each kind of bill, by the component tag in the page table, e.g. 'lx-bill-sale'. */
export const billViews: Record<string, BillView> = {
  'lx-bill-sale': {
    worker: SaleBillWorker,
    head: [
      ['stock_out', '出库仓库'],
      ['customer', '客户'],
      ['cardname', '会员卡'],
    ],
    ...tradeView,
    payment: receivedCaptions,
    freight: true,
  },
  'lx-bill-sale-back': {
    worker: SaleBackBillWorker,
    head: [
      ['stock_in', '入库仓库'],
      ['customer', '客户'],
    ],
    ...tradeView,
    payment: paidCaptions,
  },
  'lx-bill-buy': {
    worker: BuyBillWorker,
    head: [
      ['stock_in', '入库仓库'],
      ['provider', '供应商'],
    ],
    ...tradeView,
    payment: paidCaptions,
    freight: true,
  },
  'lx-bill-buy-back': {
    worker: BuyBackBillWorker,
    head: [
      ['provider', '供应商'],
      ['stock_out', '出库仓库'],
    ],
    ...tradeView,
    payment: receivedCaptions,
  },
  'lx-bill-plq-order': {
    worker: PlqOrderBillWorker,
    head: [['customer', '客户']],
    ...tradeView,
    defaults: undefined,
    commands: ['actiondraft', 'actioncheck'],
  },
  'lx-bill-plq-out': {
    worker: PlqOutBillWorker,
    head: [
      ['stock_out', '出库仓库'],
      ['customer', '客户'],
    ],
    rows: 'priced',
    totals: tradeTotals.slice(0, 3),
    tracking: true,
    commands: ['actionsend', 'actionreceive'],
  },
  'lx-bill-allot': {
    worker: AllotBillWorker,
    head: [
      ['stock_in', '入库仓库'],
      ['stock_out', '出库仓库'],
    ],
    rows: 'counted',
  },
  'lx-bill-lose': { worker: LoseBillWorker, head: [['stock_out', '出库仓库']], rows: 'counted' },
  'lx-bill-get': { worker: GetBillWorker, head: [['stock_in', '入库仓库']], rows: 'counted' },
  'lx-bill-card-change': {
    worker: CardChangeBillWorker,
    head: [
      ['stock_out', '出库仓库'],
      ['customer', '客户'],
    ],
    rows: 'counted',
  },
  'lx-bill-gather': {
    worker: GatherBillWorker,
    head: [['customer', '客户']],
    ...accountsView,
    prefer: true,
  },
  'lx-bill-recharge': {
    worker: RechargeBillWorker,
    head: [['customer', '收款单位']],
    ...accountsView,
    prefer: true,
  },
  'lx-bill-pay': {
    worker: PayBillWorker,
    head: [['provider', '供应商']],
    ...accountsView,
    prefer: true,
  },
  'lx-bill-income': {
    worker: IncomeBillWorker,
    head: [['customer', '付款单位']],
    ...accountsView,
    payment: paidCaptions,
  },
  'lx-bill-expense': {
    worker: ExpenseBillWorker,
    head: [['customer', '收款单位']],
    ...accountsView,
    payment: paidCaptions,
  },
}
