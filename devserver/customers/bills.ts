/*
 * Shows signed-in customers their orders and returns, and lets them cancel, comment on, confirm or
 * return goods. Lists are filtered by client, and single bills are fetched through
 * `requireOwnBill`. The quantities shipped and returned are not read from the order:
 * `shippedAndReturned` adds them up from the company's bills, both for the details and for the
 * limit of a new return. The methods change bills in place and add journal entries, which
 * `billDetails` hands out as `log`.
 */
import { getBillStateName, getWarePropValueName, getWareUnitName, type Ware } from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import * as c from '@/core/constants'
import type {
  CustomerBill,
  CustomerBillLine,
  CustomerBillRow,
  CustomerDelivery,
  ListData,
  ListParam,
  ShopSources,
  OrderPayAction,
  WareDetail,
} from '@/server/contract'
import {
  draw,
  goodsRowsOf,
  isPosted,
  isWithdrawn,
  money,
  setDeliveryState,
  now,
  paymentStatus,
  type Bill,
} from '../ledger'
import { pageOf } from '../methods/basic'
import { Refusal } from '../refusal'
import type { Customer, CustomerMethods, SourcesFor } from './caller'
import { addLogEntry } from './journal'
import { requireOwnBill } from './own'
import { cancelPayments } from './payments'
import { balanceOf } from './user'

/**
 * Deliveries are not in this list. The customer sees them as `out` of an order and confirms them
 * with `plqClientOutOver`, which asks for that type itself.
 */
const viewableTypes = [c.PLQ_ORDER_BILLTYPE, c.PLQ_BACK_BILLTYPE]

/** Finds an order or a return of the customer. Refuses all other bills. */
function requireViewableBill(
  customer: Customer,
  { billtype, billid }: { billtype: number; billid: number },
) {
  // The type comes from the request, so it is tested before the lookup. Otherwise naming another
  // type would be enough to open a delivery here.
  if (!viewableTypes.includes(Number(billtype))) throw new Refusal('单据不存在！')
  return requireOwnBill(customer, billid, Number(billtype))
}

/** The customer's bills of one type, the newest first. */
function listBills(
  { company, client }: Customer,
  billtype: number,
  {
    startdate = 0,
    enddate = Infinity,
    searchstr,
    ...page
  }: Partial<ShopSources['orderlist']['param']>,
): ListData<CustomerBillRow> {
  // `filter` makes a new array, so sorting leaves the order of `company.bills` alone. Both dates
  // are inclusive. Bills with the same time are sorted by id, so that rows do not change places
  // between two pages.
  const found = company.bills
    .filter((bill) => bill.billtype === billtype && bill.client_id === client.id)
    .filter(({ createtime }) => createtime >= startdate && createtime <= enddate)
    .filter(({ number }) => number.toLowerCase().includes(S2S(searchstr).trim().toLowerCase()))
    .sort((a, b) => b.createtime - a.createtime || b.id - a.id)
  // Paging comes before the mapping, so state names and payment status are worked out only for the
  // rows of this page.
  const { detail, foot } = pageOf(found, page as ListParam).list
  const rows = detail.map((bill) => {
    const { id, number, createtime, billstate, billsumto, warequantity } = bill
    const billstatename = getBillStateName(billtype, billstate)
    const { paystate } = paymentStatus(company, bill)
    return {
      id,
      billtype,
      number,
      createtime,
      billstate,
      billstatename,
      paystate,
      billsumto,
      warequantity,
    }
  })
  return { list: { detail: rows, foot } }
}

/**
 * How much of an order row was shipped (`toquantity`), has been returned (`backquantity`) and is about to be
 * returned (`backingquantity`).
 */
function shippedAndReturned({ bills }: Customer['company'], { id }: WareDetail) {
  // Rows of deliveries and returns point to the order row by `order_detail_id`, so the sum runs
  // over all bills of the company, not just those of one order. Example: posted deliveries of 6
  // and 4, a posted return of 2 and an open one of 3 give 10, 2 and 3. When the open return is
  // posted, its 3 move from `backingquantity` to `backquantity`. If it is withdrawn, it counts in
  // neither.
  const sum = (counts: (bill: Bill) => boolean) =>
    money(
      bills
        .filter(counts)
        .flatMap(goodsRowsOf)
        .filter(({ order_detail_id }) => order_detail_id === id)
        .reduce((total, { quantity }) => total + quantity, 0),
    )
  const isReturn = ({ billtype }: Bill) => billtype === c.PLQ_BACK_BILLTYPE
  return {
    toquantity: sum((bill) => bill.billtype === c.PLQ_OUT_BILLTYPE && isPosted(bill)),
    backquantity: sum((bill) => isReturn(bill) && isPosted(bill)),
    backingquantity: sum((bill) => isReturn(bill) && !isPosted(bill) && !isWithdrawn(bill)),
  }
}

function billLine(company: Customer['company'], row: WareDetail): CustomerBillLine {
  // The ware of every row must still be in the company's records, because the fields below are
  // read without a test.
  const ware = company.records[c.KVS_BASICTYPE_WARE].find(({ id }) => id === row.ware_id)!
  const { id, price, quantity, sumto } = row
  const image = ((ware.image ?? []) as { imagepath: string }[]).map(({ imagepath }) => ({
    imagepath,
  }))
  return {
    id,
    ware: { id: ware.id, name: ware.name, image },
    prop_value_name: getWarePropValueName(ware as Ware, row.prop_value_id),
    unitname: getWareUnitName(ware as Ware, row.unitno),
    ...{ price, quantity, sumto },
    ...shippedAndReturned(company, row),
  }
}

function deliveryDetails({ records }: Customer['company'], delivery: Bill): CustomerDelivery {
  const { id, number, billtype, billstate, createtime, express_id, express_no, memo } = delivery
  // The carrier is looked up among the clients. If `express_id` matches none of them, `express` is
  // left out of the result.
  const express = records[c.KVS_BASICTYPE_CLIENT].find((client) => client.id === express_id)
  return {
    ...{ id, number, billtype, billstate, createtime },
    ...(express && { express: { name: express.name } }),
    express_no: S2S(express_no),
    memo: S2S(memo),
    detail: goodsRowsOf(delivery).map(({ id, quantity }) => ({ id, quantity })),
  }
}

function billDetails({ company }: Customer, bill: Bill): CustomerBill {
  // The receiver's fields are picked by their prefix, so further ones on a bill are passed on
  // without a change here. They are spread first, which lets the named fields below win.
  const receive = Object.entries(bill).filter(([field]) => field.startsWith('receive'))
  return {
    ...Object.fromEntries(receive),
    id: bill.id,
    billtype: bill.billtype,
    number: bill.number,
    createtime: bill.createtime,
    billstate: bill.billstate,
    paymode: S2I(bill.paymode),
    deliverymode: S2I(bill.deliverymode),
    todate: S2I(bill.todate),
    invoicetype: 0,
    memo: S2S(bill.memo),
    billsumto: bill.billsumto,
    waresumto: bill.waresumto,
    expresssumto: S2F(bill.expresssumto),
    prefersumto: S2F(bill.prefersumto),
    warequantity: bill.warequantity,
    ...paymentStatus(company, bill),
    detail: goodsRowsOf(bill).map((row) => billLine(company, row)),
    out: company.bills
      .filter(({ order_id }) => order_id === bill.id)
      .filter(({ billtype }) => billtype === c.PLQ_OUT_BILLTYPE)
      .map((delivery) => deliveryDetails(company, delivery)),
    log: bill.journal ?? [],
  }
}

export const billSources: SourcesFor<
  Customer,
  'orderlist' | 'backlist' | 'bill' | 'orderpayaction'
> = {
  orderlist: (customer, param) => listBills(customer, c.PLQ_ORDER_BILLTYPE, param),
  backlist: (customer, param) => listBills(customer, c.PLQ_BACK_BILLTYPE, param),
  bill: (customer, request) => billDetails(customer, requireViewableBill(customer, request)),

  orderpayaction(customer, { billid }) {
    // The page with the goods of an order requests this source, too, but without an order.
    if (!billid) return {} as OrderPayAction
    const bill = requireOwnBill(customer, billid, c.PLQ_ORDER_BILLTYPE)
    const { id, billtype, number, billstate, billsumto } = bill
    return {
      bill: {
        id,
        billtype,
        number,
        billstate,
        billsumto,
        ...paymentStatus(customer.company, bill),
      },
      client: { balancesumto: balanceOf(customer) },
    }
  },
}

export const billMethods: CustomerMethods = {
  plqClientOrderCancel(customer, { memo, ...request }) {
    const bill = requireViewableBill(customer, request)
    const { company, person } = customer
    // A draft that has already received money cannot be cancelled. The test must come before
    // `cancelPayments`, which would otherwise also run for a paid order.
    const isPaid = paymentStatus(company, bill).paysumto > 0
    if (bill.billstate !== c.BILL_STATE_DRAFT || isPaid)
      throw new Refusal('单据已审核或已付款，不能取消！')
    bill.billstate = c.BILL_STATE_CANCEL
    cancelPayments(company, bill.id)
    addLogEntry(bill, person.name, '取消单据', S2S(memo))
  },

  plqClientOrderLog(customer, { memo, ...request }) {
    if (!S2S(memo).trim()) throw new Refusal('请输入留言信息！')
    addLogEntry(requireViewableBill(customer, request), customer.person.name, '留言', S2S(memo))
  },

  /** Marks the goods of an approved return as sent. */
  plqClientOrderSend(customer, request) {
    const bill = requireViewableBill(customer, request)
    // `requireViewableBill` lets orders through as well, so the type is tested again. A second
    // call is refused, because the first has already moved the state on.
    if (bill.billtype !== c.PLQ_BACK_BILLTYPE || bill.billstate !== c.BILL_STATE_CHECKED)
      throw new Refusal('单据状态错误！')
    bill.billstate = c.BILL_STATE_SENDED
    addLogEntry(bill, customer.person.name, '发货')
  },

  plqClientOutOver(customer, { billid }) {
    const { company, person } = customer
    const delivery = requireOwnBill(customer, billid, c.PLQ_OUT_BILLTYPE)
    if (delivery.billstate !== c.BILL_STATE_SENDED) throw new Refusal('单据状态错误！')
    // `setDeliveryState` runs first, and the entry goes to the bill that it returns. The text is
    // the number of the delivery, which tells several deliveries apart.
    addLogEntry(
      setDeliveryState(company, delivery, c.BILL_STATE_OVER),
      person.name,
      '收货',
      delivery.number,
    )
  },

  // Draws up a return for a finished order. Every refusal comes before `draw`, so a request that
  // is turned down leaves no bill behind.
  plqClientSaveBack(customer, { order_id, memo, detail }) {
    const { world, company, client, person } = customer
    const order = requireOwnBill(customer, order_id, c.PLQ_ORDER_BILLTYPE)
    if (![c.BILL_STATE_OVER, c.BILL_STATE_FORCEOVER].includes(order.billstate))
      throw new Refusal('订单还没有完成，不能退货！')
    if (!detail?.length) throw new Refusal('请选择明细！')
    // Each line is compared with the same remaining quantity, so two lines for one row could
    // together exceed it: with 5 left, 3 and 3 would both pass. `Number` makes `'7'` and `7` count
    // as the same row.
    const ids = new Set(detail.map(({ order_detail_id }) => Number(order_detail_id)))
    if (ids.size < detail.length) throw new Refusal('退货明细重复！')
    const goods = detail.map(({ order_detail_id, quantity }) => {
      const row = goodsRowsOf(order).find(({ id }) => id === Number(order_detail_id))
      if (!row) throw new Refusal('退货明细不存在！')
      // An order that was ended early is not completely shipped.
      const { toquantity, backquantity, backingquantity } = shippedAndReturned(company, row)
      // Open returns reduce the limit, too. With 10 shipped, 2 returned and 3 about to be
      // returned, 5 are accepted and 6 refused. The negated comparison also turns away `NaN` and a
      // missing quantity.
      if (!(quantity > 0) || quantity > money(toquantity - backquantity - backingquantity))
        throw new Refusal('退货数量大于可退数量！')
      // Unit, price, discount and tax come from the order row, not from the request, so the
      // customer cannot choose them. `order_detail_id` is the link by which `shippedAndReturned`
      // later finds this return.
      const { prop_value_id, unitno, unitrate, price, discount, taxrate } = row
      return {
        ware: company.records[c.KVS_BASICTYPE_WARE].find(({ id }) => id === row.ware_id)!,
        sku: prop_value_id,
        ...{ unitno, unitrate, price, discount, taxrate, quantity },
        more: { order_detail_id: row.id },
      }
    })
    const sketch = { billtype: c.PLQ_BACK_BILLTYPE, createtime: now(), creator: person }
    // The goods go back to the main stock. If no stock is marked as main, `to` is undefined.
    const to = company.records[c.KVS_BASICTYPE_STOCK].find(({ ismain }) => ismain)?.id
    const more = { client_id: client.id, to, goods, memo: S2S(memo) }
    const bill = draw(company, { ...sketch, ...more }, () => world.nextId++)
    // A copy with one more field is stored, so the log entry below has to go to the last element
    // of the list and not to `bill`.
    company.bills.push({ ...bill, creatortype: c.CREATE_TYPE_CLIENT })
    addLogEntry(company.bills.at(-1)!, person.name, '申请退货', S2S(memo))
    return bill.id
  },
}
