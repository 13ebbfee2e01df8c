import type { Page } from '@playwright/test'
import { openBill, pick, press, save, scan, type } from './billPage'
import { expect, goBack, open, otherPhone, signIn, told, top, test } from './client'

const WATER = '6900000000097'
const lost = { times: 1, lost: true } as const
/** The command is not carried out, and there is no response either. */
const neverArrives = { times: 1, body: '' }
/** Waits until the error message has appeared and disappeared, as the next save may show the same one. */
async function noAnswer(page: Page) {
  const message = page.getByText('服务器繁忙，请稍后重试！')
  await expect(message).toBeVisible()
  await expect(message).toBeHidden()
}

async function openSale(page: Page) {
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pick(page, '客户')
  await scan(page, WATER)
}

async function openDraft(page: Page) {
  await open(page, { page: 'billList', billstate: 2 })
  await top(page).locator('.bill-card', { hasText: '销售单' }).first().click()
  await expect(top(page).locator('.goods-line')).toHaveCount(1)
}

const quantity = (page: Page) => top(page).getByRole('button', { name: '数量', exact: true })

test('a draft that is reported as saved contains what was typed last', async ({ page, server }) => {
  await signIn(page)
  await openSale(page)
  for (const [keys, way] of [
    ['2', lost],
    ['5', neverArrives],
  ] as const) {
    await type(page, '数量', keys)
    await server.order({ method: 'kvsaSaveBill', ...way })
    await press(page, '存为草稿')
    await noAnswer(page)
  }
  await save(page, '存为草稿')
  await openDraft(page)
  await expect(quantity(page)).toHaveText(/^5/)
})

test('a save does not overtake an earlier one that is still being sent', async ({ page }) => {
  await signIn(page)
  await openSale(page)
  await save(page, '存为草稿')
  await openDraft(page)
  let arrive = () => {}
  const late = new Promise<void>((resolve) => (arrive = resolve))
  const isSave = (text: string | null) => !!text?.includes('"kvsaSaveBill"')
  let saves = 0
  await page.route('**/api', async (route) => {
    if (isSave(route.request().postData()) && !saves++) await late
    await route.continue()
  })
  await type(page, '数量', '5')
  await press(page, '存为草稿')
  await expect.poll(() => saves).toBe(1)
  await goBack(page)

  await openDraft(page)
  await type(page, '数量', '8')
  await press(page, '存为草稿')
  expect(saves).toBe(1)
  arrive()
  await expect(page.getByText('此单据打开后，上次提交才保存成功，是否覆盖？')).toBeVisible()
  await told(page, '保存成功！', () => page.getByRole('button', { name: '确认' }).click())
  await expect.poll(() => saves).toBe(2)
  await expect(top(page).locator('.lx-bill')).toHaveCount(0)
  await openDraft(page)
  await expect(quantity(page)).toHaveText(/^8/)
})

test('freight entered on another phone is not overwritten without a question', async ({
  page,
  context,
}) => {
  await signIn(page)
  await openSale(page)
  await save(page, '存为草稿')
  const other = await otherPhone(context)
  await signIn(other)
  await Promise.all([openDraft(page), openDraft(other)])
  await pick(other, '物流公司')
  await top(other).getByRole('textbox', { name: '应付运费' }).fill('20')
  await save(other, '存为草稿')
  await press(page, '记账')
  await expect(page.getByText('此单据已被他人修改，是否覆盖？')).toBeVisible()
})

test('after a save whose response was lost, a change from another phone is not overwritten without a question', async ({
  page,
  context,
  server,
}) => {
  const other = await otherPhone(context)
  const openArea = async (phone: Page) => {
    await signIn(phone)
    await open(phone, { page: 'basicList', basictype: 301 })
    await top(phone).locator('.basic-list__row').first().click()
  }
  const memo = (phone: Page) => top(phone).getByRole('textbox', { name: '备注' })
  const saveArea = (phone: Page) => top(phone).getByRole('button', { name: '保存' }).last().click()
  await openArea(page)
  await memo(page).fill('东')
  await server.order({ method: 'saveBasic', ...lost })
  await saveArea(page)
  await noAnswer(page)

  await openArea(other)
  await memo(other).fill('西')
  await told(other, '保存成功！', () => saveArea(other))
  await saveArea(page)
  await expect(page.getByText('此信息已被他人修改，是否覆盖？')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  expect(await server.requests('saveBasic')).toHaveLength(2)
})
