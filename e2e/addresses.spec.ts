import type { Page } from '@playwright/test'
import { expect, goBack, test, top } from './client'
import { CUSTOMER, asCustomer, enterShop } from './customer'

const press = (page: Page, name: string) => top(page).getByRole('button', { name }).last().click()
const places = (page: Page) => top(page).locator('.address-list__place')
const main = (page: Page) => top(page).getByRole('radio', { checked: true })

async function begin(page: Page) {
  await page.getByRole('tab', { name: '我的' }).click()
  await press(page, '收货地址')
  await expect(places(page)).toHaveCount(2)
  await press(page, '添加地址')
}

test.beforeEach(async ({ page }) => {
  await enterShop(page)
  await begin(page)
})

async function fillIn(page: Page) {
  await top(page).getByPlaceholder('姓名').fill('陈仓管')
  await top(page).getByPlaceholder('电话').fill('13600136000')
  await top(page).getByPlaceholder('地区').click()
  for (const [column, name] of ['天津市', '天津市', '和平区'].entries())
    await page.locator('.van-picker-column').nth(column).getByText(name).click()
  await page.getByText('确认', { exact: true }).click()
  await top(page).getByPlaceholder('详细地址').fill('南京路 9 号')
}

test('a new address can be corrected and saved, becomes the only default, and can be picked for an order', async ({
  page,
  server,
}) => {
  await press(page, '保存')
  for (const missing of ['请填写姓名', '请选择地区'])
    await expect(page.getByText(missing)).toBeVisible()
  await fillIn(page)
  await top(page).getByRole('switch').click()
  await server.order({ method: 'plqSaveClientLinker', times: 1, error_code: -1, msg: '请稍后再试' })
  await press(page, '保存')
  await expect(page.getByText('请稍后再试')).toBeVisible()
  await expect(top(page).getByPlaceholder('详细地址')).toHaveValue('南京路 9 号')
  await press(page, '保存')

  await expect(places(page)).toHaveCount(3)
  await expect(places(page).last()).toContainText('天津市天津市和平区南京路 9 号')
  await expect(main(page)).toHaveCount(1)
  await top(page).getByRole('radio').first().click()
  await expect(top(page).getByRole('radio').first()).toBeChecked()
  await expect(main(page)).toHaveCount(1)
  await press(page, '删除')
  await expect(places(page)).toHaveCount(2)

  const chosen = page.evaluate(async () => {
    const param = { page: 'addressList', dyncMode: true, selectMode: true }
    return (await window.lxapp!.openPage(param))?.data
  })
  await top(page).getByRole('button', { name: '林大海' }).click()
  expect(await chosen).toMatchObject({ linkman: '林大海', areacode: '350103' })
})

test('editing the phone number of an address keeps the street that another phone has changed', async ({
  page,
  server,
}) => {
  await goBack(page)
  await goBack(page)
  const { ask } = await asCustomer(page)
  const street = { province: '福建省', city: '福州市', county: '鼓楼区', address: '北京路 1 号' }
  const there = { id: 579101, linkman: '林晓梅', areacode: '350102', ...street, ismain: 1 }
  await ask('plqSaveClientLinker', { ...there, tel: CUSTOMER })
  const late = await server.hold('checkUser')
  await press(page, '收货地址')
  await top(page).getByRole('button', { name: '编辑' }).first().click()
  await top(page).getByPlaceholder('电话').fill('13600136000')
  await late.release()
  await press(page, '保存')
  await expect(places(page).first()).toContainText('北京路')
  const { linker } = (await ask('checkUser', {})).tenant_operator
  expect(linker[0]).toMatchObject({ ...there, tel: '13600136000' })
})

test('an address whose deletion got no response disappears from the list', async ({
  page,
  server,
}) => {
  await goBack(page)
  await server.order({ method: 'plqDeleteClientLinker', times: 1, lost: true })
  await press(page, '删除')
  await expect(page.getByText('服务器繁忙')).toBeVisible()
  await expect(places(page)).toHaveCount(1)
})

test('a new address whose response was lost is not saved twice', async ({ page, server }) => {
  await fillIn(page)
  await server.order({ method: 'plqSaveClientLinker', times: 1, lost: true })
  await press(page, '保存')
  await expect(page.getByText('服务器繁忙')).toBeVisible()
  await press(page, '保存')
  await expect(places(page)).toHaveCount(3)
  expect(await server.requests('plqSaveClientLinker')).toHaveLength(1)
})

test('a new address whose response was lost is in the list after leaving its page', async ({
  page,
  server,
}) => {
  await fillIn(page)
  await server.order({ method: 'plqSaveClientLinker', times: 1, lost: true })
  await press(page, '保存')
  await expect(page.getByText('服务器繁忙')).toBeVisible()
  await goBack(page)
  await expect(places(page)).toHaveCount(3)
})

test('a new address edited after its response was lost is saved once, with the changes', async ({
  page,
  server,
}) => {
  await fillIn(page)
  await server.order({ method: 'plqSaveClientLinker', times: 1, lost: true })
  await press(page, '保存')
  await expect(page.getByText('服务器繁忙')).toBeVisible()
  await top(page).getByPlaceholder('电话').fill('13600136001')
  await press(page, '保存')
  await expect(places(page)).toHaveCount(3)
  const { ask } = await asCustomer(page)
  const { linker } = (await ask('checkUser', {})).tenant_operator
  expect(linker.slice(2)).toMatchObject([{ linkman: '陈仓管', tel: '13600136001' }])
})

test('regions can be chosen although their first download failed', async ({ page }) => {
  await page.reload()
  const lost = page.waitForEvent('requestfailed')
  await page.route(/assets\/dist-.*\.js$/, (route) => route.abort())
  await begin(page)
  await lost
  await fillIn(page)
  await press(page, '保存')
  await expect(places(page)).toHaveCount(3)
})
