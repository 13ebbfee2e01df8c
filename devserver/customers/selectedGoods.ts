import { getCartPrice } from '@/trade'
import { S2F, S2I, S2S } from '@/core/comDriver'
import type { OrderLine, OrderSettle, StoredCart } from '@/server/contract'
import { cartToOrder } from '../carts'
import { money } from '../ledger'
import type { Customer } from './caller'
import { wareDetails, findWareOnSale } from './goods'

/** An item of a cart as the client has stored it. Nothing in it can be trusted. */
interface StoredItem {
  ware?: { id?: unknown }
  props?: { prop_value_id?: unknown; unitno?: unknown; quantity?: unknown; selected?: unknown }[]
}

type SelectedWare = OrderSettle['data'][number]

const totalsOf = (rows: { quantity: number; sumto: number; retailsumto: number }[]) => ({
  quantity: money(rows.reduce((sum, { quantity }) => sum + quantity, 0)),
  sumto: money(rows.reduce((sum, { sumto }) => sum + sumto, 0)),
  retailsumto: money(rows.reduce((sum, { retailsumto }) => sum + retailsumto, 0)),
})

/**
 * The goods of an order that is made now: the selected lines of the stored cart that are still for sale, at
 * current prices.
 */
export function selectedGoods(customer: Customer): SelectedWare[] {
  const items = (cartToOrder(customer.world, customer)?.cart.data ?? []) as StoredItem[]
  return items.flatMap((item) => {
    const record = findWareOnSale(customer.company, item.ware?.id)
    if (!record) return []
    const ware = wareDetails(customer, record)
    const props = (item.props ?? []).flatMap((line) => priceLine(ware, line) ?? [])
    return props.length ? [{ ware, props, ...totalsOf(props), selected: 1 }] : []
  })
}

type Line = NonNullable<StoredItem['props']>[number]

/**
 * A selected cart line at its current price. Undefined if the line is not selected, or if the ware does not
 * have its unit or SKU.
 */
function priceLine(ware: SelectedWare['ware'], line: Line): OrderLine | undefined {
  const quantity = money(S2F(line.quantity))
  if (!S2I(line.selected) || quantity <= 0) return undefined

  const prop_value_id = S2S(line.prop_value_id)
  const sku = ware.sku.find((entry) => entry.prop_value_id === prop_value_id)
  const hasValidSku = ware.useprop ? sku : !sku
  const unitno = S2I(line.unitno)
  const units = [{ unitno: 0, unitname: ware.unitname, unitrate: 1 }, ...ware.unit]
  const unit = units.find((entry) => entry.unitno === unitno)
  if (!hasValidSku || !unit) return undefined

  const pricedSku = ware.usepropprice ? prop_value_id : ''
  const { clientprice, retailprice, pricetype, pricedetail } = ware.price.find(
    (entry) => entry.unitno === unitno && entry.prop_value_id === pricedSku,
  )!
  const price = getCartPrice({ quantity, price: clientprice, pricetype, pricedetail })
  return {
    prop_value_id,
    prop_value_name: sku?.prop_value_name ?? '',
    unitno,
    unitname: unit.unitname,
    unitrate: unit.unitrate,
    ...{ price, retailprice, pricetype, pricedetail, quantity },
    sumto: money(quantity * price),
    retailsumto: money(quantity * retailprice),
    selected: 1,
  }
}

/** Removes ordered lines from the stored cart. */
export function removeOrderedLines(customer: Customer, ordered: SelectedWare[]) {
  const entry = cartToOrder(customer.world, customer)
  if (!entry) return
  const orderedSkus = new Set(
    ordered.flatMap(({ ware, props }) => props.map((line) => `${ware.id} ${line.prop_value_id}`)),
  )
  const isOrdered = (wareId: unknown, line: Line) =>
    S2I(line.selected) && orderedSkus.has(`${Number(wareId)} ${S2S(line.prop_value_id)}`)

  const items = entry.cart.data as (StoredItem & ReturnType<typeof totalsOf>)[]
  const data = items
    .map((item) => {
      const props = (item.props ?? []).filter((line) => !isOrdered(item.ware?.id, line))
      return { ...item, props, ...totalsOf(props as never) }
    })
    .filter(({ props }) => props.length)
  entry.cart = { ...entry.cart, data, ...totalsOf(data) } satisfies StoredCart
}
