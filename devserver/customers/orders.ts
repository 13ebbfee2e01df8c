/*
 * Turns the selected lines of the stored cart into an order. The settle page and the save both
 * start from `calculateOrder`, so the server's prices count and the client's totals are merely
 * compared with them. Saving checks address, delivery mode, stock, coupon and sums before it
 * stores the bill. Only then does it tie the coupon to the order, take the lines out of the cart
 * and write the log entry.
 */
import { getBillDeliveryName, getFreightMode, countFreightUnits } from '@/trade'
import { S2I, S2S } from '@/core/comDriver'
import * as c from '@/core/constants'
import type { OrderSettle } from '@/server/contract'
import { checkBill, draw, money, now, type Bill } from '../ledger'
import { Refusal } from '../refusal'
import { requireAddress, receiveFields } from './addresses'
import { removeOrderedLines, selectedGoods } from './selectedGoods'
import type { Customer, CustomerMethods, SourcesFor } from './caller'
import { usableCoupons } from './coupons'
import { freightFor } from './freight'
import { addLogEntry } from './journal'

const sumOf = (rows: { sumto: number }[]) => money(rows.reduce((sum, row) => sum + row.sumto, 0))

/** Calculates an order for the selected goods in the stored cart, with the coupon that gives the largest discount. */
function calculateOrder(customer: Customer): OrderSettle {
  const data = selectedGoods(customer)
  const sumto = sumOf(data)
  const quantity = money(data.reduce((sum, item) => sum + item.quantity, 0))
  // `best` is the first usable coupon, so the choice depends on the order in which `usableCoupons`
  // returns them. With none, `prefer_coupon` is undefined.
  const [best] = usableCoupons(customer, sumto)
  const prefer_coupon = best && {
    id: best.coupon.id,
    name: best.kind.name,
    sumto: best.kind.decsumto,
  }
  return { data, quantity, sumto, prefer_coupon }
}

/** Refuses goods that are no longer sold. With the setting `zero_not_order`, also refuses more than is in stock. */
function checkAvailability({ company }: Customer, data: OrderSettle['data']) {
  if (!data.length) throw new Refusal('请选择要订购的商品！')
  const stopped = data.find(({ ware }) => ware.orderlimit === 2)
  if (stopped) throw new Refusal(`商品【${stopped.ware.name}】已停售！`)
  if (!S2I(company.system.zero_not_order)) return
  for (const { ware, props } of data)
    for (const { prop_value_id, quantity, unitrate } of props) {
      // Stock is counted in the base unit: two boxes with a `unitrate` of 12 need 24 in stock. A
      // SKU without a stock entry counts as 0.
      const stock = ware.stockquantity.find((entry) => entry.prop_value_id === prop_value_id)
      if ((stock?.value ?? 0) < money(quantity * unitrate))
        throw new Refusal(`商品【${ware.name}】库存数量不足，不能下单！`)
    }
}

/**
 * The setting is a comma-separated text, so '1,3' allows the modes 1 and 3.
 */
const deliveryModes = ({ company }: Customer) => S2S(company.system.delivery).split(',').map(S2I)

/** Converts selected goods to the rows of an order. */
const orderLines = (customer: Customer, data: OrderSettle['data']) =>
  data.flatMap(({ ware, props }) =>
    props.map((line) => ({
      ware: customer.company.records[c.KVS_BASICTYPE_WARE].find(({ id }) => id === ware.id)!,
      sku: line.prop_value_id,
      ...{ quantity: line.quantity, price: line.price },
      ...{ unitno: line.unitno, unitrate: line.unitrate },
      more: { pricetype: line.pricetype },
    })),
  )

export const orderSources: SourcesFor<Customer, 'ordersettle'> = { ordersettle: calculateOrder }

export const orderMethods: CustomerMethods = {
  calcExpress: ({ company }, parcel) => freightFor(company, parcel),

  plqClientSaveOrder(customer, order) {
    const { world, company, client, person } = customer
    const { linkerid, prefer_coupon_id } = order
    const deliverymode = S2I(order.deliverymode)
    const address = requireAddress(customer, linkerid)
    if (!deliveryModes(customer).includes(deliverymode))
      throw new Refusal(`不支持${getBillDeliveryName(deliverymode)}！`)
    const { data, sumto: waresumto } = calculateOrder(customer)
    checkAvailability(customer, data)

    const mode = getFreightMode(company.system, deliverymode)
    // Without a freight mode the units don't matter, as `freightFor` then returns 0.
    const value = mode === undefined ? 0 : countFreightUnits(mode, data)
    const { areacode } = address
    // The goods total goes in before the coupon is deducted, so a coupon can't cost the customer
    // free freight.
    const expresssumto = freightFor(company, { areacode, deliverymode, value, sumto: waresumto })
    // Looked up again among the coupons usable for the current total, because the cart may have
    // changed since the customer chose one.
    const coupon = usableCoupons(customer, waresumto).find(
      (usable) => usable.coupon.id === Number(prefer_coupon_id),
    )
    if (prefer_coupon_id && !coupon) throw new Refusal('优惠券不能使用，请重新确认订单！')
    // The discount is capped at goods plus freight: with 30 + 5 and a coupon of 50 it is 35, and
    // the bill comes to 0 rather than below.
    const prefersumto = Math.min(coupon?.kind.decsumto ?? 0, money(waresumto + expresssumto))
    const billsumto = money(waresumto + expresssumto - prefersumto)
    // Both sums must equal what the client sent, so the customer doesn't order at an amount that
    // differs from the one submitted.
    if (money(order.expresssumto) !== expresssumto || money(order.sumto) !== billsumto)
      throw new Refusal('订单金额已变化，请重新确认！')

    const bill: Bill = {
      ...draw(
        company,
        {
          billtype: c.PLQ_ORDER_BILLTYPE,
          createtime: now(),
          creator: person,
          client_id: client.id,
          goods: orderLines(customer, data),
          prefersumto,
          expresssumto,
          memo: S2S(order.memo),
        },
        () => world.nextId++,
      ),
      ...receiveFields(address),
      creatortype: c.CREATE_TYPE_CLIENT,
      deliverymode,
      paymode: c.PLQ_PAYMODE_NO,
    }
    checkBill(company, bill)
    company.bills.push(bill)
    if (coupon) coupon.coupon.order_id = bill.id
    removeOrderedLines(customer, data)
    addLogEntry(bill, person.name, '提交订单')
    return bill.id
  },
}
