/*
 * Checks that typed numbers reach the right row when scans, a change of cell or a new price come
 * in between. Each test starts with the keypad open on the first row's quantity.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { SaleBillWorker, type GoodsRow } from '@/bill'
import { cola, loaded } from '@/bill/testBill'
import { createGoodsRow } from '@/bill/rows/row'
import { provideKeypad } from './keypad'

function openKeypad() {
  const bill = loaded(SaleBillWorker, 15004)
  bill.wares = [createGoodsRow({ ware: cola, quantity: 1, price: 3 })]
  let keypad!: ReturnType<typeof provideKeypad>
  // `provide` and `inject` need a component, so the keypad is created in the setup of an empty
  // one.
  mount({
    setup() {
      keypad = provideKeypad(bill)
      return () => ''
    },
  })
  keypad.editCell(bill.wares[0], 'quantity')
  return { bill, keypad }
}

const quantities = (rows: GoodsRow[]) => rows.map(({ quantity }) => quantity)

test('keys typed while scanned goods are being loaded become their quantity', async () => {
  const { bill, keypad } = openKeypad()
  const enterKeys = keypad.startCollectingKeys()
  // No cell is open now, so these keys are only collected until `enterKeys` gets the row.
  for (const key of '12') void keypad.press(key)
  bill.wares.push(createGoodsRow({ ware: { ...cola, id: 2 }, quantity: 1 }))
  await enterKeys(bill.wares[1])
  expect(quantities(bill.wares)).toEqual([1, 12])
  await keypad.press('3')
  expect(quantities(bill.wares)).toEqual([1, 123])
})

test('if the user types into another cell meanwhile, the keypad stays there', async () => {
  const { bill, keypad } = openKeypad()
  const enterKeys = keypad.startCollectingKeys()
  void keypad.press('5')
  // Opening a cell ends the waiting, so `enterKeys` enters the 5 through a hidden keypad and the 7
  // still goes to the first row.
  keypad.editCell(bill.wares[0], 'quantity')
  bill.wares.push(createGoodsRow({ ware: { ...cola, id: 2 }, quantity: 1 }))
  await enterKeys(bill.wares[1])
  await keypad.press('7')
  expect(quantities(bill.wares)).toEqual([7, 5])
})

test('a price changed while a quantity is typed is kept', async () => {
  const { bill, keypad } = openKeypad()
  await keypad.press('2')
  // The price now differs from `lastPrice`, so the next key keeps 4 instead of restoring 3: 20 * 4
  // = 80.
  Object.assign(bill.wares[0], { price: 4 })
  await keypad.press('0')
  expect(bill.wares[0]).toMatchObject({ quantity: 20, price: 4, sumto: 80 })
})
