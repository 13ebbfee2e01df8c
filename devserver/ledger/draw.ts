/*
 * Builds complete draft bills from a short sketch, so that callers give only the facts and never
 * the derived amounts. `draw` turns each goods line into a row through goodsRow, adds up the rows,
 * and then creates the money rows for accounts, charge, preference and payments. The totals follow
 * the same formula that checkTotals in check.ts applies, so a change to one has to be made in the
 * other. The bill is returned to the caller; `draw` itself does not add it to the company's bills.
 */
import { getBillPreferDir } from '@/trade'
import * as c from '@/core/constants'
import type { Basic, MoneyDetail, WareDetail } from '@/server/contract'
import type { Company } from '../world'
import { accountIdOf } from './accounts'
import { bookingRules, type Bill } from './bill'
import { money } from './money'
import { nextNumber } from './numbers'

export interface SketchLine {
  ware: Basic
  quantity: number
  price: number
  /**
   * The quantity counts units of this unitno: a quantity of 2 with a unitrate of 12 is 24 base
   * units. Both fields must agree with the ware's own units, or checkWare refuses the row.
   */
  unitno?: number
  unitrate?: number
  sku?: string
  batch?: Pick<WareDetail, 'batch_id' | 'blocknumber' | 'productdate' | 'expiredate'>
  /**
   * The percentage of the price that is still charged, so 90 takes off a tenth and 100, the
   * default, takes off nothing.
   */
  discount?: number
  taxrate?: number
  /** Fields of the row that replace those made by `draw`. */
  more?: Partial<WareDetail>
}

/** The data that defines a bill. `draw` calculates its rows and totals. */
export interface BillSketch extends Partial<
  Pick<Bill, 'client_id' | 'person_id' | 'card' | 'settle'>
> {
  billtype: number
  createtime: number
  creator: { id: number; name: string }
  /** The stores that the goods leave (`from`) and go to (`to`). */
  from?: number
  to?: number
  goods?: SketchLine[]
  /** The rows of a bill without goods: an amount for each account. */
  accounts?: [account_id: number, sumto: number][]
  /**
   * If this list is present, even empty, paidFrom is ignored.
   */
  paid?: [account_id: number, sumto: number][]
  /** Instead of `paid`: the account through which the whole total is paid. */
  paidFrom?: number
  /**
   * Given without regard to direction; getBillPreferDir decides for the bill type how it enters
   * the total.
   */
  prefersumto?: number
  chargesumto?: number
  /** The freight of an order. */
  expresssumto?: number
  memo?: string
}

const noBatch = { batch_id: '', blocknumber: '', productdate: 0, expiredate: 0 }

function goodsRow(
  { billtype, from = 0, to = 0 }: BillSketch,
  line: SketchLine,
  id: number,
): WareDetail {
  const { ware, quantity, price, discount = 100, taxrate = 0 } = line
  // Each amount is built on the one before, already passed through `money`. Quantity 3 at price 10
  // with discount 90 and taxrate 10 gives sumto 30, discountsumto 27 and taxation 2.7, hence
  // taxsumto 29.7 and taxprice 9.9. The quantity must not be 0, because taxprice divides by it.
  const sumto = money(quantity * price)
  const discountsumto = money((sumto * discount) / 100)
  const taxation = money((discountsumto * taxrate) / 100)
  // Only a stockSign of 1 makes the row incoming; transfers and types without a stockSign count as
  // outgoing. `line.more` comes last and overrides single fields, but nothing else in the row is
  // recalculated from it.
  return {
    id,
    orientation:
      bookingRules[billtype]?.stockSign === 1
        ? c.BILL_ORIENTATION_WARE_IN
        : c.BILL_ORIENTATION_WARE_OUT,
    ware_id: ware.id,
    prop_value_id: line.sku ?? '',
    unitno: line.unitno ?? 0,
    unitrate: line.unitrate ?? 1,
    ...noBatch,
    ...line.batch,
    provider_id: 0,
    pricetype: 0,
    stock_in_id: to,
    position_in_id: 0,
    stock_out_id: from,
    position_out_id: 0,
    quantity,
    price,
    sumto,
    discount,
    discountprice: money((price * discount) / 100),
    discountsumto,
    taxrate,
    taxation,
    taxprice: money((discountsumto + taxation) / quantity),
    taxsumto: money(discountsumto + taxation),
    state: c.BILL_DETAIL_STATE_NORMAL,
    memo: '',
    ...line.more,
  }
}

/** Creates a draft with its rows and totals and the next free number. */
export function draw(company: Company, sketch: BillSketch, nextId: () => number): Bill {
  const { billtype, createtime, creator, goods = [], accounts = [] } = sketch
  const { prefersumto = 0, chargesumto = 0, expresssumto = 0 } = sketch
  // Looked up only for the branch; if the person is not found, branch_id stays undefined.
  const person = company.records[c.KVS_BASICTYPE_PERSON]?.find(({ id }) => id === sketch.person_id)
  const rows = goods.map((line) => goodsRow(sketch, line, nextId()))
  // An amount of 0 makes no row and uses up no id.
  const moneyRow = (orientation: number, account_id: number, sumto: number): MoneyDetail[] =>
    sumto ? [{ id: nextId(), orientation, account_id, sumto }] : []
  const moneyRows = (orientation: number, list: [number, number][]) =>
    list.flatMap(([account_id, sumto]) => moneyRow(orientation, account_id, sumto))

  const sum = (list: number[]) => money(list.reduce((total, value) => total + value, 0))
  // Taken from the finished rows, so a discountsumto replaced through `more` is counted in the
  // total.
  const waresumto = sum([
    ...rows.map(({ discountsumto }) => discountsumto),
    ...accounts.map(([, sumto]) => sumto),
  ])
  const taxation = sum(rows.map((row) => row.taxation))
  const preferred = getBillPreferDir(billtype) * prefersumto
  const billsumto = sum([waresumto, taxation, chargesumto, preferred, expresssumto])
  // The default needs billsumto, so payments can be settled only after the total is known. With
  // paidFrom the paysumto equals billsumto and the balance is 0.
  const { paidFrom, paid = paidFrom ? [[paidFrom, billsumto]] : [] } = sketch
  const paysumto = sum(paid.map(([, sumto]) => sumto))

  // Ids are handed out in the order of evaluation: goods rows first, then the bill, then its money
  // rows. The PREFER row keeps prefersumto without its direction, since checkTotals applies
  // getBillPreferDir to the row again. Unless the sketch has its own settle list, a paid bill gets
  // one settle row for the whole paysumto that names no other bill.
  return {
    id: nextId(),
    billtype,
    billstate: c.BILL_STATE_DRAFT,
    number: nextNumber(company, billtype, createtime, creator.id),
    createtime,
    paydate: 0,
    creator_id: creator.id,
    creator_name: creator.name,
    creatortype: c.CREATE_TYPE_PERSON,
    client_id: sketch.client_id,
    person_id: sketch.person_id,
    branch_id: person?.branch_id as number | undefined,
    stock_in_id: sketch.to,
    stock_out_id: sketch.from,
    card: sketch.card,
    memo: sketch.memo ?? '',
    defdiscount: 100,
    deftax: 0,
    prefersumto,
    chargesumto,
    expresssumto,
    warequantity: sum(rows.map(({ quantity }) => quantity)),
    waresumto,
    taxation,
    billsumto,
    paysumto,
    balancesumto: money(billsumto - paysumto),
    detail: [
      ...rows,
      ...moneyRows(c.BILL_ORIENTATION_ACCOUNT, accounts),
      ...moneyRow(
        c.BILL_ORIENTATION_CHARGE,
        accountIdOf(company, c.ACCOUNT_TYPE_CHARGE),
        chargesumto,
      ),
      ...moneyRow(
        c.BILL_ORIENTATION_PREFER,
        accountIdOf(company, c.ACCOUNT_TYPE_PREFER),
        prefersumto,
      ),
      ...moneyRows(c.BILL_ORIENTATION_PAYMENT, paid),
    ],
    settle: sketch.settle ?? (paysumto ? [{ sumto: paysumto }] : []),
  }
}
