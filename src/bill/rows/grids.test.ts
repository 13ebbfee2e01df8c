/*
 * Checks that `hasColumn` accepts a column from the saved layout as well as the bill's own, and
 * rejects others.
 */
import { expect, test } from 'vitest'
import { setCookie } from '@/core/comDriver'
import { lxapp } from '@/core/lxapp'
import { loaded } from '../testBill'
import { BuyBillWorker } from '../workers/trade'
import type { RowColumn } from './grids'

test('a bill shows its own columns and those that the user has added', () => {
  Object.assign(lxapp, { tenant_app: { id: 57 }, operator: { id: 5 } })
  const config = [{ a: 'provider_name', b: '供应商', c: 80, d: 0 }]
  // The key must match the one `getSavedColumns` builds from the ids above and the bill type.
  setCookie('gc57_5_15001_grdMain', { config })
  const bill = loaded(BuyBillWorker, 15001)
  const columns: RowColumn[] = ['provider_name', 'memo', 'stock_out_name']
  expect(columns.filter((column) => bill.hasColumn(column))).toEqual(['provider_name', 'memo'])
})
