import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import { DECIMAL_SUMTO } from '@/core/constants'
import type { ClientLinker } from '@/core/session'
import type { ClientOrder, OrderSettle } from '@/server/contract'
import { getBillDeliveryName } from '@/trade'
import { tickedLines } from '../tickedTotals'

type Settings = Record<string, unknown>
type Goods = OrderSettle['data']

/** The ways of delivery that a company offers, in its own order; by express where it has not said. */
export const deliveryWays = ({ delivery }: Settings) =>
  S2S(delivery)
    .split(',')
    .map((mode) => ({ id: S2I(mode), name: getBillDeliveryName(S2I(mode)) || '其他' }))

/** Goods and freight less the coupon, which never brings money back. */
export const toPay = (waresumto: number, expresssumto: number, coupon?: { sumto: number }) =>
  Math.max(F2F(waresumto + expresssumto - S2F(coupon?.sumto), DECIMAL_SUMTO), 0)

/** The first fault that stops an order, in words. */
export function faultOf(system: Settings, goods: Goods, address: { id?: number }) {
  if (!address.id) return '请选择收货地址！'
  if (!S2I(system.zero_not_order)) return
  const short = goods.find((item) =>
    tickedLines([item]).some((line) => {
      const stock = item.ware.stockquantity?.find(
        ({ prop_value_id }) => !prop_value_id || prop_value_id === line.prop_value_id,
      )
      return stock && stock.value < line.quantity * line.unitrate
    }),
  )
  return short && `商品【${short.ware.name}】库存数量不足，不能下单！`
}

/** The goods as the rows of a bill, to be looked through. */
export const asBillRows = (goods: Goods) =>
  goods.flatMap(({ ware, props }) =>
    props.map((line) => ({
      ...line,
      unitname: line.unitname || ware.unitname,
      ware: { id: ware.id, name: ware.name, image: ware.image },
    })),
  )

/** What the record of an order says of what was sent: the goods, where they go and how, the remark and the total. */
export const recordOf = (
  goods: Goods,
  { linkman, tel, province, city, county, address }: Partial<ClientLinker>,
  { deliverymode, memo, sumto }: Pick<ClientOrder, 'deliverymode' | 'memo' | 'sumto'>,
) => ({
  detail: asBillRows(goods)
    .filter(({ selected }) => selected)
    .map(({ ware: { name }, prop_value_name, unitname, quantity }) => ({
      ware: { name },
      ...{ prop_value_name, unitname, quantity },
    })),
  receivelinkman: linkman,
  receivetel: tel,
  receiveprovince: province,
  receivecity: city,
  receivecounty: county,
  receiveaddress: address,
  ...{ deliverymode, memo, billsumto: sumto },
})

export type OrderRecord = ReturnType<typeof recordOf>
