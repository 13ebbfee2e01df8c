import { S2F, S2I, S2S } from '@/core/comDriver'
import { quantity, sumto, yuan } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import type { ShopWare } from '@/server/contract'

/** Values of `orderlimit`: sold before it is in stock, and no longer sold. */
const PRESALE = 1
const STOPPED = 2

/** The company's settings for goods cards. */
export interface CardSettings {
  /** What stands beside the price: 1 the minimum order, 2 the retail price, otherwise nothing. */
  display_type: number
  /** What is shown of the stock: 0 or 1 the quantity, 2 only whether there is any, above 2 nothing. */
  order_stockware_type: number
  zero_not_order: number
}

export const getCardSettings = (): CardSettings => ({
  display_type: S2I(lxapp.system?.display_type),
  order_stockware_type: S2I(lxapp.system?.order_stockware_type),
  zero_not_order: S2I(lxapp.system?.zero_not_order),
})

type Ware = Pick<
  ShopWare,
  'minorder' | 'clientprice' | 'retailprice' | 'stockquantity' | 'orderlimit' | 'unitname'
>

/** The text beside the price. A retail price above the customer's own price is `crossed` out. */
export function getPriceNote(ware: Ware, { display_type }: CardSettings) {
  if (display_type === 1) return { text: `起订量${quantity(ware.minorder)}`, crossed: false }
  if (display_type === 2 && S2F(ware.retailprice) > S2F(ware.clientprice))
    return { text: yuan(sumto(ware.retailprice)), crossed: true }
  return undefined
}

export function stockText(ware: Ware, { order_stockware_type }: CardSettings): string {
  if (ware.orderlimit === PRESALE) return '预售'
  if (ware.orderlimit === STOPPED) return '停售'
  if (order_stockware_type === 2) return S2F(ware.stockquantity) > 0 ? '有货' : '已售馨'
  if (order_stockware_type > 2) return ''
  return quantity(ware.stockquantity) + S2S(ware.unitname)
}

export const canOrder = ({ orderlimit, stockquantity }: Ware, { zero_not_order }: CardSettings) =>
  orderlimit !== STOPPED && (S2F(stockquantity) > 0 || !zero_not_order)
