/*
 * Validates a bill against the company's records and the booking rules, and reports the first
 * fault it meets by throwing a Refusal; a bill that passes yields no result. checkBill tests the
 * bill's form first, then its references, then the bills it settles, and its arithmetic last.
 * checkPostable covers the partner and the stores separately. It looks up the booking rule without
 * testing that there is one, so it relies on the billtype having passed checkBill.
 */
import { getBillPreferDir } from '@/trade'
import * as c from '@/core/constants'
import type { Basic, WareDetail } from '@/server/contract'
import { headerRecordTypes, referencesIn, rowNameTypes, rowRecordTypes } from '@/server/billFilling'
import { Refusal } from '../refusal'
import type { Company } from '../world'
import { goodsRowsOf, bookingRules, moneyRowsOf, type Bill } from './bill'
import { money } from './money'

type Ids = Record<string, unknown>

/** Refuses a bill that is incomplete, has wrong totals or refers to records that the company does not have. */
export function checkBill(company: Company, bill: Bill) {
  if (!bookingRules[bill.billtype]) throw new Refusal('不支持此类单据！')
  if (!bill.number.trim()) throw new Refusal('请输入单据编号！')
  if (!bill.detail.length) throw new Refusal('请输入明细数据！')
  checkRecords(company, bill)
  // Settle rows without a settle_bill_id, such as the default one from `draw`, name no bill and
  // are skipped.
  const settled = bill.settle.map(({ settle_bill_id }) => settle_bill_id).filter(Boolean)
  if (!settled.every((id) => company.bills.some((other) => other.id === id)))
    throw new Refusal('结算的单据不存在！')
  checkTotals(bill)
}

/** Refuses to post a bill if it lacks a partner or a store that it needs. */
export function checkPostable(bill: Bill) {
  const { debtSign, stockSign } = bookingRules[bill.billtype]!
  // An unpaid rest needs a partner who owes it.
  if (debtSign && !bill.client_id && money(bill.balancesumto)) throw new Refusal('请选择往来单位！')
  // The comparison is with undefined because 0 is a meaningful value: a transfer between stores
  // must go on to the loop, where it needs both stores and they must differ.
  if (stockSign === undefined) return
  for (const { stock_in_id, stock_out_id } of goodsRowsOf(bill)) {
    if ((stockSign >= 0 && !stock_in_id) || (stockSign <= 0 && !stock_out_id))
      throw new Refusal('请选择仓库！')
    if (!stockSign && stock_in_id === stock_out_id) throw new Refusal('调入和调出仓库不能相同！')
  }
}

/** Refuses a bill that refers to records of other companies or to deleted ones. */
function checkRecords({ records }: Company, bill: Bill) {
  // Ids are compared strictly, so an id given as a string does not match a numeric one. The record
  // is returned so that callers can also test its fields.
  const find = (basictype: number, id: unknown): Basic => {
    const record = records[basictype]?.find((entry) => entry.id === id)
    if (!record || record.deleted) throw new Refusal('单据中有不存在的记录！')
    return record
  }
  const check = (named: object, kinds: Record<string, number>) =>
    referencesIn(named as Ids, kinds).forEach(({ basictype, id }) => find(basictype, id))

  check(bill, headerRecordTypes)
  for (const row of bill.detail) check(row, { ...rowRecordTypes, ...rowNameTypes })
  for (const { client_id } of moneyRowsOf(bill))
    if (client_id) find(c.KVS_BASICTYPE_CLIENT, client_id)
  for (const row of goodsRowsOf(bill)) {
    checkWare(find(c.KVS_BASICTYPE_WARE, row.ware_id), row)
    for (const side of ['in', 'out'] as const) {
      // A position is optional, but if given it must lie in the store on the same side of the row:
      // position_in_id is tested against stock_in_id, position_out_id against stock_out_id.
      const position = row[`position_${side}_id`]
      if (!position) continue
      if (find(c.KVS_BASICTYPE_POSITION, position).stock_id !== row[`stock_${side}_id`])
        throw new Refusal('货位不属于所选仓库！')
    }
  }
}

function checkWare(ware: Basic, { quantity, unitno, unitrate, prop_value_id }: WareDetail) {
  const refuse = (fault: string) => {
    throw new Refusal(`${fault}，商品名称【${ware.name}】`)
  }
  const units = (ware.unit ?? []) as { unitno: number; unitrate: number }[]
  // Without a unitno the row is in the base unit, whose rate is 1. An unknown unitno gives
  // undefined, which matches no numeric unitrate, so the row is refused below.
  const rate = unitno ? units.find((unit) => unit.unitno === unitno)?.unitrate : 1
  const skus = (ware.useprop ? ware.sku : [{ prop_value_id: '' }]) as { prop_value_id: string }[]
  // Written as a negation so that NaN or a missing quantity is refused along with 0 and negative
  // numbers.
  if (!(quantity > 0)) refuse('请输入明细数量')
  if (rate !== unitrate) refuse('商品单位有误')
  if (!skus.some((sku) => sku.prop_value_id === prop_value_id)) refuse('请选择商品属性')
}

/** Refuses a bill if its totals do not match its rows. */
function checkTotals(bill: Bill) {
  const sum = <Row>(rows: Row[], of: (row: Row) => number) =>
    rows.reduce((total, row) => total + of(row), 0)
  const sumOfRows = (orientation: number) =>
    sum(
      moneyRowsOf(bill).filter((row) => row.orientation === orientation),
      ({ sumto }) => sumto,
    )
  const goods = goodsRowsOf(bill)
  const waresumto =
    sum(goods, ({ discountsumto }) => discountsumto) + sumOfRows(c.BILL_ORIENTATION_ACCOUNT)
  const taxation = sum(goods, (row) => row.taxation)
  const prefersumto = getBillPreferDir(bill.billtype) * sumOfRows(c.BILL_ORIENTATION_PREFER)
  const freight = bookingRules[bill.billtype]?.addsFreight ? (bill.expresssumto ?? 0) : 0
  // Goods of 100 with a taxation of 13 and a charge of 5 give a billsumto of 118; payments of 100
  // then leave a balancesumto of 18.
  const billsumto =
    waresumto + taxation + sumOfRows(c.BILL_ORIENTATION_CHARGE) + prefersumto + freight
  const paysumto = sumOfRows(c.BILL_ORIENTATION_PAYMENT)
  const totals = { waresumto, taxation, billsumto, paysumto, balancesumto: billsumto - paysumto }

  // Both sides pass through `money`, as the totals made by `draw` do, so float noise from adding
  // up rows is not compared directly.
  for (const [name, total] of Object.entries(totals))
    if (money(bill[name as keyof typeof totals]) !== money(total))
      throw new Refusal('单据金额与明细不符！')
}
