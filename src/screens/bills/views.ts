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

type Cell = [key: BillKey, caption: string]
type Figure = [total: keyof BillTotals, caption: string]

/** What the screen of a kind of bill shows, from top to bottom. */
export interface BillView {
  worker: new (form: BillForm, param: BillParam) => BaseBill
  head: Cell[]
  /** Goods with prices, goods that are only counted, or accounts. */
  rows: 'priced' | 'counted' | 'accounts'
  /** The captions of amount and account. */
  payment?: [amount: string, account: string]
  prefer?: true
  totals?: Figure[]
  /** The discount and tax rate that new rows take over. */
  defaults?: true
  freight?: true
  /** The carrier and the number under which the goods can be followed. */
  tracking?: true
  /** What the footer offers beside printing, where a key of the kind shows it; else to save and to post. */
  commands?: Command[]
}

const tradeTotals: Figure[] = [
  ['warequantity', '合计数量'],
  ['waresumto', '合计金额'],
  ['billsumto', '单据金额'],
  ['paysumto', '已收金额'],
  ['balancesumto', '未收金额'],
]

const trade = { rows: 'priced', prefer: true, totals: tradeTotals, defaults: true } as const
const money = { rows: 'accounts', totals: [['billsumto', '单据金额']] as Figure[] } as const
const received: [string, string] = ['收款金额', '收款账户']
const paid: [string, string] = ['付款金额', '付款账户']

/** By the tags under which the pages name them. */
export const views: Record<string, BillView> = {
  'lx-bill-sale': {
    worker: SaleBillWorker,
    head: [
      ['stock_out', '出库仓库'],
      ['customer', '客户'],
      ['cardname', '会员卡'],
    ],
    ...trade,
    payment: received,
    freight: true,
  },
  'lx-bill-sale-back': {
    worker: SaleBackBillWorker,
    head: [
      ['stock_in', '入库仓库'],
      ['customer', '客户'],
    ],
    ...trade,
    payment: paid,
  },
  'lx-bill-buy': {
    worker: BuyBillWorker,
    head: [
      ['stock_in', '入库仓库'],
      ['provider', '供应商'],
    ],
    ...trade,
    payment: paid,
    freight: true,
  },
  'lx-bill-buy-back': {
    worker: BuyBackBillWorker,
    head: [
      ['provider', '供应商'],
      ['stock_out', '出库仓库'],
    ],
    ...trade,
    payment: received,
  },
  'lx-bill-plq-order': {
    worker: PlqOrderBillWorker,
    head: [['customer', '客户']],
    ...trade,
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
    ...money,
    prefer: true,
  },
  'lx-bill-recharge': {
    worker: RechargeBillWorker,
    head: [['customer', '收款单位']],
    ...money,
    prefer: true,
  },
  'lx-bill-pay': { worker: PayBillWorker, head: [['provider', '供应商']], ...money, prefer: true },
  'lx-bill-income': {
    worker: IncomeBillWorker,
    head: [['customer', '付款单位']],
    ...money,
    payment: paid,
  },
  'lx-bill-expense': {
    worker: ExpenseBillWorker,
    head: [['customer', '收款单位']],
    ...money,
    payment: paid,
  },
}
