import { type WarePrice, priceFields, priceIdField } from '@/trade'
import { S2I } from '@/core/comDriver'
import { KVS_BASICTYPE_CLIENT, PRICE_TYPE_CLIENT } from '@/core/constants'
import type { Basic } from '@/server/contract'
import type { Company, World } from './world'

type PriceRow = WarePrice & { id?: number }

const priceListOf = (ware: Basic) => (ware.price ?? []) as PriceRow[]

/**
 * Copies prices from the price list of a ware to the ware itself and to its units, with the ids of their price
 * rows.
 */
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

/**
 * Completes a price list that was just saved: gives new rows an id and updates the prices of the ware and its
 * units.
 */
export function storePrices(world: World, ware: Basic) {
  ware.price = priceListOf(ware).map((row) => ({ ...row, id: row.id ?? world.nextId++ }))
  followPrices(ware)
}

/** The price list for the editor. Rows for a single customer also show the customer's name, grade and area. */
export const pricesWithCustomers = ({ records }: Company, ware: Basic) =>
  priceListOf(ware).map((row) => {
    const client =
      row.pricetype === PRICE_TYPE_CLIENT &&
      records[KVS_BASICTYPE_CLIENT].find(({ id }) => id === row.basic_id)
    if (!client) return row
    const { name, client_kind_name, area_name } = client
    return { ...row, name, client_kind_name, area_name }
  })
