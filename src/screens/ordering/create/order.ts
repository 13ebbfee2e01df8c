import { F2F, S2F, S2I, S2S } from '@/core/comDriver'
import { DECIMAL_QUANTITY, DECIMAL_SUMTO } from '@/core/constants'
import type { OrderSettle } from '@/server/contract'
import { getBillDeliveryName } from '@/trade'
import { tickedLines } from '../tickedTotals'

type Settings = Record<string, unknown>
type Goods = OrderSettle['data']

/** The delivery modes that the company offers. An empty setting gives mode 0, which is express delivery. */
export const offeredDeliveryModes = ({ delivery }: Settings) =>
  S2S(delivery)
    .split(',')
    .map((mode) => ({ id: S2I(mode), name: getBillDeliveryName(S2I(mode)) || '其他' }))

/** The total of an order. It is at least 0, even if a coupon is worth more than the order. */
export const amountToPay = (waresumto: number, expresssumto: number, coupon?: { sumto: number }) =>
  Math.max(F2F(waresumto + expresssumto - S2F(coupon?.sumto), DECIMAL_SUMTO), 0)

type Item = Goods[number]

/** The first stock entry that is for this SKU or for the whole ware. */
const findStock = ({ stockquantity }: Item['ware'], skuId: unknown) =>
  stockquantity?.find(({ prop_value_id: stockSkuId }) => !stockSkuId || stockSkuId === skuId)

/** Whether the stock of a ware is too low for one of its ticked lines. An unknown stock counts as sufficient. */
const isStockTooLow = (item: Item) =>
  tickedLines([item]).some((line) => {
    const stock = findStock(item.ware, line.prop_value_id)
    if (!stock) return false
    const orderedInBaseUnit = F2F(line.quantity * line.unitrate, DECIMAL_QUANTITY)
    return F2F(stock.value, DECIMAL_QUANTITY) < orderedInBaseUnit
  })

export function validateOrder(system: Settings, goods: Goods, address: { id?: number }) {
  if (!address.id) return '请选择收货地址！'
  const needsStock = S2I(system.zero_not_order) !== 0
  if (!needsStock) return
  const shortItem = goods.find(isStockTooLow)
  if (shortItem) return `商品【${shortItem.ware.name}】库存数量不足，不能下单！`
}
