import { S2I } from '@/core/comDriver'
import { BILL_DETAIL_STATE_GIVE, BILL_DETAIL_STATE_PROMOTE_GIVE } from '@/core/constants'
import type { Ware } from '@/trade'
import type { Basic, WareDetail } from '@/server/contract'

/** The columns with the price of one piece: before discount, after discount, and after discount with tax. */
export type PriceColumn = 'price' | 'discountprice' | 'taxprice'

/**
 * A goods row of a bill that is being edited: the fields of a saved row, the record of the goods, and the names of the
 * unit, stores, supplier and so on.
 */
export interface GoodsRow extends Omit<WareDetail, 'ware'> {
  ware: Ware
  unitname: string
  prop_value_name: string
  stock_in_name: string
  stock_out_name: string
  position_in_name: string
  position_out_name: string
  provider_name: string
  memo: string
  /** The quantity in stock. Undefined until loaded. */
  stockquantity?: number
  /** The column with the unit price that was typed last. This price stays the same when the quantity changes. */
  lastPriceColumn?: PriceColumn
}

export interface AccountRow {
  id: number
  account: Partial<Basic>
  sumto: number
  discountsumto: number
  memo: string
}

const createEmptyRow = (): GoodsRow => ({
  id: 0,
  orientation: 0,
  ware_id: 0,
  ware: {},
  prop_value_id: '',
  prop_value_name: '',
  unitno: 0,
  unitrate: 1,
  unitname: '',
  barcode: '',
  batch_id: '',
  blocknumber: '',
  productdate: 0,
  expiredate: 0,
  provider_id: 0,
  provider_name: '',
  pricetype: 0,
  stock_in_id: 0,
  stock_in_name: '',
  stock_out_id: 0,
  stock_out_name: '',
  position_in_id: 0,
  position_in_name: '',
  position_out_id: 0,
  position_out_name: '',
  quantity: 0,
  price: 0,
  sumto: 0,
  discount: 100,
  discountprice: 0,
  discountsumto: 0,
  taxrate: 0,
  taxation: 0,
  taxprice: 0,
  taxsumto: 0,
  state: 0,
  promote_id: 0,
  serial: [],
  memo: '',
})

export function createGoodsRow(given: Partial<GoodsRow> = {}): GoodsRow {
  const givenFields = Object.entries(given).filter(
    ([, value]) => value !== undefined && value !== null,
  )
  return Object.assign(createEmptyRow(), Object.fromEntries(givenFields))
}

/** Whether a row is a gift. Its price must stay 0 when prices are looked up again, for example for another customer. */
export const isGift = ({ state }: GoodsRow) =>
  [BILL_DETAIL_STATE_GIVE, BILL_DETAIL_STATE_PROMOTE_GIVE].includes(S2I(state))

export const createAccountRow = (account: Partial<Basic> = {}): AccountRow => ({
  id: 0,
  account,
  sumto: 0,
  discountsumto: 0,
  memo: '',
})
