import type { Ware } from '@/trade'
import * as c from '@/core/constants'
import type { CheckBatch, CheckRow } from '@/server/contract'
import { sumMovesBy, movesAt, type StockMove } from '../../ledger'
import { requireRecord, recordsOf } from '../../records'
import type { Check, Company } from '../../world'

export const withWare = (company: Company, row: Check['detail'][number]): CheckRow => ({
  ...row,
  ware: requireRecord(company, c.KVS_BASICTYPE_WARE, row.ware_id) as Ware,
})

export const recordName = (company: Company, basictype: number, id: unknown) =>
  recordsOf(company, basictype).find((record) => record.id === id)?.name ?? ''

/** The stock of one store or, without an id, of all stores: one entry per SKU, position and batch. */
export const stockIn = (company: Company, stock_id = 0) =>
  sumMovesBy(
    movesAt(company, { stock_id }),
    'ware_id',
    'prop_value_id',
    'stock_id',
    'position_id',
    'batch_id',
  )

export const batchesOf = (company: Company, stock: StockMove[]): CheckBatch[] =>
  stock
    .filter(({ batch_id, quantity }) => batch_id && quantity > 0)
    .map(({ ware_id, batch_id, quantity }) => {
      // The data of a batch is in the first bill row that moved it.
      const [{ row }] = movesAt(company, { ware_id, batch_id })
      const { blocknumber, productdate, expiredate, provider_id } = row
      const provider_name = recordName(company, c.KVS_BASICTYPE_CLIENT, provider_id)
      return { blocknumber, productdate, expiredate, provider_id, provider_name, quantity }
    })
