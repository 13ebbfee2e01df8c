/*
 * Produces the rows from which staff count the stock. It reads the stock, loads all goods that
 * match the query, expands each into its places and pages the result. Batches are worked out only
 * for the rows of the page.
 */
import { getWarePropValueName, type Ware } from '@/trade'
import * as c from '@/core/constants'
import type { Basic, ListData, ListParam, StockRow } from '@/server/contract'
import { sumMovesBy } from '../../ledger'
import { basicList, pageOf } from '../basic'
import type { Caller } from '../caller'
import { batchesOf, stockIn, recordName } from './check'

/**
 * Data source of the list to count from: one row for each SKU and position. Goods that the store does not have
 * are listed with quantity 0.
 */
export function stockList(
  caller: Caller,
  { classid, stock_id = 0, ...param }: { stock_id?: number } & ListParam,
): ListData<StockRow> {
  const { company } = caller
  const stock = stockIn(company, stock_id)
  // Merges the batches of a position: 5 from one batch and 3 from another become one place with 8.
  const places = sumMovesBy(stock, 'ware_id', 'prop_value_id', 'stock_id', 'position_id')
  // Spread after `param` below, so these values win over what the client sent.
  const goods = { basictype: c.KVS_BASICTYPE_WARE, isstop: 0, select: true, parentid: classid }
  // Paging is switched off here because one ware can give several rows or none. The page is cut
  // from the expanded rows instead.
  const wares = basicList(caller, { ...param, ...goods, pageid: 0, pagesize: Infinity })

  const placesOf = (ware: Basic) => {
    // Goods without `useprop` count as a single SKU.
    const skus = (ware.useprop ? ware.sku : [{ prop_value_id: '' }]) as { prop_value_id: string }[]
    return skus.flatMap(({ prop_value_id }) => {
      const stocked = places.filter(
        (place) => place.ware_id === ware.id && place.prop_value_id === prop_value_id,
      )
      const none = { ware_id: ware.id, prop_value_id, stock_id, position_id: 0, quantity: 0 }
      // If one SKU lies on two positions of the chosen store and another is not there, the first
      // gives two rows and the second one row with 0. Without a chosen store, there is no store to
      // put such a row under, so it is left out.
      return stocked.length || !stock_id ? stocked : [none]
    })
  }
  const found = wares.list.detail.flatMap((ware) =>
    placesOf(ware).map((place) => ({ ware: ware as Ware, place })),
  )
  const { detail, foot } = pageOf(found, param).list
  const rows = detail.map(({ ware, place }): StockRow => {
    // This `stock_id` hides the parameter: in a list of all stores, each row must name its own
    // store.
    const { ware_id, prop_value_id, stock_id, position_id, quantity } = place
    // Goes back to the unmerged stock, since `places` no longer tells batches apart.
    const movesHere = stock.filter(
      (move) =>
        move.ware_id === ware_id &&
        move.prop_value_id === prop_value_id &&
        move.stock_id === stock_id &&
        move.position_id === position_id,
    )
    return {
      ...{ ware_id, prop_value_id, stock_id, position_id, quantity },
      ware,
      prop_value_name: getWarePropValueName(ware, prop_value_id),
      stock: { name: recordName(company, c.KVS_BASICTYPE_STOCK, stock_id) },
      position: { name: recordName(company, c.KVS_BASICTYPE_POSITION, position_id) },
      batch: batchesOf(company, movesHere),
    }
  })
  return { class: wares.class, list: { detail: rows, foot } }
}
