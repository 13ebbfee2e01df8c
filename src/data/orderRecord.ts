import { contains } from '@/core/compareRecords'
import type { ClientLinker } from '@/core/session'
import type { ClientOrder, CustomerBill, OrderSettle } from '@/server/contract'

/** The goods of an order as rows of a bill. */
export const asBillRows = (goods: OrderSettle['data']) =>
  goods.flatMap(({ ware, props }) =>
    props.map((line) => ({
      ...line,
      unitname: line.unitname || ware.unitname,
      ware: { id: ware.id, name: ware.name, image: ware.image },
    })),
  )

/** The fields by which a sent order is recognised on the server, except its address. */
export const orderRecordOf = (
  goods: OrderSettle['data'],
  { deliverymode, memo, sumto }: Pick<ClientOrder, 'deliverymode' | 'memo' | 'sumto'>,
) => ({
  detail: asBillRows(goods)
    .filter(({ selected }) => selected)
    .map(({ ware: { name }, prop_value_name, unitname, quantity }) => ({
      ware: { name },
      prop_value_name,
      unitname,
      quantity,
    })),
  deliverymode,
  memo,
  billsumto: sumto,
})

export type OrderRecord = ReturnType<typeof orderRecordOf>

/** Whether an order on the server has the contents of a sent one. The order of the lines does not matter. */
export const matchesRecord = (order: OrderRecord, { detail, ...head }: OrderRecord) =>
  contains(order, head) &&
  order.detail.length === detail.length &&
  detail.every((line) => order.detail.some((row) => contains(row, line)))

/** Whether an order is delivered to this address. All fields are compared. */
export const isSentTo = (order: CustomerBill, address: Partial<ClientLinker> = {}) =>
  contains(order, {
    receivelinkman: address.linkman,
    receivetel: address.tel,
    receiveprovince: address.province,
    receivecity: address.city,
    receivecounty: address.county,
    receiveaddress: address.address,
  })
