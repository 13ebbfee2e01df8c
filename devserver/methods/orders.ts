import * as c from '@/core/constants'
import { note } from '../customers/journal'
import { moveDelivery, now, ship } from '../ledger'
import { Refusal } from '../refusal'
import { requireRight } from '../rights'
import { billOf } from './bills'
import type { Caller, CallerMethods } from './caller'

/** Whoever may work on orders moves their deliveries on, whoever has made them. */
function moveOn(caller: Caller, billid: number, billstate: number) {
  requireRight(caller, c.ACTION_PLQ_ORDER_EDIT, c.ACTION_PLQ_OUT_EDIT)
  const { company, person } = caller
  const delivery = company.bills.find(({ id }) => id === Number(billid))
  if (delivery?.billtype !== c.PLQ_OUT_BILLTYPE) throw new Refusal('单据不存在！')
  const order = moveDelivery(company, delivery, billstate)
  const step = billstate === c.BILL_STATE_SENDED ? '发货' : '收货'
  note(order, person.name, step, delivery.number)
}

export const orderMethods: CallerMethods = {
  plqCenterOrderSend(caller, { billid, ...shipment }) {
    const { company, person, world } = caller
    const order = billOf(caller, billid)
    if (order.billtype !== c.PLQ_ORDER_BILLTYPE) throw new Refusal('单据不存在！')
    const sender = { ...person, time: now(), nextId: () => world.nextId++ }
    const delivery = ship(company, order, shipment, sender)
    // Where goods are packed first, sending them is a step of its own.
    if (!Number(company.system.dhd_out_stock)) moveDelivery(company, delivery, c.BILL_STATE_SENDED)
    note(order, person.name, '出库', delivery.number)
    return delivery.id
  },
  plqCenterOutSend: (caller, { billid }) => moveOn(caller, billid, c.BILL_STATE_SENDED),
  plqCenterOutOver: (caller, { billid }) => moveOn(caller, billid, c.BILL_STATE_OVER),
}
