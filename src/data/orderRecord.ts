import { tells } from '@/core/says'
import type { ClientLinker } from '@/core/session'
import type { ClientOrder, CustomerBill, OrderSettle } from '@/server/contract'

interface Line {
  ware: { name: string }
  prop_value_name: string
  unitname: string
  quantity: number
}

/** The goods of an order as the rows of a bill. */
export const asBillRows = (goods: OrderSettle['data']) =>
  goods.flatMap(({ ware, props }) =>
    props.map((line) => ({
      ...line,
      unitname: line.unitname || ware.unitname,
      ware: { id: ware.id, name: ware.name, image: ware.image },
    })),
  )

const nameOf = ({ ware, prop_value_name, unitname }: Line) =>
  [ware.name, prop_value_name, unitname].join()
/** The lines of an order come as the server likes. */
const sorted = <L extends Line>(lines: L[]) =>
  [...lines].sort((a, b) => nameOf(a).localeCompare(nameOf(b)) || a.quantity - b.quantity)

/** What the record of an order says of what was sent, but for where it goes. */
export const recordOf = (
  goods: OrderSettle['data'],
  { deliverymode, memo, sumto }: Pick<ClientOrder, 'deliverymode' | 'memo' | 'sumto'>,
) => ({
  detail: sorted(asBillRows(goods).filter(({ selected }) => selected)).map(
    ({ ware: { name }, prop_value_name, unitname, quantity }) => ({
      ware: { name },
      ...{ prop_value_name, unitname, quantity },
    }),
  ),
  ...{ deliverymode, memo, billsumto: sumto },
})

export type OrderRecord = ReturnType<typeof recordOf>

export const isOrderOf = (order: CustomerBill, record: OrderRecord) =>
  tells({ ...order, detail: sorted(order.detail) }, record)

/** Whether an order goes to an address as that reads. */
export const goesTo = (order: CustomerBill, address: Partial<ClientLinker> = {}) =>
  tells(order, {
    receivelinkman: address.linkman,
    receivetel: address.tel,
    receiveprovince: address.province,
    receivecity: address.city,
    receivecounty: address.county,
    receiveaddress: address.address,
  })
