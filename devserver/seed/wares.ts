/*
 * Adds one ware with its units, features and price list. The ware's running number decides which
 * features it gets, so the mix is the same on every run. addWare creates the record, then adds
 * SKUs if due, then builds the price rows, which read the units and SKUs of the record. Tags,
 * properties, client kinds and clients must be in `records` before, because wares refer to them.
 */
import { type WarePrice, priceFields, type PriceField } from '@/trade'
import * as c from '@/core/constants'
import type { Basic } from '@/server/contract'
import { money } from '../ledger'
import { followPrices } from '../warePrices'
import type { Records } from '../world'
import type { AddRecord } from './add'
import type { Random } from './random'

interface NewWare {
  assign: Basic
  brand: Basic
  name: string
  unitname: string
  retailprice: number
  /** The type of special prices that the company uses. */
  pricetype: number
}

/** Which features a ware has depends on its number, so that every feature occurs often enough. */
const is = {
  tagged: (number: number) => number % 5 === 0,
  inUnits: (number: number) => number % 2 === 0,
  // Multiples of 6 are even, so these wares also pass `inUnits`.
  inThreeUnits: (number: number) => number % 6 === 0,
  // Never together with SKUs: multiples of 20 leave 0 or 4 when divided by 8.
  inBatches: (number: number) => number % 8 === 2,
  inSkus: (number: number) => number % 20 === 0,
  // Multiples of 40 are multiples of 20 too, so these wares have SKUs to price.
  pricedBySku: (number: number) => number % 40 === 0,
  pricedSpecially: (number: number) => number % 7 === 1,
  pricedByCustomer: (number: number) => number % 10 === 3,
  stopped: (number: number) => number % 23 === 0,
}

/** Each price as a share of the retail price. */
const priceShares = {
  buyprice: 0.7,
  retailprice: 1,
  orderprice: 0.9,
  saleprice1: 0.98,
  saleprice2: 0.96,
  saleprice3: 0.94,
  saleprice4: 0.92,
  saleprice5: 0.9,
  buylimitprice: 0.8,
  salelimitprice: 0.75,
}
/**
 * At a retail price of 10, buyprice is 7 and orderprice is 9.
 */
const pricesFor = (retailprice: number) =>
  Object.fromEntries(
    Object.entries(priceShares).map(([name, share]) => [name, money(retailprice * share)]),
  ) as Record<PriceField, number>

export function addWare(
  records: Records,
  random: Random,
  add: AddRecord,
  { assign, brand, name, unitname, retailprice, pricetype }: NewWare,
) {
  // Counts from 1. The list is missing before the first ware is added, hence the fallback.
  const number = (records[c.KVS_BASICTYPE_WARE] ?? []).length + 1
  const barcode = String(6900000000000 + number * 97)
  // A unit costs the retail price times its rate: at 10 a piece, a carton of 12 costs 120. Its
  // barcode is the ware's with the unit number added at the end.
  const unit = (unitno: number, unitname: string, unitrate: number) => {
    const prices = pricesFor(retailprice * unitrate)
    return { unitno, unitname, unitrate, barcode: `${barcode}${unitno}`, ...prices }
  }
  const carton = is.inThreeUnits(number)
    ? [unit(1, '提', 6), unit(2, '箱', 24)]
    : [unit(1, '箱', 12)]

  const ware = add(c.KVS_BASICTYPE_WARE, name, {
    code: `SP${String(number).padStart(4, '0')}`,
    barcode,
    unitname,
    parent_id: assign.id,
    brand_id: brand.id,
    standard: name.split(' ').at(-1),
    weight: money(0.1 + (number % 12) / 8),
    isactive: number % 17 === 0 ? 1 : 0,
    isstop: is.stopped(number) ? 1 : 0,
    tag: is.tagged(number) ? [random.pick(records[c.KVS_BASICTYPE_WARE_TAG])] : [],
    ...pricesFor(retailprice),
    unit: is.inUnits(number) ? carton : [],
    ...(is.inBatches(number) && {
      uselifeactive: 1,
      uselifeday: 12,
      uselifetype: 1,
      uselifewarn: 30,
    }),
  })
  const picture = `/api/picture/${(ware.id * 47) % 360}/${encodeURIComponent(name.replace(brand.name, '')[0])}.svg`
  if (number % 11) Object.assign(ware, { imagepath: picture, image: [{ imagepath: picture }] })
  // Has to run before priceRows, which reads `usepropprice` and `sku`.
  if (is.inSkus(number)) addSkus(ware, records[c.KVS_BASICTYPE_PROP], is.pricedBySku(number))
  ware.price = priceRows(records, ware, number, pricetype)
  followPrices(ware)
}

/**
 * The price list of a ware: its usual prices and, for some goods, prices by quantity, by customer grade or for
 * single customers.
 */
function priceRows(records: Records, ware: Basic, number: number, special: number) {
  const rows: (WarePrice & { id: number })[] = []
  const addPrice = (
    pricetype: number,
    price: WarePrice['price'],
    more: Partial<WarePrice> = {},
  ) => {
    // Leaves room for 100 rows per ware before the ids run into those of the next ware id.
    const id = ware.id * 100 + rows.length
    rows.push({ id, prop_value_id: '', unitno: 0, basic_id: 0, pricetype, price, ...more })
  }
  const retail = Number(ware.retailprice)
  const share = (part: number) => money(retail * part)

  // The ware itself stands in as unit 0, as it has the same price fields as its larger units.
  const units = [{ ...ware, unitno: 0 }, ...(ware.unit as Basic[])] as Record<string, unknown>[]
  for (const unit of units)
    for (const [name, pricetype] of Object.entries(priceFields))
      addPrice(pricetype, Number(unit[name]), { unitno: Number(unit.unitno) })

  if (ware.usepropprice) {
    // Each further SKU costs a tenth of the base price more: at a retail price of 10, the four
    // cost 10, 11, 12 and 13.
    for (const [place, { prop_value_id }] of (ware.sku as WarePrice[]).entries())
      for (const name of ['buyprice', 'retailprice', 'orderprice'] as const)
        addPrice(priceFields[name], share(priceShares[name] * (1 + place / 10)), { prop_value_id })
    // Wares with SKU prices get no special ones, even if their number qualifies, as 120 does.
    return rows
  }

  // Price, quantity, price, quantity, price: a retail price of 10 gives `10,12,9.5,48,8.8`.
  if (is.pricedSpecially(number) && special === c.PRICE_TYPE_STEP)
    addPrice(special, [retail, 12, share(0.95), 48, share(0.88)].join(','))
  if (is.pricedSpecially(number) && special === c.PRICE_TYPE_CLIENT_KIND) {
    const [, silver, gold] = records[c.KVS_BASICTYPE_CLIENT_KIND]
    addPrice(special, share(0.93), { basic_id: silver.id })
    addPrice(special, share(0.87), { basic_id: gold.id })
  }
  if (is.pricedByCustomer(number))
    for (const client of records[c.KVS_BASICTYPE_CLIENT].slice(0, 3))
      addPrice(c.PRICE_TYPE_CLIENT, share(0.8), { basic_id: client.id })
  return rows
}

/** Adds four SKUs to a ware: two colours in two sizes each. */
function addSkus(ware: Basic, properties: Basic[], withPrices: boolean) {
  const [colours, sizes] = [
    { name: '颜色', values: ['红', '蓝'] },
    { name: '尺码', values: ['大', '小'] },
  ].map(({ name, values }) => {
    const { id, props } = properties.find((property) => property.name === name)!
    const detail = values.map((name) => (props as Basic[]).find((value) => value.name === name)!)
    return { id, name, detail }
  })
  ware.useprop = 1
  ware.usepropprice = withPrices ? 1 : 0
  ware.prop = [colours, sizes]
  // The last digit of a value's id is its place in the property's list: 红 0, 蓝 1, 大 0, 小 2. So
  // ware SP0020 gets the codes SP0020-00, SP0020-02, SP0020-10 and SP0020-12.
  ware.sku = colours.detail.flatMap((colour) =>
    sizes.detail.map((size) => ({
      id: ware.id * 100 + (colour.id % 10) * 10 + (size.id % 10),
      prop_value_id: `${colour.id},${size.id}`,
      prop_value_name: `${colour.name},${size.name}`,
      code: `${ware.code}-${colour.id % 10}${size.id % 10}`,
      barcode: `${ware.barcode}${colour.id % 10}${size.id % 10}`,
    })),
  )
}
