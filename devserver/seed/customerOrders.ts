/*
 * Writes the order history of one customer with small helpers whose calls nest: order drafts a
 * bill, approve posts it, pay adds a receipt that settles it, and send ships it. These helpers
 * also log their step, so the nesting decides the order of the bill's history. The returns at the
 * end refer to the goods rows of one received order. The customer needs at least one address.
 */
import * as c from '@/core/constants'
import type { Basic, WareDetail } from '@/server/contract'
import { receiveFields } from '../customers/addresses'
import { addLogEntry } from '../customers/journal'
import { goodsRowsOf, post, type Bill, type BillSketch } from '../ledger'
import type { ClientLinker } from '@/core/session'
import { shipAndDeliver } from './orders'
import { staff } from './staff'
import type { BillWriter } from './writer'

/** Creates orders of one customer in most states and with several ways to pay, and some returns. */
export function writeCustomerOrders(
  writer: BillWriter,
  client: Basic,
  person: BillSketch['creator'],
) {
  // The writer's post is called enter here. It makes a new bill from a sketch, while the imported
  // post takes a bill that already exists.
  const { company, sell, post: enter, draft, account, stores } = writer
  const [address] = client.linker as ClientLinker[]
  const wares = company.records[c.KVS_BASICTYPE_WARE].filter(
    ({ useprop, uselifeactive, isstop }) => !useprop && !uselifeactive && !isstop,
  )

  /** Adds an entry to a bill's history, ten minutes after the last one. */
  const logStep = (bill: Bill, { name }: { name: string }, step: string, memo = '') => {
    const steps = bill.journal?.length ?? 0
    addLogEntry(bill, name, step, memo, bill.createtime + steps * 600)
  }
  const byCustomer = (day: number, sketch: Partial<BillSketch> & Pick<BillSketch, 'billtype'>) => {
    const bill = draft(sketch.billtype, day, { client_id: client.id, creator: person, ...sketch })
    // Replaces what the draft says about its author. With CREATE_TYPE_CLIENT, requireBillAccess
    // asks staff for no extra right to open the bill.
    return Object.assign(bill, {
      person_id: undefined,
      branch_id: undefined,
      creatortype: c.CREATE_TYPE_CLIENT,
    })
  }
  // Orders share no goods: the first takes places 0 to 2, the second 3 and 4. Together they use
  // 24, and if there were fewer, slice would shorten the last orders without an error.
  let first = 0
  const order = (day: number, kinds: number, deliverymode = c.DELIVERY_EXPRESS) => {
    // The first argument of slice is read before the second one raises the counter. Quantities
    // rise by row: 2, 3, 4 and so on.
    const goods = wares.slice(first, (first += kinds)).map((ware, place) => sell(ware, 2 + place))
    const expresssumto = deliverymode === c.DELIVERY_EXPRESS ? 5 : 0
    const bill = byCustomer(day, { billtype: c.PLQ_ORDER_BILLTYPE, goods, expresssumto })
    Object.assign(bill, receiveFields(address), { deliverymode, paymode: c.PLQ_PAYMODE_NO })
    logStep(bill, person, '提交订单')
    return bill
  }
  const approve = (bill: Bill) => {
    post(company, bill)
    logStep(bill, staff.li, '审核订单')
    return bill
  }
  const pay = (bill: Bill, accounttype: number, sumto = bill.billsumto) => {
    const settle = [{ settle_billtype: bill.billtype, settle_bill_id: bill.id, sumto }]
    const accounts: BillSketch['accounts'] = [[account(accounttype), sumto]]
    const payment = { accounts, settle, createtime: bill.createtime + 60 }
    post(company, byCustomer(0, { billtype: c.PLQ_GATHER_BILLTYPE, ...payment }))
    logStep(bill, person, '付款', `¥${sumto.toFixed(2)}`)
    return bill
  }
  const carrier = company.records[c.KVS_BASICTYPE_CLIENT].find(
    ({ clienttype }) => clienttype === c.CLIENT_TYPE_EXPRESS,
  )!
  const send = (bill: Bill, billstate: number, share?: number) => {
    shipAndDeliver(writer, bill, billstate, share)
    // Takes the first delivery of the order, which is the right one as long as each order is
    // shipped only once.
    const delivery = company.bills.find(({ order_id }) => order_id === bill.id)!
    Object.assign(delivery, { express_id: carrier.id, express_no: `SF${delivery.id}` })
    logStep(bill, staff.li, '出库', delivery.number)
    // The states are compared as numbers, so they must rise from stocked to sent to over. An order
    // that is over logs all three steps, a stocked one just the first.
    if (billstate >= c.BILL_STATE_SENDED) logStep(bill, staff.li, '发货', delivery.number)
    if (billstate >= c.BILL_STATE_OVER) logStep(bill, person, '收货', delivery.number)
  }

  // The top-up comes first, since one of the orders below is paid from the customer's balance.
  enter(c.KVS_BILLTYPE_RECHARGE, 25, {
    client_id: client.id,
    accounts: [[account(c.ACCOUNT_TYPE_WEIXIN), 1000]],
  })

  order(1, 3)
  pay(order(2, 2), c.ACCOUNT_TYPE_WEIXIN, 10)
  order(4, 2, c.DELIVERY_GETSELF).billstate = c.BILL_STATE_CANCEL
  approve(order(3, 3, c.DELIVERY_SENDHOME)).paymode = c.PLQ_PAYMODE_FACE
  // Half of each row is shipped, rounded up: of 2, 3, 4 and 5 pieces, 1, 2, 2 and 3.
  send(approve(order(4, 4)), c.BILL_STATE_SENDED, 0.5)
  send(pay(approve(order(5, 2)), c.ACCOUNT_TYPE_WEIXIN), c.BILL_STATE_STOCKED)
  send(pay(approve(order(6, 2)), c.ACCOUNT_TYPE_ALIPAY), c.BILL_STATE_SENDED)
  const received = pay(approve(order(12, 4)), c.ACCOUNT_TYPE_CLIENT_BALANCE)
  send(received, c.BILL_STATE_OVER)
  const dropped = approve(order(20, 2))
  send(dropped, c.BILL_STATE_OVER, 0.5)
  dropped.billstate = c.BILL_STATE_FORCEOVER

  const returnGoods = (
    day: number,
    { id, ware_id, quantity, price }: WareDetail,
    billstate: number,
  ) => {
    const ware = wares.find((entry) => entry.id === ware_id)!
    // At most one piece goes back, at the price of the order row, and order_detail_id ties the
    // return to that row.
    const goods = [sell(ware, Math.min(quantity, 1), { price, more: { order_detail_id: id } })]
    const bill = byCustomer(day, {
      billtype: c.PLQ_BACK_BILLTYPE,
      to: stores[0],
      goods,
      memo: '包装破损',
    })
    // Of the four returns, just the completed one is posted. The state is assigned afterwards, so
    // the given one stands in the end.
    if (billstate === c.BILL_STATE_OVER) post(company, bill)
    bill.billstate = billstate
    logStep(bill, person, '申请退货', '包装破损')
    if (billstate === c.BILL_STATE_CHECKED) logStep(bill, staff.li, '审核退货')
  }
  const [one, two, three, four] = goodsRowsOf(received)
  returnGoods(10, one, c.BILL_STATE_OVER)
  returnGoods(8, two, c.BILL_STATE_CHECKED)
  returnGoods(7, three, c.BILL_STATE_DRAFT)
  returnGoods(6, four, c.BILL_STATE_CANCEL)
}
