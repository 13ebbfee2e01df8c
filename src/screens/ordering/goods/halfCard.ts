import { S2F, S2I, S2S } from '@/core/comDriver'
import { quantity, sumto, yuan } from '@/core/filters'
import { lxapp } from '@/core/lxapp'
import type { ShopWare } from '@/server/contract'

/** The value of `orderlimit` for goods that the shop marks as presale (预售). */
const PRESALE = 1
/** The value of `orderlimit` for goods that are no longer sold. */
const STOPPED = 2

const SHOW_MIN_ORDER = 1
const SHOW_RETAIL_PRICE = 2
const SHOW_WHETHER_IN_STOCK = 2
const HIDE_STOCK = 3

/** The company's settings for the tiles that show goods. */
export interface WareCardSettings {
  /** Which text is shown beside the price: `SHOW_MIN_ORDER`, `SHOW_RETAIL_PRICE`, or none for other values. */
  display_type: number
  /** How the stock is shown. 1 or less: the quantity. 2: only whether the ware is in stock. 3 or more: not at all. */
  order_stockware_type: number
  /** With 0, goods can be ordered even if they are out of stock. With other values, they cannot. */
  zero_not_order: number
}

export const getWareCardSettings = (): WareCardSettings => ({
  display_type: S2I(lxapp.system?.display_type),
  order_stockware_type: S2I(lxapp.system?.order_stockware_type),
  zero_not_order: S2I(lxapp.system?.zero_not_order),
})

type Ware = Pick<
  ShopWare,
  'minorder' | 'clientprice' | 'retailprice' | 'stockquantity' | 'orderlimit' | 'unitname'
>

/** The text beside the price: the minimum order, a higher retail price (crossed out), or nothing. */
export function getNoteBesidePrice(ware: Ware, { display_type }: WareCardSettings) {
  if (display_type === SHOW_MIN_ORDER)
    return { text: `起订量${quantity(ware.minorder)}`, crossed: false }
  if (display_type === SHOW_RETAIL_PRICE && S2F(ware.retailprice) > S2F(ware.clientprice))
    return { text: yuan(sumto(ware.retailprice)), crossed: true }
  return undefined
}

export function stockText(ware: Ware, { order_stockware_type }: WareCardSettings): string {
  if (ware.orderlimit === PRESALE) return '预售'
  if (ware.orderlimit === STOPPED) return '停售'
  if (order_stockware_type === SHOW_WHETHER_IN_STOCK)
    return S2F(ware.stockquantity) > 0 ? '有货' : '已售馨'
  const hidesStock = order_stockware_type >= HIDE_STOCK
  if (hidesStock) return ''
  return quantity(ware.stockquantity) + S2S(ware.unitname)
}

export function canOrder(
  { orderlimit, stockquantity }: Ware,
  { zero_not_order }: WareCardSettings,
) {
  if (orderlimit === STOPPED) return false
  const isInStock = S2F(stockquantity) > 0
  const needsStock = zero_not_order !== 0
  return isInStock || !needsStock
}
