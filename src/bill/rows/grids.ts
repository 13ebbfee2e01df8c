import { getCookieKey } from '@/core/appDriver'
import { getCookie } from '@/core/comDriver'
import {
  BATCH_MODE_INPUT,
  BATCH_MODE_INPUT_SELECT,
  BATCH_MODE_NONE,
  BATCH_MODE_SELECT,
  BILL_ORIENTATION_ACCOUNT,
  BILL_ORIENTATION_WARE_IN,
  BILL_ORIENTATION_WARE_OUT,
  WARE_MODE_IN,
  WARE_MODE_OUT,
} from '@/core/constants'

/** Fields of a goods row that only some kinds of bills show. */
export type RowColumn =
  | 'stock_in_name'
  | 'position_in_name'
  | 'stock_out_name'
  | 'position_out_name'
  | 'blocknumber'
  | 'productdate'
  | 'expiredate'
  | 'provider_name'
  | 'stock_quantity'
  | 'memo'

/** Settings for the goods rows of one kind of bill, such as columns and stores. */
export interface GoodsGrid {
  orientation: number
  /**
   * `WARE_MODE_IN` if the goods come into a store, `WARE_MODE_OUT` if they leave it. Batches and stock are looked up in
   * that store.
   */
  wareMode: number
  batchMode: number
  /** Whether new rows start with the bill's store for incoming goods. */
  stock_in?: true
  /** Whether new rows start with the bill's store for outgoing goods. */
  stock_out?: true
  promote?: true
  /** Whether sale prices are looked up for the rows, instead of purchase prices. */
  use_sale_price?: true
  columns: RowColumn[]
}

export interface AccountGrid {
  orientation: number
  /** The types of accounts that can be picked. */
  accounttype: number[]
}

export type Grid = GoodsGrid | AccountGrid

/** Columns for a kind of bill, as stored on the device. No page of this client stores any. `a` is a column's name. */
type SavedLayout = { config?: { a: string }[] } | null

/** Returns the additional columns that this device stores for this kind of bill. */
export function getSavedColumns(billtype: number) {
  const layoutKey = `gc${getCookieKey()}_${billtype}_grdMain`
  const layout = getCookie(layoutKey) as SavedLayout
  const columns = layout?.config ?? []
  return columns.map(({ a: columnName }) => columnName)
}

const batchColumns: RowColumn[] = [
  'blocknumber',
  'productdate',
  'expiredate',
  'stock_quantity',
  'memo',
]
const storeInColumns: RowColumn[] = ['stock_in_name', 'position_in_name']
const storeOutColumns: RowColumn[] = ['stock_out_name', 'position_out_name']

const incomingGoodsGrid = (batchMode: number, ...more: RowColumn[]): GoodsGrid => ({
  orientation: BILL_ORIENTATION_WARE_IN,
  wareMode: WARE_MODE_IN,
  batchMode,
  columns: [...storeInColumns, ...batchColumns, ...more],
})

/** The rows of bills whose goods leave a store. The user picks a batch from those in stock. */
export const outgoingGoodsGrid: GoodsGrid = {
  orientation: BILL_ORIENTATION_WARE_OUT,
  wareMode: WARE_MODE_OUT,
  batchMode: BATCH_MODE_SELECT,
  columns: [...storeOutColumns, ...batchColumns],
}

export const saleGrid: GoodsGrid = {
  ...outgoingGoodsGrid,
  stock_out: true,
  promote: true,
  use_sale_price: true,
  columns: [...outgoingGoodsGrid.columns, 'provider_name'],
}
/** Has no `use_sale_price`, because delivered goods keep the prices of the order. */
export const deliveryGrid: GoodsGrid = {
  ...outgoingGoodsGrid,
  columns: [...outgoingGoodsGrid.columns, 'provider_name'],
}
/** Ordered goods have no store or batch yet. */
export const orderGrid: GoodsGrid = {
  ...outgoingGoodsGrid,
  batchMode: BATCH_MODE_NONE,
  use_sale_price: true,
  columns: ['stock_quantity', 'memo'],
}
export const saleBackGrid: GoodsGrid = {
  ...incomingGoodsGrid(BATCH_MODE_INPUT, 'provider_name'),
  use_sale_price: true,
}
export const buyGrid = incomingGoodsGrid(BATCH_MODE_INPUT)
export const buyBackGrid: GoodsGrid = { ...outgoingGoodsGrid, batchMode: BATCH_MODE_INPUT_SELECT }
export const allotGrid: GoodsGrid = {
  ...outgoingGoodsGrid,
  stock_in: true,
  stock_out: true,
  columns: [...storeInColumns, ...outgoingGoodsGrid.columns],
}
export const stockGainGrid = incomingGoodsGrid(BATCH_MODE_INPUT_SELECT, 'provider_name')

export const accountGrid = (...accounttype: number[]): AccountGrid => ({
  orientation: BILL_ORIENTATION_ACCOUNT,
  accounttype,
})
