import { contains } from '@/core/compareRecords'
import type { ClientLinker } from '@/core/session'
import type { ClientOrder, CustomerBill, OrderSettle } from '@/server/contract'

/** The goods of an order as the rows of a bill. */
export const asBillRows = (goods: OrderSettle['data']) =>
  goods.flatMap(({ ware, props }) =>
    props.map((line) => ({
      ...line,
      unitname: line.unitname || ware.unitname,
      ware: { id: ware.id, name: ware.name, image: ware.image },
    })),
  )

/** What the record of an order says of what was sent, but for where it goes. */
export const orderRecordOf = (
  goods: OrderSettle['data'],
  { deliverymode, memo, sumto }: Pick<ClientOrder, 'deliverymode' | 'memo' | 'sumto'>,
) => ({
  detail: asBillRows(goods)
    .filter(({ selected }) => selected)
    .map(({ ware: { name }, prop_value_name, unitname, quantity }) => ({
      ware: { name },
      ...{ prop_value_name, unitname, quantity },
    })),
  ...{ deliverymode, memo, billsumto: sumto },
})

export type OrderRecord = ReturnType<typeof orderRecordOf>

/** Whether an order says what was sent. Its lines come as the server likes. */
export const matchesRecord = (order: OrderRecord, { detail, ...head }: OrderRecord) =>
  contains(order, head) &&
  order.detail.length === detail.length &&
  detail.every((line) => order.detail.some((row) => contains(row, line)))

/** Whether an order goes to an address as that reads. */
export const isSentTo = (order: CustomerBill, address: Partial<ClientLinker> = {}) =>
  contains(order, {
    receivelinkman: address.linkman,
    receivetel: address.tel,
    receiveprovince: address.province,
    receivecity: address.city,
    receivecounty: address.county,
    receiveaddress: address.address,
  })
