import { hasSentFields } from '@/core/compareRecords'
import type { ClientLinker } from '@/core/session'
import type { ClientOrder, CustomerBill, OrderSettle } from '@/server/contract'

export const asBillRows = (goods: OrderSettle['data']) =>
  goods.flatMap(({ ware, props }) =>
    props.map((line) => ({
      ...line,
      unitname: line.unitname || ware.unitname,
      ware: { id: ware.id, name: ware.name, image: ware.image },
    })),
  )

/**
 * The contents of a sent order. If no response arrives, they are compared with the orders on the server, to find out
 * whether the server has made the order. The address is compared separately.
 */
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

/** Whether `order` has the same contents as the `sent` one. Its lines may be in another sequence. */
export function matchesRecord(order: OrderRecord, sent: OrderRecord): boolean {
  const { detail: sentLines, ...sentHead } = sent
  if (!hasSentFields(order, sentHead)) return false
  const hasLine = (sentLine: object) => order.detail.some((line) => hasSentFields(line, sentLine))
  return order.detail.length === sentLines.length && sentLines.every(hasLine)
}

export const matchesAddress = (order: CustomerBill, address: Partial<ClientLinker> = {}) =>
  hasSentFields(order, {
    receivelinkman: address.linkman,
    receivetel: address.tel,
    receiveprovince: address.province,
    receivecity: address.city,
    receivecounty: address.county,
    receiveaddress: address.address,
  })
