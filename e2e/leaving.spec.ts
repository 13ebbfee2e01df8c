/*
 * Checks that a user who leaves a sale before its outcome is known still learns of a failure or a
 * missing answer. `leaveSale` posts a sale, goes back while a chosen request is held, and hands
 * the held response to the test. The test decides when to release it, and then expects a dialog on
 * whatever page is open. The table of outcomes yields one test per row, and the expired sign-in
 * has a test of its own because it ends at the login form.
 */
import type { Page } from '@playwright/test'
import { openBill, pickRecord, press, saveBill, scanGoods } from './billPage'
import {
  expect,
  goBack,
  openPageNames,
  signIn,
  submitLogin,
  test,
  topPage,
  type Server,
} from './client'

const WATER = '6900000000097'

const dialog = (page: Page) => page.locator('.van-dialog')

/** Posts a sale and leaves its page before the response to `method` arrives. */
async function leaveSale(page: Page, server: Server, method: string, fault: object) {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户')
  await scanGoods(page, WATER)
  // Set after the first barcode has been scanned, so that a hold on `searchBasic` does not catch
  // the lookup of that barcode.
  const response = await server.holdResponse(method, fault)
  // Here the sale has to be waiting for goods when it is left, so a second barcode is scanned
  // whose lookup stays unanswered.
  if (method === 'searchBasic') {
    await page.keyboard.type('6900000000291')
    await page.keyboard.press('Enter')
  }
  await press(page, '记账')
  await response.waitForRequest()
  await goBack(page)
  // The page must really be closed before the caller goes on. Otherwise the message could come
  // from the sale itself.
  await expect.poll(() => openPageNames(page)).toEqual(['main'])
  return response
}

/**
 * The empty fault lets the held lookup succeed. That sale still fails, because its page is gone by
 * the time the goods arrive.
 */
const outcomes: [what: string, method: string, fault: object, message: string][] = [
  [
    'was refused',
    'kvsaSaveBill',
    { error_code: -5, msg: '客户已停用！' },
    '销售单提交失败：客户已停用！',
  ],
  ['got no response', 'kvsaSaveBill', { lost: true }, '销售单提交后没有收到答复，可能已成功'],
  [
    'was not sent, because goods were still missing',
    'searchBasic',
    {},
    '销售单提交失败：页面已关闭！',
  ],
]

for (const [what, method, fault, message] of outcomes)
  test(`after leaving a sale that ${what}, a message says so, also over the next sale`, async ({
    page,
    server,
  }) => {
    const response = await leaveSale(page, server, method, fault)
    // The next sale is opened before the release, so the dialog has to appear over it. The steps
    // after the dialog show that this sale can still be completed.
    await openBill(page, { page: 'billSale', billtype: 15004 })
    await response.release()
    await expect(dialog(page)).toContainText(message)
    await dialog(page).getByRole('button', { name: '确认' }).click()
    await expect(dialog(page)).toBeHidden()
    await pickRecord(page, '客户')
    await scanGoods(page, WATER)
    await saveBill(page)
  })

test('after leaving a sale whose sign-in had expired, a message says that it was not saved', async ({
  page,
  server,
}) => {
  const response = await leaveSale(page, server, 'kvsaSaveBill', { error_code: -901001 })
  await response.release()
  await expect(dialog(page)).toContainText('销售单提交失败：登录已失效')
  // The message has to be confirmed before the login form is used, and the customer of the failed
  // sale is not asked for again.
  await dialog(page).getByRole('button', { name: '确认' }).click()
  await submitLogin(page, '13900139000')
  await expect(topPage(page).getByRole('button', { name: '快速开单', exact: true })).toBeVisible()
})
