/*
 * Walks through a customer's address book in the shop, from the list through the form to the saves
 * the server records. The hook before each test signs in to the shop and leaves the page on an
 * unfilled form for a new address, so tests about saved addresses first go back. The list starts
 * with two rows, and a completed save returns to it with three. Several tests make the server
 * refuse a request or lose its response, then compare the list with the recorded requests to show
 * that a retry neither drops nor doubles an address.
 */
import type { Page } from '@playwright/test'
import { expect, goBack, openTab, test, topPage } from './client'
import { CUSTOMER, signInCustomer, signInToShop } from './customer'

/**
 * Where several buttons on the top page share a name, such as 删除 in the list, the last one is
 * clicked.
 */
const press = (page: Page, name: string) =>
  topPage(page).getByRole('button', { name }).last().click()
const addressRows = (page: Page) => topPage(page).locator('.address-list__place')
const defaultAddress = (page: Page) => topPage(page).getByRole('radio', { checked: true })

async function addAddress(page: Page) {
  await openTab(page, '我的')
  await press(page, '收货地址')
  // The count waits for the list to load, and is the base for the counts of three and one in the
  // tests.
  await expect(addressRows(page)).toHaveCount(2)
  await press(page, '添加地址')
}

test.beforeEach(async ({ page }) => {
  await signInToShop(page)
  await addAddress(page)
})

async function fillAddress(page: Page) {
  await topPage(page).getByPlaceholder('姓名').fill('陈仓管')
  await topPage(page).getByPlaceholder('电话').fill('13600136000')
  await topPage(page).getByPlaceholder('地区').click()
  // The index picks the picker's column. 天津市 is both the province and the city, so its text alone
  // would not tell the two columns apart.
  for (const [column, name] of ['天津市', '天津市', '和平区'].entries())
    await page.locator('.van-picker-column').nth(column).getByText(name).click()
  await page.getByText('确认', { exact: true }).click()
  await topPage(page).getByPlaceholder('详细地址').fill('南京路 9 号')
}

test('a new address can be corrected and saved, becomes the only default, and can be picked for an order', async ({
  page,
  server,
}) => {
  // Saving the untouched form must name what is missing and stay on the form, which is filled in
  // next.
  await press(page, '保存')
  for (const missing of ['请填写姓名', '请选择地区'])
    await expect(page.getByText(missing)).toBeVisible()
  await fillAddress(page)
  await topPage(page).getByRole('switch').click()
  // With one refusal set, the first save fails with this message and keeps the input, and the
  // second goes through.
  await server.setFaults({
    method: 'plqSaveClientLinker',
    times: 1,
    error_code: -1,
    msg: '请稍后再试',
  })
  await press(page, '保存')
  await expect(page.getByText('请稍后再试')).toBeVisible()
  await expect(topPage(page).getByPlaceholder('详细地址')).toHaveValue('南京路 9 号')
  await press(page, '保存')

  await expect(addressRows(page)).toHaveCount(3)
  await expect(addressRows(page).last()).toContainText('天津市天津市和平区南京路 9 号')
  // The switch made the new address the default, so a count of one shows that the former default
  // has lost its mark. Choosing the first row must move the mark in the same way.
  await expect(defaultAddress(page)).toHaveCount(1)
  await topPage(page).getByRole('radio').first().click()
  await expect(topPage(page).getByRole('radio').first()).toBeChecked()
  await expect(defaultAddress(page)).toHaveCount(1)
  await press(page, '删除')
  await expect(addressRows(page)).toHaveCount(2)

  // Not awaited yet, because the promise settles when an address is picked. Waiting here would
  // block the click below that picks it.
  const pickedAddress = page.evaluate(async () => {
    const param = { page: 'addressList', dyncMode: true, selectMode: true }
    return (await window.lxapp!.openPage(param))?.data
  })
  await topPage(page).getByRole('button', { name: '林大海' }).click()
  expect(await pickedAddress).toMatchObject({ linkman: '林大海', areacode: '350103' })
})

test('Enter leaves a field of an address, but does not save the address', async ({
  page,
  server,
}) => {
  await fillAddress(page)
  for (const name of ['姓名', '电话']) {
    const field = topPage(page).getByPlaceholder(name)
    await field.press('Enter')
    await expect(field).not.toBeFocused()
  }
  const street = topPage(page).getByPlaceholder('详细地址')
  // The street takes several lines, so Enter adds a line break here instead of leaving the field.
  await street.press('Enter')
  await expect(street).toHaveValue(/\n/)
  expect(await server.requests('plqSaveClientLinker')).toEqual([])
})

test('editing the phone number of an address keeps the street that another phone has changed', async ({
  page,
  server,
}) => {
  // Two steps back leave the form and then the list, so that the list is opened again after the
  // change below.
  await goBack(page)
  await goBack(page)
  const { callServer } = await signInCustomer(page)
  const street = { province: '福建省', city: '福州市', county: '鼓楼区', address: '北京路 1 号' }
  // The phone number is left out, so that the same object can be compared at the end with the new
  // number.
  const savedAddress = { id: 579101, linkman: '林晓梅', areacode: '350102', ...street, ismain: 1 }
  await callServer('plqSaveClientLinker', { ...savedAddress, tel: CUSTOMER })
  // The held response keeps the client on its older copy until the phone number is typed. If the
  // form then sent its old street along, 北京路 would be overwritten.
  const userCheck = await server.holdResponse('checkUser')
  await press(page, '收货地址')
  await topPage(page).getByRole('button', { name: '编辑' }).first().click()
  await topPage(page).getByPlaceholder('电话').fill('13600136000')
  await userCheck.release()
  await press(page, '保存')
  await expect(addressRows(page).first()).toContainText('北京路')
  const { linker } = (await callServer('checkUser', {})).tenant_operator
  expect(linker[0]).toMatchObject({ ...savedAddress, tel: '13600136000' })
})

test('an address whose deletion got no response disappears from the list', async ({
  page,
  server,
}) => {
  await goBack(page)
  await server.setFaults({ method: 'plqDeleteClientLinker', times: 1, lost: true })
  await press(page, '删除')
  await expect(page.getByText('服务器繁忙')).toBeVisible()
  // One of the two rows is gone although an error was shown: the server had carried out the
  // deletion.
  await expect(addressRows(page)).toHaveCount(1)
})

test('a new address whose response was lost is not saved twice', async ({ page, server }) => {
  await fillAddress(page)
  await server.setFaults({ method: 'plqSaveClientLinker', times: 1, lost: true })
  await press(page, '保存')
  await expect(page.getByText('服务器繁忙')).toBeVisible()
  await press(page, '保存')
  await expect(addressRows(page)).toHaveCount(3)
  // Three rows but one recorded request: the second press found the address already saved and did
  // not send it again.
  expect(await server.requests('plqSaveClientLinker')).toHaveLength(1)
})

test('a new address whose response was lost is in the list after leaving its page', async ({
  page,
  server,
}) => {
  await fillAddress(page)
  await server.setFaults({ method: 'plqSaveClientLinker', times: 1, lost: true })
  await press(page, '保存')
  await expect(page.getByText('服务器繁忙')).toBeVisible()
  await goBack(page)
  await expect(addressRows(page)).toHaveCount(3)
})

test('a new address edited after its response was lost is saved once, with the changes', async ({
  page,
  server,
}) => {
  await fillAddress(page)
  await server.setFaults({ method: 'plqSaveClientLinker', times: 1, lost: true })
  await press(page, '保存')
  await expect(page.getByText('服务器繁忙')).toBeVisible()
  await topPage(page).getByPlaceholder('电话').fill('13600136001')
  await press(page, '保存')
  await expect(addressRows(page)).toHaveCount(3)
  const { callServer } = await signInCustomer(page)
  const { linker } = (await callServer('checkUser', {})).tenant_operator
  // The slice drops the two addresses that were there before. The array must match in length too,
  // so a duplicate of the new one would fail here.
  expect(linker.slice(2)).toMatchObject([{ linkman: '陈仓管', tel: '13600136001' }])
})

test('regions can be chosen although their first download failed', async ({ page }) => {
  await page.reload()
  // Listening starts before the form is opened, so the failure cannot be missed.
  const lost = page.waitForEvent('requestfailed')
  // The route stays in place for the rest of the test. Its pattern ends at .js, so a request with
  // a query string after that is let through.
  await page.route(/assets\/dist-.*\.js$/, (route) => route.abort())
  await addAddress(page)
  await lost
  await fillAddress(page)
  await press(page, '保存')
  await expect(addressRows(page)).toHaveCount(3)
})
