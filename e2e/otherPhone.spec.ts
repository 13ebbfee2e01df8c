/*
 * Checks that a save neither loses input nor silently replaces other data when a response is
 * missing, a request is slow or another phone has saved in between. Three tests work on a sale
 * draft, which openDraft opens again after a save; the last one edits a basic record instead.
 * Missing responses come from setFaults, the slow request from a route in the browser, and the
 * competing change from a second signed-in phone.
 */
import type { Page } from '@playwright/test'
import { openBill, pickRecord, press, saveBill, scanGoods, typeOnKeypad } from './billPage'
import {
  expect,
  expectMessage,
  goBack,
  openOtherPhone,
  openPage,
  signIn,
  test,
  topPage,
} from './client'

const WATER = '6900000000097'
/**
 * The command is carried out, but its response does not arrive.
 */
const lost = { times: 1, lost: true } as const
/** The command is not carried out, and there is no response either. */
const notCarriedOut = { times: 1, body: '' }

/** Waits until the error message has appeared and disappeared, as the next save may show the same one. */
async function expectNoResponse(page: Page) {
  const message = page.getByText('服务器繁忙，请稍后重试！')
  await expect(message).toBeVisible()
  await expect(message).toBeHidden()
}

async function openSale(page: Page) {
  await openBill(page, { page: 'billSale', billtype: 15004 })
  await pickRecord(page, '客户')
  await scanGoods(page, WATER)
}

/**
 * Takes the first sale in the list, and waits for its goods line so that callers do not read or
 * type before the draft has loaded.
 */
async function openDraft(page: Page) {
  await openPage(page, { page: 'billList', billstate: 2 })
  await topPage(page).locator('.bill-card', { hasText: '销售单' }).first().click()
  await expect(topPage(page).locator('.goods-line')).toHaveCount(1)
}

const quantity = (page: Page) => topPage(page).getByRole('button', { name: '数量', exact: true })

test('a draft that is reported as saved contains what was typed last', async ({ page, server }) => {
  await signIn(page)
  await openSale(page)
  // After the first round the server holds 2 without the app knowing; after the second it still
  // holds 2, though 5 was typed. The save that follows must send the 5 and not take the stored 2
  // for its own success.
  for (const [keys, fault] of [
    ['2', lost],
    ['5', notCarriedOut],
  ] as const) {
    await typeOnKeypad(page, '数量', keys)
    await server.setFaults({ method: 'kvsaSaveBill', ...fault })
    await press(page, '存为草稿')
    await expectNoResponse(page)
  }
  await saveBill(page, '存为草稿')
  await openDraft(page)
  await expect(quantity(page)).toHaveText(/^5/)
})

test('a save does not overtake an earlier one that is still being sent', async ({ page }) => {
  await signIn(page)
  await openSale(page)
  await saveBill(page, '存为草稿')
  await openDraft(page)
  // The promise runs its callback at once, so releaseSave is the real resolver before anything can
  // call it.
  let releaseSave = () => {}
  const saveReleased = new Promise<void>((resolve) => (releaseSave = resolve))
  const isSave = (text: string | null) => !!text?.includes('"kvsaSaveBill"')
  let saves = 0
  await page.route('**/api', async (route) => {
    // The counter rises only for saves, and before the wait. The first save sees 0 and is held,
    // though already counted; later saves and other calls pass straight through.
    if (isSave(route.request().postData()) && !saves++) await saveReleased
    await route.continue()
  })
  await typeOnKeypad(page, '数量', '5')
  await press(page, '存为草稿')
  await expect.poll(() => saves).toBe(1)
  await goBack(page)

  await openDraft(page)
  await typeOnKeypad(page, '数量', '8')
  await press(page, '存为草稿')
  // The second save has been pressed but must not be sent while the first is held.
  expect(saves).toBe(1)
  releaseSave()
  // The held save stores 5 after this draft was opened, so the 8 is based on an older state and
  // needs a confirmation.
  await expect(page.getByText('此单据打开后，上次提交才保存成功，是否覆盖？')).toBeVisible()
  await expectMessage(page, '保存成功！', () => page.getByRole('button', { name: '确认' }).click())
  await expect.poll(() => saves).toBe(2)
  // The bill must have closed before the draft is opened again.
  await expect(topPage(page).locator('.lx-bill')).toHaveCount(0)
  await openDraft(page)
  await expect(quantity(page)).toHaveText(/^8/)
})

test('freight entered on another phone is not overwritten without a question', async ({
  page,
  context,
}) => {
  await signIn(page)
  await openSale(page)
  await saveBill(page, '存为草稿')
  const otherPhone = await openOtherPhone(context)
  await signIn(otherPhone)
  // Both phones must have the draft open before one of them saves; otherwise the later one would
  // start from the new freight and have nothing to ask.
  await Promise.all([openDraft(page), openDraft(otherPhone)])
  await pickRecord(otherPhone, '物流公司')
  await topPage(otherPhone).getByRole('textbox', { name: '应付运费' }).fill('20')
  await saveBill(otherPhone, '存为草稿')
  await press(page, '记账')
  await expect(page.getByText('此单据已被他人修改，是否覆盖？')).toBeVisible()
})

test('after a save whose response was lost, a change from another phone is not overwritten without a question', async ({
  page,
  context,
  server,
}) => {
  const otherPhone = await openOtherPhone(context)
  // Signing in and opening belong together here, so the other phone can load the record after the
  // lost save. It then starts from 东 and saves 西 without a question.
  const openArea = async (phone: Page) => {
    await signIn(phone)
    await openPage(phone, { page: 'basicList', basictype: 301 })
    await topPage(phone).locator('.basic-list__row').first().click()
  }
  const memo = (phone: Page) => topPage(phone).getByRole('textbox', { name: '备注' })
  const saveArea = (phone: Page) =>
    topPage(phone).getByRole('button', { name: '保存' }).last().click()
  await openArea(page)
  await memo(page).fill('东')
  await server.setFaults({ method: 'saveBasic', ...lost })
  await saveArea(page)
  await expectNoResponse(page)

  await openArea(otherPhone)
  await memo(otherPhone).fill('西')
  await expectMessage(otherPhone, '保存成功！', () => saveArea(otherPhone))
  // The record now differs both from what this phone loaded and from what its lost save wrote, so
  // the app cannot take the change for its own.
  await saveArea(page)
  await expect(page.getByText('此信息已被他人修改，是否覆盖？')).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  // These are the lost save and the other phone's save: the question came up, and was declined,
  // without a third request.
  expect(await server.requests('saveBasic')).toHaveLength(2)
})
