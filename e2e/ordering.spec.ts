import type { BrowserContext, Page } from '@playwright/test'
import { cell, press, save, total as totalOf } from './billPage'
import {
  answered,
  enter,
  expect,
  openPages,
  settled,
  signIn,
  test,
  told,
  top,
  type Server,
} from './client'
import { CUSTOMER, SHOP, asCustomer, asStaff, buy, enterShop, onPhone, payOnline } from './customer'

const WATER = '山泉矿泉水 550ml'
const TEA = '金穗冰红茶 1L'
const NEWCOMER = '13400134000'

test('a customer orders and pays, and the staff approve and ship it', async ({
  page,
  context,
  server,
}) => {
  await onPhone(page)
  await page.goto(SHOP)
  await buy(page, WATER, 0, 0)
  await buy(page, TEA, 1, 1, 2)
  await press(page, '购物车')
  await expect(top(page).getByText('已选3种5个')).toBeVisible()
  await top(page).getByRole('button', { name: /下单$/ }).click()
  await enter(page, CUSTOMER)

  await expect(cell(page, '商品清单')).toContainText('3种5个商品')
  await expect(cell(page, '收货地址')).toContainText('五四路')
  await press(page, '结算')
  const due = top(page).getByLabel('本次支付')
  await expect(due).not.toHaveValue('')
  const total = Number(await due.inputValue())
  await due.fill('10')
  await press(page, '确认支付')
  await expect(page.getByText('支付成功').first()).toBeVisible()

  await press(page, '返回')
  await page.getByRole('tab', { name: '订单' }).click()
  const order = top(page).locator('.customer-bill').first()
  const number = (await order.locator('.figure').first().textContent())!
  await order.getByRole('button', { name: '付款' }).click()
  await expect(due).toHaveValue(String(Number((total - 10).toFixed(2))))
  await top(page).getByRole('radio', { name: '微信支付' }).click()
  await payOnline(page)
  await expect(page.getByRole('heading', { name: '支付结果' })).toBeVisible()
  await press(page, '返回')
  await expect(order.getByRole('button', { name: '付款' })).toHaveCount(0)
  await page.getByRole('tab', { name: '商品' }).click()
  await press(page, '购物车')
  await expect(top(page).getByText('您购物车没有商品')).toBeVisible()

  const staff = await context.newPage()
  await signIn(staff)
  await press(staff, '订货列表')
  const listed = top(staff).locator('.bill-card', { hasText: number })
  await expect(listed).toContainText('已付款')
  const bill = await server.hold('getBillEdit')
  await listed.click()
  await expect(top(staff).getByRole('button', { name: '审核' })).toBeDisabled()
  await bill.release()
  await expect(totalOf(staff, '已收金额')).toContainText(total.toFixed(2))
  await expect(totalOf(staff, '未收金额')).toHaveText('未收金额0.00')
  await save(staff, '审核')
  await listed.click()
  await cell(staff, '出库/发货记录').click()
  await cell(staff, '待出库商品').click()
  await press(staff, '保存')
  await press(staff, '保存')
  await expect(cell(staff, '待出库商品')).toHaveCount(0)
  await expect(top(staff).getByRole('button', { name: /^确认/ })).toBeVisible()
})

/** Puts one bottle into the cart and goes on to the order. */
async function beginOrder(page: Page, name?: string) {
  await enterShop(page, name)
  await buy(page, WATER, 0)
  await press(page, '购物车')
  await top(page).getByRole('button', { name: /下单$/ }).click()
  await expect(cell(page, '商品清单')).toContainText('1种1个商品')
}

/** Orders what is shown; the answer to that is lost. */
async function loseAnswer(page: Page, server: Server, how = {}) {
  await server.order({ method: 'plqClientSaveOrder', times: 1, lost: true, ...how })
  await press(page, '结算')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
}

/** Orders one bottle without an answer. */
async function loseOrder(page: Page, server: Server) {
  await beginOrder(page)
  await loseAnswer(page, server)
}

test('an order whose answer was lost is made once, and paid', async ({ page, server }) => {
  await loseOrder(page, server)
  await press(page, '结算')
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
  expect(await server.requests('plqClientSaveOrder')).toHaveLength(1)
})

test('what was changed since an order was made without an answer is told as not saved', async ({
  page,
  server,
}) => {
  await loseOrder(page, server)
  await cell(page, '收货地址').click()
  await top(page).getByText('林大海').click()
  await cell(page, '配送方式').click()
  await page.getByRole('button', { name: '上门自取' }).click()
  await expect(cell(page, '配送方式')).toContainText('上门自取')
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await top(page).getByPlaceholder('请输入备注').fill('放门卫')
  await told(page, '上次提交已成功，之后的修改未保存！', () => press(page, '结算'))
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
  expect(await server.requests('plqClientSaveOrder')).toHaveLength(1)
})

test('an order whose answer was lost is made once, though another tab has stored its goods again', async ({
  page,
  context,
  server,
}) => {
  await beginOrder(page)
  const other = await context.newPage()
  await other.goto(SHOP)
  await press(other, '购物车')
  await expect(top(other).getByText('已选1种1个')).toBeVisible()
  await loseAnswer(page, server)
  await answered(other, 'setCart', () => top(other).getByRole('button', { name: '增加' }).click())
  await press(page, '结算')
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
  expect(await server.requests('plqClientSaveOrder')).toHaveLength(1)
  await expect(top(other).getByText('已选1种1个')).toBeVisible()
})

test('an order that was never made is not taken for one of another phone', async ({
  page,
  server,
}) => {
  await beginOrder(page)
  await loseAnswer(page, server, { error_code: -1 })
  const { ask, read } = await asCustomer(page)
  const line = { unitno: 0, prop_value_id: '', quantity: 1, selected: 1 }
  await ask('setCart', { id: 'other', cart: { data: [{ ware: { id: 570301 }, props: [line] }] } })
  const { sumto } = await read('ordersettle')
  const order = { linkerid: 579101, deliverymode: 2, sumto, expresssumto: 0, memo: '' }
  expect(await ask('plqClientSaveOrder', order)).toBeGreaterThan(0)
  const staff = await asStaff(page)
  await staff('saveBasic', { basictype: 308, basicid: 570301, name: WATER, isstop: 1 })
  await press(page, '结算')
  await expect(page.getByText('请选择要订购的商品！')).toBeVisible()
  await expect(page.getByRole('heading', { name: '确认订单' })).toBeVisible()
})

test('what was ordered has left the cart, also where the answer was lost and nobody tried again', async ({
  page,
  server,
}) => {
  await loseOrder(page, server)
  await press(page, '返回')
  await expect(top(page).getByText('您购物车没有商品')).toBeVisible()
})

test('a further order waits until it is known what became of the one before', async ({
  page,
  server,
}) => {
  await loseOrder(page, server)
  const held = await server.hold('getPageData')
  await press(page, '返回')
  await held.asked()
  await top(page).getByRole('button', { name: /下单$/ }).click()
  await told(page, '上次提交已成功！', () => held.release())
  await settled(page)
  expect(await openPages(page)).toEqual(['main', 'cartView'])
  await expect(top(page).getByText('您购物车没有商品')).toBeVisible()
})

test('what changes in the cart while an order is made of it hides no lost order', async ({
  page,
  server,
}) => {
  await enterShop(page)
  await buy(page, WATER, 0)
  // The prices of today come once the order is open.
  const prices = await server.hold('getPageData')
  await press(page, '购物车')
  await prices.asked()
  await top(page).getByRole('button', { name: /下单$/ }).click()
  await expect(cell(page, '商品清单')).toContainText('1种1个商品')
  await server.order({ method: 'plqClientSaveOrder', times: 1, lost: true })
  await prices.release()
  await press(page, '结算')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  // The cart would be sent by now.
  await page.waitForTimeout(2500)
  await press(page, '返回')
  await expect(top(page).getByText('您购物车没有商品')).toBeVisible()
})

test('an order whose answer was lost after its page was left is not ordered again', async ({
  page,
  server,
}) => {
  await beginOrder(page)
  const held = await server.hold('plqClientSaveOrder', { lost: true })
  await press(page, '结算')
  await held.asked()
  await press(page, '返回')
  await top(page).getByRole('button', { name: '增加' }).click()
  await expect(top(page).getByText('已选1种2个')).toBeVisible()
  await held.release()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await expect(top(page).getByText('已选1种1个')).toBeVisible()
})

test('what is put into the cart before a lost order was found does not hide it', async ({
  page,
  server,
}) => {
  await loseOrder(page, server)
  const held = await server.hold('getPageData', { times: 2, lost: true })
  await press(page, '返回')
  await held.asked()
  await top(page).getByRole('button', { name: '增加' }).click()
  const uploads = await server.requests('setCart')
  // The cart would be sent by now.
  await page.waitForTimeout(2500)
  expect(await server.requests('setCart')).toEqual(uploads)
  await held.release()
  await expect(top(page).getByText('已选1种1个')).toBeVisible()
})

test('the goods of an order are there to be looked through once they have come', async ({
  page,
  server,
}) => {
  await enterShop(page)
  await buy(page, WATER, 0)
  await press(page, '购物车')
  await expect(top(page).getByText(WATER)).toBeVisible()
  const goods = await server.hold('getPageData')
  await top(page).getByRole('button', { name: /下单$/ }).click()
  await goods.asked()
  await cell(page, '商品清单').click({ force: true })
  await goods.release()
  await cell(page, '商品清单').click()
  await expect(top(page)).toContainText(WATER)
})

test('an order is made for the total that was seen, with its freight', async ({ page, server }) => {
  const held = await server.hold('calcExpress')
  await beginOrder(page)
  const settle = top(page).getByRole('button', { name: '结算' })
  await held.asked()
  await expect(settle).toBeDisabled()
  await held.release()
  await expect(top(page).getByText('¥5.00').first()).toBeVisible()
  await expect(settle).toBeEnabled()
})

test('goods that were taken off the shelves are left out of an order, then of the cart', async ({
  page,
}) => {
  await beginOrder(page)
  const staff = await asStaff(page)
  await staff('saveBasic', { basictype: 308, basicid: 570301, name: WATER, isstop: 1 })
  await press(page, '结算')
  await expect(page.getByText('请选择要订购的商品！')).toBeVisible()
  await expect(cell(page, '商品清单')).toContainText('0种0个商品')
  await press(page, '返回')
  await expect(top(page).getByText('已选0种0个')).toBeVisible()
})

test('who is signed in and starts without an answer can order', async ({ page, server }) => {
  await enterShop(page)
  await buy(page, WATER, 0)
  await server.order({ method: 'checkUser', times: 1, lost: true })
  await page.reload()
  await page.getByRole('tab', { name: '商品' }).click()
  await press(page, '购物车')
  await top(page).getByRole('button', { name: /下单$/ }).click()
  await expect(cell(page, '商品清单')).toContainText('1种1个商品')
})

test('a cart whose last goods are no longer sold shows that after the way to the order', async ({
  page,
}) => {
  await enterShop(page)
  await buy(page, WATER, 0)
  await press(page, '购物车')
  await expect(top(page).getByText('已选1种1个')).toBeVisible()
  const staff = await asStaff(page)
  await staff('saveBasic', { basictype: 308, basicid: 570301, name: WATER, isactive: 1 })
  await top(page).getByRole('button', { name: /下单$/ }).click()
  await expect(cell(page, '商品清单')).toContainText('0种0个商品')
  await press(page, '返回')
  await expect(top(page).getByText('已选0种0个')).toBeVisible()
})

test('an order that an address was changed under shows it as it is now, and can be made', async ({
  page,
}) => {
  await beginOrder(page)
  const { ask } = await asCustomer(page)
  const far = { areacode: '650102', province: '新疆', city: '乌鲁木齐市', address: '北京路 1 号' }
  await ask('plqSaveClientLinker', { id: 579101, linkman: '林晓梅', tel: CUSTOMER, ...far })
  await press(page, '结算')
  await expect(page.getByText('订单金额已变化，请重新确认！')).toBeVisible()
  await expect(cell(page, '收货地址')).toContainText('北京路')
  await ask('plqDeleteClientLinker', { id: 579101 })
  await press(page, '结算')
  await expect(cell(page, '收货地址')).toContainText('请选择')
  await cell(page, '收货地址').click()
  await press(page, '返回')
  await settled(page)
  await expect(cell(page, '收货地址')).toContainText('请选择')
  await cell(page, '收货地址').click()
  await top(page).getByText('林大海').click()
  await press(page, '结算')
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
})

test('an order shows its address as another phone has left it, and waits for nobody to tell', async ({
  page,
  server,
}) => {
  await beginOrder(page)
  await press(page, '返回')
  const { ask } = await asCustomer(page)
  const far = { areacode: '650102', province: '新疆', city: '乌鲁木齐市', address: '北京路 1 号' }
  await ask('plqSaveClientLinker', { id: 579101, linkman: '林晓梅', tel: CUSTOMER, ...far })
  const late = await server.hold('checkUser')
  await top(page).getByRole('button', { name: /下单$/ }).click()
  await expect(top(page).getByRole('button', { name: '结算' })).toBeEnabled()
  await expect(cell(page, '收货地址')).toContainText('五四路')
  await late.release()
  await expect(cell(page, '收货地址')).toContainText('北京路')
  await press(page, '结算')
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
})

test('who corrects only a telephone number pays the same freight', async ({ page, server }) => {
  const { ask } = await asCustomer(page)
  const typed = { areacode: '', province: '福建', city: '福州', address: '五四路 1 号' }
  await ask('plqSaveClientLinker', { id: 579101, linkman: '林晓梅', tel: CUSTOMER, ...typed })
  await beginOrder(page)
  await cell(page, '收货地址').click()
  await top(page).getByRole('button', { name: '编辑' }).first().click()
  await top(page).getByPlaceholder('地区').click()
  await page.locator('.van-picker-column').first().getByText('天津市').click()
  await page.getByText('取消', { exact: true }).click()
  await top(page).getByPlaceholder('电话').fill('13600136000')
  await press(page, '保存')
  await press(page, '返回')
  await press(page, '结算')
  const ordered = () => server.requests('plqClientSaveOrder')
  await expect.poll(ordered).toMatchObject([{ data: { expresssumto: 0 } }])
})

test('the first address of a new customer is that of their order', async ({ page }) => {
  await beginOrder(page, NEWCOMER)
  await expect(cell(page, '收货地址')).toContainText('请选择')
  const { ask } = await asCustomer(page, NEWCOMER)
  const near = { areacode: '350102', province: '福建省', city: '福州市', address: '五四路 1 号' }
  await ask('plqSaveClientLinker', { linkman: '陈', tel: NEWCOMER, ...near })
  await cell(page, '收货地址').click()
  await expect(top(page).getByText('五四路')).toBeVisible()
  await press(page, '返回')
  await expect(cell(page, '收货地址')).toContainText('五四路')
})

test('who has left the cart while it was sent is not led to an order', async ({ page, server }) => {
  await enterShop(page)
  const held = await server.hold('setCart')
  await buy(page, WATER, 0)
  await press(page, '购物车')
  await top(page).getByRole('button', { name: /下单$/ }).click()
  await held.asked()
  await press(page, '返回')
  await held.release()
  await settled(page)
  expect(await openPages(page)).toEqual(['main'])
})

/** Leaves an order whose answer is still to come, and puts one more into the cart. */
async function leaveOrder(page: Page, server: Server) {
  await beginOrder(page)
  const held = await server.hold('plqClientSaveOrder')
  await press(page, '结算')
  await held.asked()
  await press(page, '返回')
  await top(page).getByRole('button', { name: '增加' }).click()
  await expect(top(page).getByText('已选1种2个')).toBeVisible()
  return held
}

test('what is put into the cart while an order is on its way stays there, and is ordered next', async ({
  page,
  server,
}) => {
  const held = await leaveOrder(page, server)
  await top(page).getByRole('button', { name: /下单$/ }).click()
  await expect(page.getByText('通讯中...')).toBeVisible()
  await told(page, '保存成功！', () => held.release())
  await expect(cell(page, '商品清单')).toContainText('1种1个商品')
})

test('after a restart what was ordered has left the cart, though its answer was awaited and more was put there', async ({
  page,
  server,
}) => {
  await leaveOrder(page, server)
  await page.reload()
  await press(page, '购物车')
  await expect(top(page).getByText('已选1种1个')).toBeVisible()
})

test('what was ordered leaves the cart, also where looking for the order was not answered at first', async ({
  page,
  server,
}) => {
  await loseOrder(page, server)
  await server.order({ method: 'getPageData', times: 1, lost: true })
  await press(page, '返回')
  await expect(top(page).getByText('您购物车没有商品')).toBeVisible()
})

test('a way of delivery can be chosen and given up again', async ({ page }) => {
  await beginOrder(page)
  const way = cell(page, '配送方式')
  const choose = async (name: string) => {
    await way.click()
    await page.getByRole('button', { name, exact: true }).click()
    await page.getByRole('button', { name: '确认', exact: true }).click()
    await expect(way).toContainText(name)
  }
  await choose('上门自取')
  await choose('快递')
  // The wheel stands where it was left.
  await choose('上门自取')
  await way.click()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await expect(way).toContainText('上门自取')
})

test('who has to sign in again after a lost order hears of it, and goes on to its payment', async ({
  page,
  server,
}) => {
  await loseOrder(page, server)
  await server.expire()
  await press(page, '结算')
  await told(page, '上次提交已成功！', () => enter(page, CUSTOMER))
  await press(page, '结算')
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
  expect(await server.requests('plqClientSaveOrder')).toHaveLength(1)
  await press(page, '返回')
  await press(page, '购物车')
  await expect(top(page).getByText('您购物车没有商品')).toBeVisible()
})

/** The cart in a second tab of the same customer. */
async function openCart(context: BrowserContext) {
  const tab = await context.newPage()
  await tab.goto(SHOP)
  await press(tab, '购物车')
  await expect(top(tab).getByText('已选1种1个')).toBeVisible()
  return tab
}

test('what is ordered in a tab that is closed meanwhile leaves the cart of the other one', async ({
  page,
  context,
  server,
}) => {
  await beginOrder(page)
  const other = await openCart(context)
  const held = await server.hold('plqClientSaveOrder')
  await press(page, '结算')
  await held.asked()
  await press(other, '返回')
  await buy(other, TEA, 1)
  await told(other, '上次提交已成功！', () => page.close())
  await press(other, '购物车')
  await expect(top(other).getByText('已选1种1个')).toBeVisible()
  await expect(top(other).getByText(TEA)).toBeVisible()
})

test('goods that another tab has exchanged are shown before they are ordered', async ({
  page,
  context,
  server,
}) => {
  await beginOrder(page)
  const other = await openCart(context)
  await top(other).getByRole('button', { name: '减少' }).click()
  await press(other, '返回')
  await buy(other, TEA, 1)
  await told(page, '购物车已变更，请重新确认！', () => press(page, '结算'))
  expect(await server.requests('plqClientSaveOrder')).toEqual([])
  await cell(page, '商品清单').click()
  await expect(top(page).getByText(TEA)).toBeVisible()
})
