/*
 * Drives the input sheet for one ware the way a user would: taps and keys go into a `WareEntry`,
 * then the tests check what the rows show and what a `BillCache` keeps. Each scenario builds a
 * fresh entry from `shirt()` or `water()`, changes it, and passes its `changes` to the basket
 * through `collected`. Reopening is simulated by giving `cache.detail[0]` to a second entry, so
 * those tests must share one cache between both entries. Basket results are written as quantity,
 * unit and price by SKU key.
 */
import { expect, test } from 'vitest'
import { BillCache } from '@/data/billCache'
import type { ChosenWare } from '../goods/skus'
import { WareEntry } from './wareEntry'

/**
 * The id serves twice: it is a part of SKU keys such as "11,21", and for sizes it also names the
 * quantity field, such as "q21".
 */
const value = (id: number, name: string) => ({ id, name })
const price = (prop_value_id: string, unitno: number, clientprice: number) => ({
  prop_value_id,
  unitno,
  clientprice,
  retailprice: 0,
})
/**
 * The rate converts stock between units: 42 pieces are shown as 42 × 1 / 10 = 4.2 packs. Entered
 * quantities are not converted.
 */
const units = [
  { unitno: 0, unitname: '件', unitrate: 1 },
  { unitno: 1, unitname: '包', unitrate: 10 },
]

/** A shirt in red and white, in M, L and XL. White XL does not exist, and red L costs more. */
const shirt = (): ChosenWare => ({
  id: 2,
  name: '短袖',
  useprop: 1,
  usepropprice: 1,
  unitname: '件',
  unit: units,
  prop: [
    { name: '颜色', detail: [value(11, '红'), value(12, '白')] },
    { name: '尺码', detail: [value(21, 'M'), value(22, 'L'), value(23, 'XL')] },
  ],
  sku: ['11,21', '11,22', '11,23', '12,21', '12,22'].map((prop_value_id) => ({
    prop_value_id,
    prop_value_name: '',
  })),
  price: [price('11,21', 0, 39), price('11,22', 0, 45), price('11,21', 1, 350)],
  stockquantity: [{ prop_value_id: '11,21', value: 42 }],
})
/**
 * Without `useprop`, the entry creates a single SKU with an empty key, and "q0" is the only
 * quantity field.
 */
const water = (): ChosenWare => ({
  id: 1,
  name: '矿泉水',
  unitname: '瓶',
  unit: units,
  prop: [],
  sku: [],
  price: [price('', 0, 2), price('', 1, 18)],
})

/**
 * Selects the field directly and sends one key per character. Marks from earlier typing stay, so a
 * second call for the same field can append digits. With empty `keys`, it only selects the field.
 */
const type = (entry: WareEntry, field: string, keys: string) => {
  entry.current_input = field
  for (const key of keys) entry.typeKey(key)
}
const rows = ({ input }: WareEntry) => input.map(({ quantity }) => quantity)

/** Stores the input in a basket. Returns the stored quantity, unit and price by SKU. */
const collected = (entry: WareEntry, cache = new BillCache(15004)) => {
  // `changes` also contains SKUs with the quantity 0. The expected objects leave them out, because
  // such lines must not remain in the basket.
  cache.addDetail(entry.changes, true)
  const props = cache.detail.flatMap((line) => line.props)
  return Object.fromEntries(
    props.map((prop) => [prop.prop_value_id, [prop.quantity, prop.unitno, prop.price]]),
  )
}

// The third column lists the rows in the order all sizes, M, L, XL. Typed quantities are expected
// as text and stepped ones as numbers, because `toEqual` tells '3' from 3.
test.each<[string, (entry: WareEntry) => void, (number | string)[], object]>([
  [
    'one size of the chosen colour is entered at its own price',
    (entry) => type(entry, 'q22', '05'),
    [0, 0, '5', 0],
    { '11,22': [5, 0, 45] },
  ],
  [
    'all sizes at once take their own prices; a size without a price takes the one shown',
    (entry) => type(entry, 'q0', '3'),
    ['3', '3', '3', '3'],
    { '11,21': [3, 0, 39], '11,22': [3, 0, 45], '11,23': [3, 0, 39] },
  ],
  [
    'after typing for all sizes, the first digit for one size replaces its number',
    (entry) => {
      type(entry, 'q0', '15')
      // Typing for all sizes has unmarked "q22", so 3 replaces 15 and then 6 is appended: 36. M
      // and XL keep 15.
      type(entry, 'q22', '36')
    },
    ['15', '15', '36', '15'],
    { '11,21': [15, 0, 39], '11,22': [36, 0, 45], '11,23': [15, 0, 39] },
  ],
  [
    'after typing for one size, the first digit for all sizes replaces their numbers',
    (entry) => {
      type(entry, 'q0', '5')
      type(entry, 'q22', '3')
      // Without the 3 typed for L, "q0" would still be marked and the 6 would make 56.
      type(entry, 'q0', '6')
    },
    ['6', '6', '6', '6'],
    { '11,21': [6, 0, 39], '11,22': [6, 0, 45], '11,23': [6, 0, 39] },
  ],
  [
    'a typed price applies to all sizes, also to those entered later',
    (entry) => {
      type(entry, 'p', '40')
      type(entry, 'q0', '2')
      // `input[0]` is the row for all sizes, so index 2 is L. Its typed price of 40 survives the
      // new quantity, although its own price is 45.
      entry.addToQuantity(entry.input[2], 1)
    },
    ['2', '2', 3, '2'],
    { '11,21': [2, 0, 40], '11,22': [3, 0, 40], '11,23': [2, 0, 40] },
  ],
  [
    'plus and minus change every size from its own quantity, but never below 0',
    (entry) => {
      type(entry, 'q22', '2.5')
      // A step for all sizes works on each row: L goes from 2.5 to 3.5, while M and XL go from 0
      // to 1. The first minus below then brings M to 0 and the second leaves it there.
      entry.addToQuantity(entry.input[0], 1)
      entry.addToQuantity(entry.input[1], -1)
      entry.addToQuantity(entry.input[1], -1)
    },
    [1, 0, 3.5, 1],
    { '11,22': [3.5, 0, 45], '11,23': [1, 0, 39] },
  ],
  [
    'two colours at once: a combination that does not exist gets no quantity',
    (entry) => {
      entry.multiSelectChange()
      entry.propClick(0, 1)
      // Only red has XL, so the 4 goes to one SKU. The 1 for M goes to both colours, and white M,
      // which has no price, takes the shown 39.
      type(entry, 'q23', '4')
      type(entry, 'q21', '1')
    },
    [0, '1', 0, '4'],
    { '11,21': [1, 0, 39], '11,23': [4, 0, 39], '12,21': [1, 0, 39] },
  ],
  [
    'a size that the chosen colour does not have gets no quantity',
    (entry) => {
      entry.propClick(0, 1)
      // The row for XL has no SKU while only white is chosen, so typing, plus and the quantity for
      // all sizes leave it at 0.
      type(entry, 'q23', '4')
      entry.addToQuantity(entry.input[3], 1)
      type(entry, 'q0', '2')
    },
    ['2', '2', '2', 0],
    { '12,21': [2, 0, 0], '12,22': [2, 0, 0] },
  ],
  [
    'choosing another colour keeps the input for the first one',
    (entry) => {
      type(entry, 'q21', '6')
      entry.propClick(0, 1)
      // The price goes to the white SKUs only. They have no quantity, so just red M with its old
      // price reaches the basket.
      type(entry, 'p', '.5')
    },
    [0, 0, 0, 0],
    { '11,21': [6, 0, 39] },
  ],
  [
    'choosing another unit changes the price but not the quantity',
    (entry) => {
      type(entry, 'q21', '2')
      // The row is filled again from the SKU, so it shows the number 2 instead of the typed text.
      // The price is looked up anew: 350 for a pack instead of 39.
      entry.unitClick(1)
    },
    [0, 2, 0, 0],
    { '11,21': [2, 1, 350] },
  ],
  [
    'another colour is entered in the highlighted unit',
    (entry) => {
      entry.unitClick(1)
      // The white SKUs have no quantity yet, so they are switched to the highlighted unit. White
      // has no price for packs, hence the 0.
      entry.propClick(0, 1)
      type(entry, 'q21', '1')
    },
    [0, '1', 0, 0],
    { '12,21': [1, 1, 0] },
  ],
])('%s', (_, act, shown, kept) => {
  const entry = new WareEntry(shirt())
  act(entry)
  expect(rows(entry)).toEqual(shown)
  expect(collected(entry)).toEqual(kept)
})

test.each<[string, (entry: WareEntry) => void, number | string, object]>([
  ['stay, although the field is empty', () => {}, '', { '11,21': [2, 0, 39], '11,22': [3, 0, 45] }],
  [
    'stay after a tap on minus',
    (entry) => entry.addToQuantity(entry.input[0], -1),
    '',
    { '11,21': [2, 0, 39], '11,22': [3, 0, 45] },
  ],
  [
    'are visibly deleted',
    (entry) => {
      entry.current_input = 'q0'
      // "delete" is one key, so it cannot go through `type`, which would split it into letters.
      // The M row stands for two SKUs and must show 0 afterwards, since an empty field means
      // different quantities.
      entry.typeKey('delete')
    },
    0,
    {},
  ],
  [
    'are replaced by a typed one',
    (entry) => type(entry, 'q21', '4'),
    '4',
    { '11,21': [4, 0, 39], '11,22': [3, 0, 45], '12,21': [4, 0, 39] },
  ],
  [
    'are replaced by 1 after a tap on plus',
    (entry) => entry.addToQuantity(entry.input[1], 1),
    1,
    { '11,21': [1, 0, 39], '11,22': [3, 0, 45], '12,21': [1, 0, 39] },
  ],
])('different quantities of two colours in one size %s', (_, act, shown, kept) => {
  const entry = new WareEntry(shirt())
  type(entry, 'q21', '2')
  type(entry, 'q22', '3')
  entry.multiSelectChange()
  // White joins red with no quantities of its own. The M row now stands for 2 and 0, so it becomes
  // empty.
  entry.propClick(0, 1)
  act(entry)
  expect(entry.input[1].quantity).toBe(shown)
  expect(collected(entry)).toEqual(kept)
})

test('the first digits after a scan are the quantity of the scanned colour and size', () => {
  const ware = shirt()
  const allValues = ware.prop.flatMap(({ detail }) => detail)
  // Some servers send ids as text.
  for (const value of allValues) Object.assign(value, { id: String(value.id) })
  // The scanned key chooses white and L and makes "q22" the current field. The digits below rely
  // on this, as no field is selected for them.
  const entry = new WareEntry(ware, undefined, true, { prop_value_id: '12,22' })
  for (const key of '15') entry.typeKey(key)
  expect(collected(entry)).toEqual({ '12,22': [15, 0, 0] })
})

test('a ware without SKUs has one quantity and one price, and its stock is shown in the chosen unit', () => {
  const entry = new WareEntry({ ...water(), stockquantity: [{ prop_value_id: '', value: 25 }] })
  entry.unitClick(1)
  expect([entry.stockquantity, entry.unitname, entry.clientprice]).toEqual([2.5, '包', 18])
  type(entry, 'q0', '12')
  entry.goToNextField()
  expect(entry.current_input).toBe('p')
  // A point continues the shown number even in an untouched field, so 18 becomes 18.05. A digit
  // would have replaced the 18.
  type(entry, 'p', '.05')
  entry.goToNextField()
  expect(entry.current_input).toBe('q0')
  expect(collected(entry)).toEqual({ '': [12, 1, 18.05] })
})

// The last two columns are the resulting numbers. Plus turns 7 into 8 and marks the field, so 3
// makes 83. Choosing a unit clears the marks, so 3 replaces the 5.
test.each<[string, (entry: WareEntry) => void, number, number]>([
  ['right after opening', () => {}, 3, 4],
  ['after a tap on plus', (entry) => entry.addToQuantity(entry.input[1], 1), 83, 4],
  ['after typing a digit', (entry) => type(entry, 'q21', '5'), 53, 4],
  ['after choosing a unit', (entry) => (type(entry, 'q21', '5'), entry.unitClick(1)), 3, 4],
  ['after typing a point into the price', (entry) => type(entry, 'p', '.'), 3, 39.4],
])('typing 3 into the quantity 7 and 4 into the price 39: %s', (_, act, quantity, price) => {
  const cache = new BillCache(15004)
  const first = new WareEntry(shirt())
  type(first, 'q21', '7')
  collected(first, cache)
  // A new entry has no marked fields, so the first digit replaces the restored 7 or 39 unless
  // `act` marks the field first.
  const entry = new WareEntry(shirt(), cache.detail[0])
  act(entry)
  type(entry, 'p', '4')
  type(entry, 'q21', '3')
  // A quantity can be text or a number, depending on how it was entered, so both values are
  // converted before comparing.
  expect([entry.input[1].quantity, entry.clientprice].map(Number)).toEqual([quantity, price])
})

test('a price that depends on the quantity follows it until the user types a price', () => {
  const steps = { ...price('', 0, 3), pricetype: 4, pricedetail: '3,20,2.5,50,2' }
  const cache = new BillCache(15004)
  const entry = new WareEntry({ ...water(), price: [steps] })
  type(entry, 'q0', '20')
  // The price is recalculated after each key, so the 2 on the way to 20 has no lasting effect.
  expect(entry.clientprice).toBe(2.5)
  expect(collected(entry, cache)).toEqual({ '': [20, 0, 2.5] })

  const again = new WareEntry({ ...water(), price: [steps] }, cache.detail[0])
  // Going from 20 to 19 must bring back the price 3. This works because the basket keeps
  // `pricetype` and `pricedetail` along with the price 2.5.
  again.addToQuantity(again.input[0], -1)
  expect(collected(again, cache)).toEqual({ '': [19, 0, 3] })
  type(again, 'p', '.1')
  // At 20 the price would drop to 2.5 again, but a typed price no longer depends on the quantity.
  again.addToQuantity(again.input[0], 1)
  expect(collected(again, cache)).toEqual({ '': [20, 0, 3.1] })
})

test('every SKU that takes over a typed price is marked as having a typed price', () => {
  const price = shirt().price.map((row) => ({ ...row, pricetype: 2 }))
  const typesIn = ({ detail }: BillCache) =>
    detail.flatMap(({ props }) => props.map((prop) => [prop.price, prop.pricetype]))
  const cache = new BillCache(15004)
  const first = new WareEntry({ ...shirt(), price })
  type(first, 'q21', '1')
  collected(first, cache)
  expect(typesIn(cache)).toEqual([[39, 2]])
  type(first, 'p', '.5')
  collected(first, cache)

  const again = new WareEntry({ ...shirt(), price }, cache.detail[0])
  // L comes with its own price of 45, which was not typed, so the typed 39.5 of M replaces it. The
  // price type must be copied too, or L would later be treated as having a list price.
  type(again, 'q22', '1')
  collected(again, cache)
  expect(typesIn(cache)).toEqual([
    [39.5, 0],
    [39.5, 0],
  ])
})

test('a price typed for one SKU in packs also applies to other SKUs entered in packs', () => {
  const cache = new BillCache(15004)
  const first = new WareEntry(shirt())
  first.unitClick(1)
  type(first, 'p', '300')
  type(first, 'q21', '1')
  collected(first, cache)
  const again = new WareEntry(shirt(), cache.detail[0])
  // M was stored in packs, so L is switched to packs when the ware is opened. Both then have the
  // same unit, which is required for copying the typed 300.
  type(again, 'q22', '2')
  expect(collected(again, cache)).toEqual({ '11,21': [1, 1, 300], '11,22': [2, 1, 300] })
})

test('a tap on the highlighted unit keeps a typed price', () => {
  const entry = new WareEntry(water())
  entry.unitClick(1)
  type(entry, 'q0', '2')
  type(entry, 'p', '15')
  // The SKU already has this unit and is skipped. Looking up the price again would turn the typed
  // 15 back into 18.
  entry.unitClick(1)
  expect(collected(entry)).toEqual({ '': [2, 1, 15] })
})

test('the unit of the entered quantity is highlighted; with different units none is until one is tapped', () => {
  const entry = new WareEntry(shirt())
  entry.unitClick(1)
  type(entry, 'q21', '2')
  entry.propClick(0, 1)
  entry.unitClick(0)
  type(entry, 'q21', '3')
  type(entry, 'p', '40')
  entry.propClick(0, 0)
  expect(entry.unitno).toBe(1)
  entry.multiSelectChange()
  entry.propClick(0, 1)
  // Red M has packs and white M has pieces. SKUs with a quantity are not switched just by being
  // chosen, so no unit fits all of them.
  expect(entry.unitno).toBeUndefined()
  // An explicit tap also switches SKUs with a quantity. White M keeps the number 3 but loses the
  // 40 typed for pieces, and no price for packs exists.
  entry.unitClick(1)
  expect(collected(entry)).toMatchObject({ '11,21': [2, 1, 350], '12,21': [3, 1, 0] })
})

test('if two colours have different units, a typed price or quantity is in the unit shown', () => {
  const cache = new BillCache(15004)
  const line = { prop_value_name: '', unitrate: 1, selected: 1 }
  cache.addDetail(
    [
      {
        ware: { id: 2 },
        prop: { ...line, prop_value_id: '11,21', quantity: 2, unitno: 1, price: 350 },
      },
      {
        ware: { id: 2 },
        prop: { ...line, prop_value_id: '12,21', quantity: 3, unitno: 0, price: 40 },
      },
    ],
    true,
  )
  const entry = new WareEntry(shirt(), cache.detail[0])
  entry.multiSelectChange()
  entry.propClick(0, 1)
  // Red M comes first, so the price field refers to packs. White M is in pieces and keeps its 40.
  type(entry, 'p', '9')
  expect(collected(entry)).toEqual({ '11,21': [2, 1, 9], '12,21': [3, 0, 40] })
  // The M row shows packs, so white M is switched to packs before it gets the 4. Having the same
  // unit now, it also takes over the typed 9.
  type(entry, 'q21', '4')
  expect(collected(entry)).toEqual({ '11,21': [4, 1, 9], '12,21': [4, 1, 9] })
  entry.typeKey('delete')
  expect(collected(entry)).toEqual({})
})

test('reopening a ware restores its input; cleared quantities and deleted SKUs leave the basket', () => {
  const cache = new BillCache(15004)
  const first = new WareEntry(shirt())
  type(first, 'q21', '2')
  type(first, 'q23', '7')
  first.unitClick(1)
  collected(first, cache)

  const again = new WareEntry(shirt(), cache.detail[0])
  expect(rows(again)).toEqual([0, 2, 0, 7])
  expect([again.unitno, again.clientprice, again.stockquantity]).toEqual([1, 350, 4.2])
  type(again, 'q21', '')
  // The quantity 0 for M is still sent to the basket. That is what removes the stored line, so
  // only XL remains.
  again.typeKey('delete')
  expect(collected(again, cache)).toEqual({ '11,23': [7, 1, 0] })

  // The ware now has only red M, while the basket holds red XL. The entry has no SKU for that line
  // and sends it back with the quantity 0.
  const changed = { ...shirt(), sku: shirt().sku.slice(0, 1), unit: [] }
  expect(collected(new WareEntry(changed, cache.detail[0]), cache)).toEqual({})
})
