import type { Page } from '@playwright/test'
import { openBill, pick, press, save, scan } from './billPage'
import { enter, expect, goBack, openPages, signIn, test, top, type Server } from './client'

const WATER = '6900000000097'

const question = (page: Page) => page.locator('.van-dialog')

/** Posts a sale and leaves its page before the response to `method` arrives. */
async function leaveSale(page: Page, server: Server, method: string, order: object) {
  await signIn(page)
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pick(page, '客户')
  await scan(page, WATER)
  const answer = await server.hold(method, order)
  if (method === 'searchBasic') {
    await page.keyboard.type('6900000000291')
    await page.keyboard.press('Enter')
  }
  await press(page, '记账')
  await answer.asked()
  await goBack(page)
  await expect.poll(() => openPages(page)).toEqual(['main'])
  return answer
}

const outcomes: [what: string, method: string, order: object, told: string][] = [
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

for (const [what, method, order, told] of outcomes)
  test(`after leaving a sale that ${what}, a message says so, also over the next sale`, async ({
    page,
    server,
  }) => {
    const answer = await leaveSale(page, server, method, order)
    await openBill(page, { page: 'billSale', billtype: 15004 })
    await answer.release()
    await expect(question(page)).toContainText(told)
    await question(page).getByRole('button', { name: '确认' }).click()
    await expect(question(page)).toBeHidden()
    await pick(page, '客户')
    await scan(page, WATER)
    await save(page)
  })

test('after leaving a sale whose sign-in had expired, a message says that it was not saved', async ({
  page,
  server,
}) => {
  const answer = await leaveSale(page, server, 'kvsaSaveBill', { error_code: -901001 })
  await answer.release()
  await expect(question(page)).toContainText('销售单提交失败：登录已失效')
  await question(page).getByRole('button', { name: '确认' }).click()
  await enter(page, '13900139000')
  await expect(top(page).getByRole('button', { name: '快速开单', exact: true })).toBeVisible()
})
