/*
 * Computes the stock report from the ledger's moves. The moves at the requested place are summed
 * by ware and, on request, by SKU and batch, then joined with the wares that pass the filters. The
 * foot needs the quantity and cost of every row found, whereas names, brands and batch data are
 * looked up only for the rows of the page.
 */
import { getWarePropValueName, type Ware } from '@/trade'
import { KVS_BASICTYPE_BRAND, KVS_BASICTYPE_CLIENT, KVS_BASICTYPE_WARE } from '@/core/constants'
import type {
  ListData,
  ListParam,
  StockSums,
  StockWareParam,
  StockWareRow,
} from '@/server/contract'
import {
  averageCosts,
  sumMovesBy,
  money,
  movesAt,
  type StockMove,
  type StockPlace,
} from '../../ledger'
import { recordsOf } from '../../records'
import { subclassIds, matchesSearch, pageOf } from '../basic'
import type { Caller } from '../caller'

/**
 * The stock and its cost for each ware, SKU or batch. Goods without stock are listed only with `showall`, and
 * discontinued ones among them only if `showstop` is set, too.
 */
export function stockList(
  { company }: Caller,
  param: StockWareParam & ListParam,
): ListData<StockWareRow, StockSums> {
  const { ware_id, stock_id, position_id, parent_id, showsku, showbatch } = param
  // Each further field splits the rows: a ware with 2 SKUs in 3 batches each gives 1 row by ware,
  // 2 with SKUs and 6 with batches as well.
  const fields: (keyof StockPlace)[] = ['ware_id']
  if (showsku) fields.push('prop_value_id')
  if (showbatch) fields.push('batch_id')
  // Kept apart from the sums, because the batch data below is read from the single moves.
  const moves = movesAt(company, { ware_id, stock_id, position_id })
  const stock = sumMovesBy(moves, ...fields)
  const classes = subclassIds(company, parent_id)
  const costs = averageCosts(company)

  const found = recordsOf(company, KVS_BASICTYPE_WARE)
    .filter((ware) => !ware_id || ware.id === ware_id)
    .filter((ware) => !parent_id || classes.has(ware.parent_id ?? 0))
    .filter((ware) => !ware.deleted && matchesSearch(ware, param.searchstr))
    .flatMap((ware) => {
      // Groups whose moves cancel out to 0 are dropped; negative stock stays in the list.
      const stocked: Partial<StockMove>[] = stock.filter(
        (move) => move.ware_id === ware.id && move.quantity,
      )
      const isShownWithoutStock = param.showall && (!ware.isstop || param.showstop)
      // The empty move becomes a row with quantity 0 and no SKU or batch.
      if (!stocked.length && isShownWithoutStock) stocked.push({})
      return stocked.map(({ quantity = 0, ...move }) => {
        // The average cost is per ware, so its SKUs and batches share it: 4 pieces at 2.5 cost 10.
        // Rounding waits until the row or the total is output, so that rounding errors do not add
        // up.
        const sumto = quantity * (costs.get(ware.id) ?? 0)
        return { ware, move, quantity, sumto }
      })
    })

  const providers = new Map(
    recordsOf(company, KVS_BASICTYPE_CLIENT).map((partner) => [partner.id, partner]),
  )
  const brands = new Map(recordsOf(company, KVS_BASICTYPE_BRAND).map(({ id, name }) => [id, name]))
  const page = pageOf(found, param).list
  const detail = page.detail.map(({ ware, move, quantity, sumto }) => {
    // The data of a batch is in the first bill row that moved it.
    const first = moves.find(
      ({ ware_id, batch_id }) => ware_id === ware.id && batch_id && batch_id === move.batch_id,
    )
    // Rows without a batch have no first move, so these fields stay undefined and no provider is
    // looked up under a real id.
    const { blocknumber, productdate, expiredate, provider_id = 0 } = first?.row ?? {}
    return {
      ware: { ...ware, brand: brands.get(Number(ware.brand_id)) } as StockWareRow['ware'],
      prop_value_name: showsku ? getWarePropValueName(ware as Ware, move.prop_value_id) : '',
      quantity,
      sumto: money(sumto),
      ...(showbatch && {
        blocknumber,
        productdate,
        expiredate,
        provider: providers.get(provider_id),
      }),
    }
  })
  // Adds up all rows found, not just those of the page.
  const total = (name: 'quantity' | 'sumto') =>
    money(found.reduce((sum, row) => sum + row[name], 0))
  return {
    list: { detail, foot: { ...page.foot, quantity: total('quantity'), sumto: total('sumto') } },
  }
}
