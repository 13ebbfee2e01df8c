/*
 * Runs the client without functions that were added to browsers after 2020, to find code that
 * relies on them. The functions are deleted before the client's scripts run, and then a whole sale
 * is made. The second test blocks the main script and expects the page to report that by itself.
 */
import { cell, openNewBill, pickRecord, press, saveBill, scanGoods, total } from './billPage'
import { expect, signIn, test } from './client'

/** Removes functions that browsers of 2020 lack. Handhelds and older phones still have such browsers. */
function removeNewFunctions() {
  // The first element of a row is the object that owns the functions, and the others are their
  // names.
  const newFunctions: [object, ...string[]][] = [
    [Array.prototype, 'at', 'findLast', 'toReversed', 'toSorted', 'toSpliced', 'with'],
    [String.prototype, 'at', 'replaceAll'],
    [Object, 'groupBy', 'hasOwn'],
    [Promise, 'any', 'withResolvers'],
    [Element.prototype, 'checkVisibility', 'replaceChildren'],
    [Crypto.prototype, 'randomUUID'],
    [window, 'structuredClone'],
  ]
  // `Reflect.deleteProperty` returns false where a `delete` expression in strict code would throw,
  // so one function that cannot be removed does not stop the loop.
  for (const [owner, ...names] of newFunctions)
    for (const name of names) Reflect.deleteProperty(owner, name)
}

// An init script runs before the scripts of the page on each navigation. It is sent to the browser
// as text, so the function must not use variables from outside its body.
test.beforeEach(({ page }) => page.addInitScript(removeNewFunctions))

test('in a browser of 2020, the client starts and a sale can be made', async ({ page }) => {
  await signIn(page)
  await openNewBill(page, '销售单')
  await pickRecord(page, '客户')
  await scanGoods(page, '6900000000097')
  await press(page, '全额')
  await expect(cell(page, '收款账户')).toContainText('现金')
  await expect(total(page, '单据金额')).toContainText('2.00')
  await saveBill(page)
})

test('in a browser of 2020, a message says that the code failed to load', async ({ page }) => {
  // The script that would start the client does not arrive, so the message has to come from
  // something that loads without it.
  await page.route(/assets\/index-.*\.js/, (route) => route.abort())
  await page.goto('/')
  await expect(page.getByRole('alert')).toContainText('启动失败')
})
