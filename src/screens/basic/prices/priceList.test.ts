/*
 * Checks how the form's price fields and the price list are converted into each other. `initPrice`
 * fills the fields from the list, `setPropPrice` replaces special prices of one SKU inside the
 * list, and `createPriceList` builds the list to save, taking ids from the earlier `price`
 * entries. Rows are compared with `toEqual`, so their order counts too: named units first, then
 * the base unit, then special or SKU prices.
 */
import { expect, test } from 'vitest'
import {
  PRICE_TYPE_BUY as BUY,
  PRICE_TYPE_CLIENT as CLIENT,
  PRICE_TYPE_CLIENT_KIND as GRADE,
  PRICE_TYPE_ORDER as ORDER,
  PRICE_TYPE_RETAIL as RETAIL,
  PRICE_TYPE_SALE3 as SALE3,
  PRICE_TYPE_STEP as STEP,
} from '@/core/constants'
import { createPriceList } from './createPriceList'
import { initPrice, setPropPrice, type PricedWare, type PriceRow } from './priceList'

/**
 * An empty `sku` stands for the whole ware, and `unitno` 0 for the base unit.
 */
type Line = [sku: string, unitno: number, type: number, basic: number, price: number | string]

/**
 * Without an `id` the key is left out. This still equals a new row from `createPriceList`, whose
 * id is `undefined`, because `toEqual` ignores undefined keys.
 */
const row = ([prop_value_id, unitno, pricetype, basic_id, price]: Line, id?: number): PriceRow => ({
  ...(id && { id }),
  prop_value_id,
  unitno,
  pricetype,
  basic_id,
  price,
})
const linesOf = (rows: PriceRow[]) =>
  rows.map((row) => [row.prop_value_id, row.unitno, row.pricetype, row.basic_id, row.price])

/**
 * The `unitno` of 0 has no effect on the results, since units are numbered by their position in
 * the list.
 */
const unit = (unitname: string, unitrate?: number | string, more = {}) =>
  ({ unitno: 0, unitname, unitrate, ...more }) as never
/**
 * Mixes typed strings with numbers. The quantity '10.5' is cut to 10 when saved, while the price
 * '4.5' keeps its decimals.
 */
const steps = {
  stepprice0: '5',
  stepquantity1: '10.5',
  stepprice1: '4.5',
  stepquantity2: 100,
  stepprice2: 4,
}
const bySku = { useprop: 1, usepropprice: 1 }

// In the step case with rate 12, the prices 5, 4.5 and 4 become 60, 54 and 48, but the quantities
// 10 and 100 stay. A unit after a nameless one keeps its position as number, so the customer price
// 2 at rate 3 gives 6 for unit 2. In the SKU case, the row for unit 1 is not copied, because unit
// prices are derived from base-unit rows, and the row for '3,2' is dropped because no SKU has that
// key.
test.each<[string, PricedWare, number, Line[]]>([
  [
    "an additional unit has its own typed prices, but a customer's price is multiplied by its rate",
    {
      retailprice: '10',
      unit: [unit('箱', 12, { retailprice: '24' })],
      clientprice: [{ basic_id: 8, price: '9' }],
    },
    0,
    [
      ['', 1, RETAIL, 0, 24],
      ['', 0, RETAIL, 0, 10],
      ['', 0, CLIENT, 8, 9],
      ['', 1, CLIENT, 8, 108],
    ],
  ],
  [
    'price steps of an additional unit: prices multiplied by its rate, quantities rounded down',
    { ...steps, unit: [unit('箱', '12')] },
    STEP,
    [
      ['', 0, STEP, 0, '5,10,4.5,100,4'],
      ['', 1, STEP, 0, '60,10,54,100,48'],
    ],
  ],
  ['price steps without a first price are dropped', { ...steps, stepprice0: 0 }, STEP, []],
  ['price steps are not sent if the company uses prices by grade', { ...steps }, GRADE, []],
  [
    'only grades with a price above 0',
    {
      clientkindprice: [
        { basic_id: 1, price: '0' },
        { basic_id: 2, price: 7 },
        { basic_id: 3, price: -1 },
      ],
    },
    GRADE,
    [['', 0, GRADE, 2, 7]],
  ],
  [
    'a unit that follows one without a name gets special prices only',
    {
      unit: [unit('', 6, { buyprice: 1 }), unit('箱', 3, { buyprice: 2 })],
      clientprice: [{ basic_id: 8, price: 2 }],
    },
    0,
    [
      ['', 0, CLIENT, 8, 2],
      ['', 2, CLIENT, 8, 6],
    ],
  ],
  [
    'SKUs with their own prices: typed prices, then special ones, but not the customer prices of the ware',
    {
      ...bySku,
      orderprice: 5,
      unit: [unit('包', 6)],
      clientprice: [{ basic_id: 8, price: 2 }],
      sku: [
        { prop_value_id: '', prop_value_name: '', retailprice: 99 },
        { prop_value_id: '1,2', prop_value_name: '红,大', buyprice: 0, retailprice: '8' },
      ],
      price: [
        row(['1,2', 0, STEP, 0, '8,5,7,0,0']),
        row(['1,2', 1, CLIENT, 8, 5]),
        row(['3,2', 0, CLIENT, 8, 5]),
      ],
    },
    0,
    [
      ['', 0, ORDER, 0, 5],
      ['1,2', 0, RETAIL, 0, 8],
      ['1,2', 1, RETAIL, 0, 48],
      ['1,2', 0, STEP, 0, '8,5,7,0,0'],
      ['1,2', 1, STEP, 0, '48,5,42,0,0'],
    ],
  ],
])('%s', (_, ware, pricetype, lines) => {
  expect(linesOf(createPriceList(ware, pricetype))).toEqual(lines)
})

test('an unchanged ware keeps its price list including ids', () => {
  const lines: Line[] = [
    ['', 1, BUY, 0, 70],
    ['', 0, BUY, 0, 6],
    ['', 0, SALE3, 0, 9],
    ['', 0, CLIENT, 8, 7],
    ['', 1, CLIENT, 8, 84],
    ['', 0, GRADE, 2, 8],
    ['', 1, GRADE, 2, 96],
  ]
  const price = lines.map((line, index) => row(line, index + 1))
  // `buypriceid` marks the unit's buying price as present in the price list, so `initPrice`
  // replaces the 1 with 70.
  const ware: PricedWare = { price, unit: [unit('箱', 12, { buyprice: 1, buypriceid: 1 })] }
  const grades = [
    { id: 1, name: '银牌' },
    { id: 2, name: '金牌' },
  ]
  const open = { ...ware, ...initPrice(ware, grades) }
  // Grade 1 has no entry and is shown with price 0, which is left out again on saving.
  expect(open.clientkindprice.map((grade) => grade.price)).toEqual([0, 8])
  expect(createPriceList(open, GRADE)).toEqual(price)

  Object.assign(open, { buyprice: '6.5', retailprice: '10' })
  // Index 0 is the unit's row. The changed buying price keeps id 2, while the retail price had no
  // entry and so gets no id.
  expect(createPriceList(open, GRADE).slice(1, 3)).toEqual([
    row(['', 0, BUY, 0, 6.5], 2),
    row(['', 0, RETAIL, 0, 10]),
  ])
})

test('new prices of a SKU replace only its own, also in additional units', () => {
  // One row differs from the replaced ones in its SKU, the other in its price type. Both must
  // survive.
  const others = [row(['3', 0, CLIENT, 8, 5], 1), row(['1', 0, GRADE, 8, 5], 2)]
  const ware: PricedWare = {
    ...bySku,
    unit: [unit('包', 6)],
    sku: [{ prop_value_id: '1', prop_value_name: '红' }],
    price: [row(['1', 0, CLIENT, 8, 4], 3), row(['1', 1, CLIENT, 8, 24], 4), ...others],
  }
  setPropPrice(ware, '1', CLIENT, [
    { id: 3, basic_id: 8, price: '4.5' },
    { basic_id: 9, price: 5 },
  ])
  expect(ware.price).toEqual(expect.arrayContaining(others))
  const own = createPriceList(ware).filter(({ pricetype }) => pricetype === CLIENT)
  // The old row of unit 1 stays in `ware.price` and only lends its id 4; its price is computed
  // anew as 4.5 × 6 = 27. The base-unit price remains the typed string.
  expect(own).toEqual([
    row(['1', 0, CLIENT, 8, '4.5'], 3),
    row(['1', 1, CLIENT, 8, 27], 4),
    row(['1', 0, CLIENT, 9, 5]),
    row(['1', 1, CLIENT, 9, 30]),
  ])
  // With no base-unit row left to derive from, the remaining row of unit 1 is not saved either.
  setPropPrice(ware, '1', CLIENT, [])
  expect(createPriceList(ware).some(({ pricetype }) => pricetype === CLIENT)).toBe(false)
})
