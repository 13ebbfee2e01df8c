import { type WarePrice, priceFields, priceIdField } from '@/trade'
import { S2I } from '@/core/comDriver'
import { KVS_BASICTYPE_CLIENT, PRICE_TYPE_CLIENT } from '@/core/constants'
import type { Basic } from '@/server/contract'
import type { Company, World } from './world'

type PriceRow = WarePrice & { id?: number }

const priceListOf = (ware: Basic) => (ware.price ?? []) as PriceRow[]

/** A ware and its units have the prices of its price list, and tell the rows that these are from. */
export function followPrices(ware: Basic) {
  const rows = priceListOf(ware).filter(({ prop_value_id }) => !prop_value_id)
  for (const unit of [ware, ...((ware.unit ?? []) as Basic[])])
    for (const [field, pricetype] of Object.entries(priceFields)) {
      const row = rows.find(
        (row) => S2I(row.unitno) === S2I(unit.unitno) && row.pricetype === pricetype,
      )
      unit[field] = row?.price ?? 0
      unit[priceIdField(field)] = row?.id ?? 0
    }
}

/** Takes over a price list that was sent: the whole of it, as the next bill will find it. */
export function storePrices(world: World, ware: Basic) {
  ware.price = priceListOf(ware).map((row) => ({ ...row, id: row.id ?? world.nextId++ }))
  followPrices(ware)
}

/** The price list with what an editor shows of the customers in it. */
export const pricesWithCustomers = ({ records }: Company, ware: Basic) =>
  priceListOf(ware).map((row) => {
    const client =
      row.pricetype === PRICE_TYPE_CLIENT &&
      records[KVS_BASICTYPE_CLIENT].find(({ id }) => id === row.basic_id)
    if (!client) return row
    const { name, client_kind_name, area_name } = client
    return { ...row, name, client_kind_name, area_name }
  })
