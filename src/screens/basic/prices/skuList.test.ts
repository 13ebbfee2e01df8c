/*
 * Checks how `makeSkus` combines the selected values of the selected properties into SKUs. The
 * tables compare only the names of the combinations and their order; the later tests cover codes,
 * prices and the reuse of SKUs that the ware or the page already has.
 */
import { expect, test } from 'vitest'
import { makeSkus, type Property } from './skuList'

/**
 * Value ids come from the letter's character code, so they differ between properties: 'a' with '1'
 * gives 97 × 10 + 1 = 971, and 'b' with '3' gives 983.
 */
const kind = (name: string, chosen: string[], selected = 1): Property => ({
  id: 0,
  name,
  selected,
  props: ['1', '2', '3'].map((number) => ({
    id: name.charCodeAt(0) * 10 + Number(number),
    name: name + number,
    selected: chosen.includes(number) ? 1 : 0,
  })),
})

test.each<[string, Property[], string[]]>([
  [
    'the first property varies fastest',
    [kind('a', ['1', '2']), kind('b', ['1', '2', '3'])],
    ['a1,b1', 'a2,b1', 'a1,b2', 'a2,b2', 'a1,b3', 'a2,b3'],
  ],
  [
    'a property that is not selected is ignored',
    [kind('a', ['1', '2'], 0), kind('b', ['3'])],
    ['b3'],
  ],
  [
    'a property without values discards the ones before it',
    [kind('a', ['1']), kind('b', []), kind('c', ['1', '2'])],
    ['c1', 'c2'],
  ],
  ['no SKUs if the last property has no values', [kind('a', ['1']), kind('b', [])], []],
  ['no SKUs without properties', [], []],
])('%s', (_, kinds, names) => {
  expect(makeSkus({}, kinds).map(({ prop_value_name }) => prop_value_name)).toEqual(names)
})

test('a new SKU gets a numbered code and the prices of the ware', () => {
  const kinds = [kind('a', ['1', '2']), kind('b', ['3'])]
  const [first, second] = makeSkus({ code: 'G7', retailprice: '9.5' }, kinds)
  expect(first).toEqual({
    prop_value_id: '971,983',
    prop_value_name: 'a1,b3',
    code: 'G7_1',
    buyprice: 0,
    retailprice: 9.5,
    orderprice: 0,
  })
  expect(second.code).toBe('G7_2')
  // Without a ware code, the number alone is the code.
  expect(makeSkus({}, kinds)[1].code).toBe('2')
})

test('existing SKUs stay as they are, and new ones get codes that no SKU has', () => {
  const sku = (id: number, code: string, barcode: string, retailprice: number) => {
    const prop_value_id = String(id)
    return { id: id + 1000, prop_value_id, prop_value_name: '', code, barcode, retailprice }
  }
  const edited = sku(971, 'G7_1', '6901', 8)
  // For example after the ware was switched to prices per SKU.
  const unpriced = sku(972, 'G7_3', '6902', 0)
  // Its value is not among the choices, so it is absent from the result, yet its code G7_2 stays
  // taken and the new SKU gets G7_4.
  const ofDeselectedValue = sku(999, 'G7_2', '6903', 8)
  const ware = { code: 'G7', retailprice: 9.5, sku: [edited, unpriced, ofDeselectedValue] }
  // The row on the page wins over the ware's own SKU, so barcode 6909 replaces 6901.
  const rowsOnPage = [{ ...edited, barcode: '6909' }]
  expect(makeSkus(ware, [kind('a', ['1', '2', '3'])], rowsOnPage)).toMatchObject([
    { id: 1971, code: 'G7_1', barcode: '6909', retailprice: 8 },
    { id: 1972, code: 'G7_3', barcode: '6902', retailprice: 9.5 },
    { prop_value_id: '973', code: 'G7_4', retailprice: 9.5 },
  ])
})
