/*
 * Checks the lists and forms of basic records such as customers, areas, brands and goods: adding,
 * picking, editing and deleting them, also when the server refuses or its response gets lost.
 * Tests open a list by the number of its type, work in the form and judge by rows, fields,
 * messages or recorded requests. Faults are set before the press they should hit, and one limited
 * to a single time lets the next attempt through. After a lost response the page cannot know
 * whether the record was stored, so several tests save again and then count rows or requests.
 */
import type { Page } from '@playwright/test'
import { CLERK, expect, expectMessage, openPage, search, signIn, test, topPage } from './client'

const heading = (page: Page) => topPage(page).getByRole('heading')
/**
 * Matches any part of the row's text, so the name must not occur in another row when a single one
 * is meant.
 */
const row = (page: Page, name: string) =>
  topPage(page).locator('.basic-list__row', { hasText: name })
const field = (page: Page, name: string) => topPage(page).getByLabel(name, { exact: true })
/**
 * The exact name matters: 保存 would otherwise match 保存新增 as well.
 */
const button = (page: Page, name: string) =>
  topPage(page).locator('.lx-submit-bar').getByRole('button', { name, exact: true })

/** Signs in, opens the list of a type and waits for it. Otherwise a page that is opened next could replace it. */
async function openList(page: Page, basictype: number, name?: string) {
  await signIn(page, name)
  await openPage(page, { page: 'basicList', basictype })
  await expect(topPage(page).locator('.basic-list')).toBeVisible()
}

async function openNewRecord(page: Page, caption: string) {
  await topPage(page).getByRole('button', { name: '新增', exact: true }).click()
  await expect(heading(page)).toHaveText(caption)
  // The tests go on with bare keyboard input, which reaches the first box only if it has the
  // focus.
  await expect(topPage(page).getByRole('textbox').first()).toBeFocused()
}

test('a customer with two contacts is added from a picker, and can then be picked and edited', async ({
  page,
  server,
}) => {
  await openList(page, 1002)
  // Opens the same list a second time as a picker above the first one, so picking a customer leads
  // back to 客户管理.
  await openPage(page, { page: 'basicList', select: true, basictype: 1002 })
  await expect(heading(page)).toHaveText('客户选择')
  await openNewRecord(page, '客户新增')
  await page.keyboard.type('金桥便利店')
  await topPage(page).getByRole('button', { name: '客户等级' }).click()
  await row(page, '银牌客户').click()
  await topPage(page).getByRole('button', { name: '结算方式' }).click()
  await topPage(page).getByRole('radio', { name: '后付' }).click()
  for (const [linkman, tel] of [
    ['陈经理', '13900139000'],
    ['小林', '13700137000'],
  ]) {
    await topPage(page).getByText('增加', { exact: true }).click()
    await field(page, '联系人').fill(linkman)
    await field(page, '手机号码').fill(tel)
    // Each contact has its own form, saved in the header. The button helper looks in the submit
    // bar, which saves the customer.
    await topPage(page).locator('.lx-header').getByRole('button', { name: '保存' }).click()
  }
  await button(page, '保存').click()
  await expect(page.getByText('保存成功！')).toBeVisible()

  await row(page, '金桥便利店').click()
  await expect(heading(page)).toHaveText('客户管理')
  // These are the pinyin initials of 金桥便利店. No code was typed, so it must have been derived from
  // the name.
  await search(page, 'jqbld')
  await row(page, '金桥便利店').click()
  await expect(field(page, '编号')).not.toHaveValue('')
  await expect(topPage(page).getByRole('button', { name: '客户等级' })).toContainText('银牌客户')
  await expect(topPage(page).getByRole('button', { name: /小林/ })).toContainText('13700137000')
  // The contacts are sent in the order they were added, and a field left blank goes out as an
  // empty string.
  expect((await server.requests('saveBasic'))[0].data).toMatchObject({
    balance: 2,
    linker: [{ linkman: '陈经理' }, { linkman: '小林', qq: '' }],
  })
})

test('a missing value is reported and focused, and a refused record can be corrected and saved', async ({
  page,
}) => {
  await openList(page, 307)
  await openNewRecord(page, '货位新增')
  await button(page, '保存').click()
  await expect(page.getByText('名称不能为空')).toBeVisible()
  await expect(field(page, '货位名称')).toBeFocused()
  await page.keyboard.type('C区09')
  // This number is taken, but the refusal shows only after the missing warehouse has been filled
  // in.
  await field(page, '货位编号').fill('0001')
  await button(page, '保存').click()
  await expect(page.getByText('仓库不能为空')).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: /^仓库/ })).toBeFocused()
  // Opens the picker by keyboard, which works only because the refused save moved the focus to
  // this button.
  await page.keyboard.press('Enter')
  await row(page, '门店仓').click()

  await button(page, '保存').click()
  await expect(page.getByText('编号0001已被使用！')).toBeVisible()
  // The refusal must leave the form as it was typed, so that only the number has to be changed.
  await expect(field(page, '货位名称')).toHaveValue('C区09')
  await field(page, '货位编号').fill('C09')
  await button(page, '保存').click()
  await expect(row(page, 'C区09')).toBeVisible()
})

test('several records can be added in a row, and only unused ones can be deleted', async ({
  page,
}) => {
  await openList(page, 2005)
  await openNewRecord(page, '品牌新增')
  for (const name of ['海风', '山雨']) {
    await expect(field(page, '名称')).toBeFocused()
    await page.keyboard.insertText(name)
    await button(page, '保存新增').click()
    // The form stays open and is emptied after each save. Waiting for that keeps the next name
    // from being added to the previous one.
    await expect(field(page, '名称')).toHaveValue('')
  }
  await topPage(page).getByRole('button', { name: '返回' }).click()
  await expect(row(page, '海风')).toBeVisible()

  const remove = async (name: string) => {
    await row(page, name).click()
    await button(page, '删除').click()
    await page.getByRole('button', { name: '确认' }).click()
  }
  // This brand was added a moment ago and nothing uses it, whereas 山泉 below is in use and must be
  // refused.
  await remove('山雨')
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(row(page, '海风')).toBeVisible()
  await expect(row(page, '山雨')).toHaveCount(0)
  await remove('山泉')
  await expect(page.getByText('山泉已被使用，不能删除！')).toBeVisible()
})

test('a save and a deletion whose responses were lost are not repeated', async ({
  page,
  server,
}) => {
  await openList(page, 301)
  await openNewRecord(page, '地区新增')
  await page.keyboard.type('长乐区')
  // The server stores the area, but its response never arrives.
  await server.setFaults({ method: 'saveBasic', times: 1, lost: true })
  await button(page, '保存').click()
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await button(page, '保存').click()
  await expect(row(page, '长乐区')).toHaveCount(1)
  // The second press did not send the record again, yet the list shows it once: the page found out
  // that it was already stored.
  expect(await server.requests('saveBasic')).toHaveLength(1)

  await row(page, '长乐区').click()
  await server.setFaults({ method: 'deleteBasic', times: 1, lost: true })
  const remove = async () => {
    await button(page, '删除').click()
    await page.getByRole('button', { name: '确认' }).click()
  }
  await remove()
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  // The area is already gone by now, so this attempt has to end as a success instead of an error.
  await remove()
  await expect(page.getByText('删除成功')).toBeVisible()
  await expect(row(page, '长乐区')).toHaveCount(0)
})

test('a record is reported as saved even if its list cannot load again', async ({
  page,
  server,
}) => {
  await openList(page, 301)
  await openNewRecord(page, '地区新增')
  await page.keyboard.type('长乐区')
  // Without a limit the fault hits each load of a list until the faults are cleared below.
  await server.setFaults({ method: 'getPageData', lost: true })
  await expectMessage(page, '保存成功！', () => button(page, '保存').click())
  const retry = topPage(page).getByText('加载失败，点击重试')
  await expect(retry).toBeVisible()
  // This looks once and does not wait, so it comes after the retry has appeared. The general error
  // must not take the place of the success message.
  expect(await page.getByText('服务器繁忙').isVisible()).toBe(false)
  await server.setFaults()
  await retry.click()
  await expect(row(page, '长乐区')).toBeVisible()
})

test('a new customer is not mistaken for another one with the same name', async ({
  page,
  server,
}) => {
  await openList(page, 1002)
  const customerRows = () => topPage(page).locator('.basic-list__row')
  // Takes the name from the list, so the new customer is sure to share it with an existing one.
  const existingName = (await topPage(page).locator('.basic-list__name').first().textContent())!
  await customerRows().first().click()
  const contact = topPage(page).locator('.contact-list__head ~ .lx-cell').first()
  const existingContact = (await contact.textContent())!
  await topPage(page).getByRole('button', { name: '返回' }).click()

  await openNewRecord(page, '客户新增')
  await page.keyboard.type(existingName)
  await server.setFaults({ method: 'saveBasic', times: 1, lost: true })
  await button(page, '保存').click()
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  // Changes the record between the two attempts, so the second save must update the new customer
  // without touching its namesake.
  await field(page, '备注').fill('新来的')
  await button(page, '保存').click()
  await expect(page.getByText('保存成功！')).toBeVisible()

  await search(page, existingName)
  // The existing customer and the new one. A third row would mean that the second save added
  // another.
  await expect(customerRows()).toHaveCount(2)
  await customerRows().first().click()
  await expect(field(page, '备注')).toHaveValue('新来的')
  await topPage(page).getByRole('button', { name: '返回' }).click()
  await customerRows().last().click()
  // The older customer, last in the list, must have kept its empty remark and its first contact.
  await expect(field(page, '备注')).toHaveValue('')
  await expect(contact).toHaveText(existingContact)
})

test('a new area that never reached the server is not mistaken for another one with the same data', async ({
  page,
  server,
}) => {
  await openList(page, 301)
  await openNewRecord(page, '地区新增')
  await page.keyboard.type('长乐区')
  // An equal area is stored first, so a comparison of the data alone would later find a match.
  await button(page, '保存').click()
  await expect(row(page, '长乐区')).toHaveCount(1)

  await openNewRecord(page, '地区新增')
  await page.keyboard.type('长乐区')
  // With an error code as well, the server stores nothing, and the page sees the same as when only
  // the response is lost.
  await server.setFaults({ method: 'saveBasic', times: 1, error_code: -1, lost: true })
  await button(page, '保存').click()
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await field(page, '备注').fill('另一个')
  await button(page, '保存').click()
  // The page cannot tell whether the area it finds is its own, so it asks before it sends the
  // record again.
  await expect(page.getByText('上次提交可能已成功，是否再次提交？')).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(row(page, '长乐区')).toHaveCount(2)
})

test('a pinyin code typed by hand is kept until the record is renamed', async ({ page }) => {
  await openList(page, 1002)
  await openNewRecord(page, '客户新增')
  await page.keyboard.type('金桥便利店')
  await field(page, '拼音编码').fill('老金')
  await field(page, '备注').fill('月结')
  await button(page, '保存').click()
  await row(page, '金桥便利店').click()
  await expect(field(page, '名称')).toBeFocused()
  // Moves the focus away from the name without changing it, which must not replace the code typed
  // by hand.
  await field(page, '备注').fill('现付')
  await expect(field(page, '拼音编码')).toHaveValue('老金')
  await field(page, '名称').fill('金桥超市')
  // The new code, the initials of 金桥超市, is expected once the changed name loses the focus.
  await field(page, '备注').focus()
  await expect(field(page, '拼音编码')).toHaveValue('jqcs')
})

test('a record left after its response was lost shows in the list as it was saved', async ({
  page,
  server,
}) => {
  await openList(page, 301)
  // Leaves the form while the page still does not know whether its save went through.
  const saveWithoutResponseAndLeave = async () => {
    await server.setFaults({ method: 'saveBasic', times: 1, lost: true })
    await button(page, '保存').click()
    await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
    await topPage(page).getByRole('button', { name: '返回' }).click()
  }
  await openNewRecord(page, '地区新增')
  await page.keyboard.type('长乐区')
  await saveWithoutResponseAndLeave()
  await row(page, '长乐区').click()
  await field(page, '地区名称').fill('长乐新区')
  // The same for a change: the list must show the new name, although no response ever confirmed
  // it.
  await saveWithoutResponseAndLeave()
  await expect(row(page, '长乐新区')).toBeVisible()
})

test('a user without the right sees the goods, but cannot edit or add any', async ({ page }) => {
  await openList(page, 308, CLERK)
  await topPage(page).locator('.lx-ware__name').first().click()
  await expect(page.getByText('您没有使用此功能的权限！')).toBeVisible()
  await topPage(page).getByRole('button', { name: '新增', exact: true }).click()
  // The heading is still that of the list, so no form was opened.
  await expect(heading(page)).toHaveText('商品管理')
})
