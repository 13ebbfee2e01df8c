/*
 * Tests how the choice of unit, quantity and SKU on a ware's page works together with the basket.
 * The tests build a ware and a cart, act on a `WareChoice` by clicking values, setting a quantity
 * or writing to the basket, and then compare its getters or the lines in the cart. The choice
 * marks selected values on the ware object itself and reads the picked lines from the cart. A ware
 * opened again is therefore a new `shirt()` with the same cart.
 */
import { expect, test } from 'vitest'
import { Cart } from '@/data/cart'
import type { ChosenWare } from './skus'
import { WareChoice } from './wareChoice'

const value = (id: number, selected = false) => ({ id, name: `${id}`, selected })
const price = (prop_value_id: string, unitno: number, clientprice: number) => ({
  prop_value_id,
  unitno,
  clientprice,
  retailprice: 0,
})
/**
 * Stock is in pieces whatever unit is chosen, so 45 is shown as 4.5 for bags of ten.
 */
const stock = (prop_value_id: string, value: number) => ({ prop_value_id, value })

/** Two colours in two sizes, sold in bags of ten. The combination 2,3 does not exist. */
const shirt = (change: Partial<ChosenWare> = {}): ChosenWare => ({
  id: 7,
  name: '短袖',
  useprop: 1,
  unitname: '件',
  unit: [
    { unitno: 0, unitname: '件', unitrate: 1 },
    { unitno: 1, unitname: '包', unitrate: 10, saleunit: 1 },
  ],
  prop: [
    { name: '颜色', detail: [value(1), value(2)] },
    { name: '尺码', detail: [value(3), value(4)] },
  ],
  sku: ['1,3', '1,4', '2,4'].map((prop_value_id) => ({ prop_value_id, prop_value_name: '' })),
  price: [price('', 0, 39), price('', 1, 350), price('1,3', 1, 300)],
  stockquantity: [stock('', 45), stock('1,3', 25)],
  ...change,
})
/**
 * Without `useprop` there are no SKU keys, so its price, stock and basket line are all found under
 * the empty key.
 */
const water = () => shirt({ useprop: 0, prop: [], sku: [] })

const choose = (choice: WareChoice, ...values: number[]) => {
  // Clicks follow the order of the ware's properties, not that of the arguments. Without
  // multi-select, a later value of the same property replaces the earlier one.
  for (const [kindIndex, { detail }] of choice.ware.prop.entries())
    for (const [valueIndex, { id }] of detail.entries())
      if (values.includes(id)) choice.propClick(kindIndex, valueIndex)
}
/** The cart's lines by SKU: quantity, unit and price. */
const linesOf = (cart: Cart) =>
  Object.fromEntries(
    cart.data.flatMap(({ props }) =>
      props.map((line) => [line.prop_value_id, [line.quantity, line.unitno, line.price]]),
    ),
  )

test.each<[string, number[], string[]]>([
  ['one value of each property gives one SKU', [1, 4], ['1,4']],
  [
    'several values give all combinations that the ware has, the first property changing fastest',
    [1, 2, 3, 4],
    ['1,3', '1,4', '2,4'],
  ],
  ['no SKU while a property has no chosen value', [1, 2], []],
  ['no SKU if the combination does not exist', [2, 3], []],
])('%s', (_, values, keys) => {
  const choice = new WareChoice(shirt(), new Cart())
  choice.multiSelectChange()
  choose(choice, ...values)
  expect(choice.getSkus()).toEqual(keys)
  // The quantity is still 1 here, so the message can only come from the missing SKU.
  expect(choice.choiceError).toBe(keys.length ? '' : '当前所选SKU商品无货，请重新选择')
})

// The last case has no price row for 1,4 in unit 1 and no stock row either, so both fall back to
// 0.
test.each<[string, Partial<ChosenWare>, number[], number, number[]]>([
  ['the whole ware in its default sales unit', {}, [], 1, [350, 4.5]],
  ['another unit', {}, [], 0, [39, 45]],
  ['a SKU with its own price', { usepropprice: 1 }, [1, 3], 1, [300, 2.5]],
  ['a SKU with the price of the ware', {}, [1, 3], 1, [350, 2.5]],
  ['0 if the SKU has no price', { usepropprice: 1 }, [1, 4], 1, [0, 0]],
])('price and stock shown: %s', (_, change, values, unitno, shown) => {
  const choice = new WareChoice(shirt(change), new Cart())
  choose(choice, ...values)
  choice.unitno = unitno
  expect([choice.clientprice, choice.stockquantity]).toEqual(shown)
})

test('the unit is known also if the ware has no list of units', () => {
  const choice = new WareChoice(shirt({ unit: [] }), new Cart())
  // With no entry to find, the number falls back to 0, the rate to 1 and the name to the ware's
  // own `unitname`.
  expect(choice.unit).toEqual({ unitno: 0, unitname: '件', unitrate: 1 })
})

test('a picked SKU keeps its unit when changed, and is selected when the ware is opened again', () => {
  const cart = new Cart()
  const choice = new WareChoice(shirt(), cart)
  choose(choice, 1, 3)
  expect(choice.isInBasket).toBe(false)
  choice.setQuantity(2)
  choice.addCart()
  expect(choice.isInBasket).toBe(true)
  choice.unitno = 0
  // The change uses the unit of the picked line, not the unit 0 just chosen on the page, so 2 + 1
  // gives 3 bags.
  choice.onSkuChange(choice.pickedSkus[0], 1)
  expect(linesOf(cart)).toEqual({ '1,3': [3, 1, 350] })
  // A quantity of 0 is skipped even when it should replace the old one, so the line keeps its 3.
  choice.onSkuChange(choice.pickedSkus[0], 0, true)
  expect(choice.pickedSkus).toMatchObject([{ quantity: 3, unitname: '包', stockquantity: 2.5 }])

  const again = new WareChoice(shirt(), cart)
  expect([again.getSkus(), again.unitno, again.orderquantity]).toEqual([['1,3'], 1, 3])
  choose(again, 4)
  // SKU 1,4 has no line, so the quantity returns to 1. The ware is in the basket, but only with
  // 1,3, which does not count for this SKU.
  expect([again.orderquantity, again.isInBasket]).toEqual([1, false])
})

test('a changed quantity or unit counts as unused until it is in the basket', () => {
  const cart = new Cart()
  const first = new WareChoice(shirt(), cart)
  choose(first, 1, 3)
  first.addCart()

  const choice = new WareChoice(shirt(), cart)
  // Nothing was entered before this change, so the page follows the basket from 1 to 2 and no
  // difference is left.
  choice.onSkuChange(choice.pickedSkus[0], 1)
  expect(choice.hasUnusedChange).toBe(false)
  choice.setQuantity(5)
  expect(choice.hasUnusedChange).toBe(true)
  choice.addCart()
  expect(choice.hasUnusedChange).toBe(false)
  choice.unitno = 0
  expect(choice.hasUnusedChange).toBe(true)
  // The user chooses another SKU and returns. The page shows the unit in the basket again.
  choose(choice, 4)
  choose(choice, 3)
  expect(choice.hasUnusedChange).toBe(false)
})

test.each<[string, (choice: WareChoice) => void, string, boolean]>([
  ['shown for its SKU', () => {}, '5 1', false],
  ['not shown for another SKU', (choice) => choose(choice, 4), '1 1', false],
  ['replaced by an entered quantity', (choice) => choice.setQuantity(3), '3 1', true],
  ['replaced by a chosen unit', (choice) => (choice.unitno = 0), '2 0', true],
  ['no unused change if the same was entered', (choice) => choice.setQuantity(5), '5 1', false],
])('a quantity changed in the list of picked SKUs is %s', (_, act, shown, hasUnusedChange) => {
  const choice = new WareChoice(shirt(), new Cart())
  choose(choice, 1, 3)
  choice.setQuantity(2)
  choice.addCart()
  act(choice)
  choice.onSkuChange(choice.pickedSkus[0], 5, true)
  expect(`${choice.orderquantity} ${choice.unit.unitno}`).toBe(shown)
  // In the last case the entered 5 differs from the 2 last read from the basket, but the basket
  // line now has 5 too, so nothing is left unused.
  expect(choice.hasUnusedChange).toBe(hasUnusedChange)
})

test('a quantity changed while several SKUs are chosen is shown when only its SKU is left', () => {
  const choice = new WareChoice(shirt(), new Cart())
  choose(choice, 1, 3)
  choice.addCart()
  choice.multiSelectChange()
  choose(choice, 4)
  // With two SKUs chosen there is no single key, so the page keeps its quantity of 1. The 20 is
  // read only when multi-select ends.
  choice.onSkuChange(choice.pickedSkus[0], 20, true)
  choice.multiSelectChange()
  expect([choice.orderquantity, choice.hasUnusedChange]).toEqual([20, false])
})

test('the unit with a scanned barcode is selected, unless the basket has the ware in another one', () => {
  const cart = new Cart()
  const unit = [0, 1, 2].map((unitno) => ({
    unitno,
    unitname: '',
    unitrate: 1,
    barcode: `69${unitno}`,
    saleunit: unitno === 1 ? 1 : 0,
  }))
  // Creates a new choice each time, because the barcode is compared only in the constructor.
  const unitAfterScan = (barcode?: string) =>
    new WareChoice(shirt({ unit }), cart, barcode).unit.unitno
  expect([unitAfterScan('692'), unitAfterScan('690'), unitAfterScan()]).toEqual([2, 0, 1])
  cart.set([{ ware: { id: 7 }, prop: { prop_value_id: '1,3', unitno: 1, quantity: 2 } }])
  expect(unitAfterScan('692')).toBe(1)
})

test('a typed price stays when the quantity changes, but not in another unit', () => {
  const cart = new Cart()
  // Price type 0 marks a price typed by the user. 280 differs from the list price of 350, which
  // shows which one was used.
  const typed = { prop_value_id: '1,3', unitno: 1, unitrate: 10, price: 280, pricetype: 0 }
  cart.set([{ ware: { id: 7 }, prop: { ...typed, quantity: 2 } }])
  const choice = new WareChoice(shirt(), cart)
  choice.onSkuChange(choice.pickedSkus[0], 1)
  expect(linesOf(cart)).toEqual({ '1,3': [3, 1, 280] })
  choice.setQuantity(5)
  choice.addCart()
  expect(linesOf(cart)).toEqual({ '1,3': [5, 1, 280] })
  // The typed price belongs to unit 1. For unit 0 the price comes from the ware's list again,
  // which is 39.
  choice.unitno = 0
  choice.addCart()
  expect(linesOf(cart)).toEqual({ '1,3': [5, 0, 39] })
})

test('several SKUs are added, each with its quantity, at the price of the ware', () => {
  const cart = new Cart()
  const choice = new WareChoice(shirt(), cart)
  choice.multiSelectChange()
  choose(choice, 1, 3, 4)
  choice.addCart([
    { prop_value_id: '1,3', quantity: 2 },
    { prop_value_id: '1,4', quantity: 5 },
  ])
  expect(linesOf(cart)).toEqual({ '1,3': [2, 1, 350], '1,4': [5, 1, 350] })
  choice.multiSelectChange()
  // Ending multi-select keeps the first selected value of each property, here 1 and 3. The line
  // for 1,4 stays in the basket.
  expect(choice.getSkus()).toEqual(['1,3'])
})

test('a quantity of 0 is not written to the basket', () => {
  const cart = new Cart()
  const choice = new WareChoice(water(), cart)
  choice.setQuantity(1.5)
  choice.addCart()
  choice.setQuantity(-3)
  // Negative input is raised to 0, and the quantity is checked before the SKU.
  expect([choice.orderquantity, choice.choiceError]).toEqual([0, '请输入订货数量!'])
  choice.addCart()
  expect(linesOf(cart)).toEqual({ '': [1.5, 1, 350] })
})

test('a price step has its minimum quantity and its price', () => {
  // The row is for unit 1 because the sales unit is preselected. A row for another unit would not
  // be found, and the list of steps would be empty.
  const steps = { ...price('', 1, 50), pricetype: 4, pricedetail: '50,12,47.5,0,0' }
  const choice = new WareChoice({ ...water(), price: [steps] }, new Cart())
  expect(choice.priceSteps).toEqual([{ from: 12, price: 47.5 }])
})
