/*
 * Plays the customer's way from cart to payment, mostly with something going wrong in between.
 * `openOrder` puts one bottle into the cart and opens the order, and other helpers build on it to
 * lose the response or to leave early. Nearly all checks rest on one sum: what was ordered leaves
 * the cart once, and what was added later stays. The number of `plqClientSaveOrder` requests shows
 * whether an order was sent again. Further tests change goods, addresses or the cart from another
 * phone or tab while the order is open.
 */
import type { BrowserContext, Page } from '@playwright/test'
import { cell, press, saveBill, total as totalOf } from './billPage'
import {
  awaitResponse,
  expect,
  expectMessage,
  openPageNames,
  openTab,
  signIn,
  submitLogin,
  test,
  topPage,
  waitUntilSettled,
  type Server,
} from './client'
import {
  CUSTOMER,
  SHOP_URL,
  addToCart,
  payOnline,
  signInCustomer,
  signInStaff,
  signInToShop,
  submitCart,
  usePhoneApp,
} from './customer'

const WATER = '山泉矿泉水 550ml'
const TEA = '金穗冰红茶 1L'
const NEWCOMER = '13400134000'
/** The customer's default contact, and the same contact at a new address far away. */
const CONTACT = { id: 579101, linkman: '林晓梅', tel: CUSTOMER }
/**
 * Keeps the id, so saving it changes the existing contact and does not add a second one. The place
 * fields replace those that the freight depends on.
 */
const MOVED_CONTACT = {
  ...CONTACT,
  areacode: '650102',
  province: '新疆',
  city: '乌鲁木齐市',
  address: '北京路 1 号',
}

test('a customer orders and pays, then staff approve and ship the order', async ({
  page,
  context,
  server,
}) => {
  await usePhoneApp(page)
  await page.goto(SHOP_URL)
  await addToCart(page, WATER, 0, 0)
  await addToCart(page, TEA, 1, 1, 2)
  await press(page, '购物车')
  await expect(topPage(page).getByText('已选3种5个')).toBeVisible()
  await submitCart(page)
  await submitLogin(page, CUSTOMER)

  await expect(cell(page, '商品清单')).toContainText('3种5个商品')
  await expect(cell(page, '收货地址')).toContainText('五四路')
  await press(page, '结算')
  const amountField = topPage(page).getByLabel('本次支付')
  // The amount arrives after the page opens. Reading an empty field would give `Number('')`, which
  // is 0, and the remaining amount below would be wrong.
  await expect(amountField).not.toHaveValue('')
  const total = Number(await amountField.inputValue())
  // Pays a part first, so that the order remains payable and the rest can be paid from the list.
  await amountField.fill('10')
  await press(page, '确认支付')
  await expect(page.getByText('支付成功').first()).toBeVisible()

  await press(page, '返回')
  await openTab(page, '订单')
  const order = topPage(page).locator('.customer-bill').first()
  const number = (await order.locator('.figure').first().textContent())!
  await order.getByRole('button', { name: '付款' }).click()
  // Subtracting decimals can leave tiny errors, so the result is rounded to two places. `Number`
  // then drops trailing zeros: a total of 45.6 gives '35.60' and finally '35.6', the form in which
  // the field shows it.
  await expect(amountField).toHaveValue(String(Number((total - 10).toFixed(2))))
  await topPage(page).getByRole('radio', { name: '微信支付' }).click()
  await payOnline(page)
  await expect(page.getByRole('heading', { name: '支付结果' })).toBeVisible()
  await press(page, '返回')
  // With both payments made nothing is left to pay, so the order must no longer offer it.
  await expect(order.getByRole('button', { name: '付款' })).toHaveCount(0)
  await openTab(page, '商品')
  await press(page, '购物车')
  await expect(topPage(page).getByText('您购物车没有商品')).toBeVisible()

  const staffPage = await context.newPage()
  await signIn(staffPage)
  await press(staffPage, '订货列表')
  const listed = topPage(staffPage).locator('.bill-card', { hasText: number })
  await expect(listed).toContainText('已付款')
  // Keeps the order from loading so that the approval button can be seen disabled. An approval at
  // this moment would concern an order that staff cannot see yet.
  const response = await server.holdResponse('getBillEdit')
  await listed.click()
  await expect(topPage(staffPage).getByRole('button', { name: '审核' })).toBeDisabled()
  await response.release()
  // The received amount has to be the sum of both payments, the 10 and the rest, which is the
  // original total.
  await expect(totalOf(staffPage, '已收金额')).toContainText(total.toFixed(2))
  await expect(totalOf(staffPage, '未收金额')).toHaveText('未收金额0.00')
  await saveBill(staffPage, '审核')
  await listed.click()
  await cell(staffPage, '出库/发货记录').click()
  await cell(staffPage, '待出库商品').click()
  await press(staffPage, '保存')
  await press(staffPage, '保存')
  await expect(cell(staffPage, '待出库商品')).toHaveCount(0)
  await expect(topPage(staffPage).getByRole('button', { name: /^确认/ })).toBeVisible()
})

/** Changes the record of the water as staff do, for example to stop its sale. */
async function changeWater(page: Page, change: object) {
  // The change is spread last, so it is added to the fields needed to identify the water and could
  // also replace its name.
  const requestAsStaff = await signInStaff(page)
  await requestAsStaff('saveBasic', { basictype: 308, basicid: 570301, name: WATER, ...change })
}

/** Puts one bottle into the cart and opens the order. */
async function openOrder(page: Page, name?: string) {
  // Without a name, `undefined` is passed on and the default of `signInToShop` applies.
  await signInToShop(page, name)
  await addToCart(page, WATER, 0)
  await press(page, '购物车')
  await submitCart(page)
  // Waits until the order has its goods, so that callers can submit it or break the next request
  // right away.
  await expect(cell(page, '商品清单')).toContainText('1种1个商品')
}

/** Submits the order. Its response is lost. */
async function submitWithoutResponse(page: Page, server: Server, fault = {}) {
  // `fault` is spread last and can add to these settings. One test adds an error code, so that the
  // order is not made at all, while in the other tests it is made and just its response is
  // missing.
  await server.setFaults({ method: 'plqClientSaveOrder', times: 1, lost: true, ...fault })
  await press(page, '结算')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
}

/** Orders one bottle. The response is lost. */
async function orderWithoutResponse(page: Page, server: Server) {
  await openOrder(page)
  await submitWithoutResponse(page, server)
}

test('an order whose response was lost is not made twice, and can be paid', async ({
  page,
  server,
}) => {
  await orderWithoutResponse(page, server)
  // The second press has to find the order that was already made and go on to its payment, which
  // the single request below confirms.
  await press(page, '结算')
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
  expect(await server.requests('plqClientSaveOrder')).toHaveLength(1)
})

test('a change made after the response to an order was lost is reported as not saved', async ({
  page,
  server,
}) => {
  await orderWithoutResponse(page, server)
  // Address, delivery method and remark are all changed after the order was made. None of this is
  // in the stored order, so the customer has to be told before paying.
  await cell(page, '收货地址').click()
  await topPage(page).getByText('林大海').click()
  await cell(page, '配送方式').click()
  await page.getByRole('button', { name: '上门自取' }).click()
  await expect(cell(page, '配送方式')).toContainText('上门自取')
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await topPage(page).getByPlaceholder('请输入备注').fill('放门卫')
  await expectMessage(page, '上次提交已成功，之后的修改未保存！', () => press(page, '结算'))
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
  expect(await server.requests('plqClientSaveOrder')).toHaveLength(1)
})

test('an order whose response was lost is not made twice, even if another tab has stored the cart again', async ({
  page,
  context,
  server,
}) => {
  await openOrder(page)
  // This tab loads the cart before the order is submitted, so it still holds the ordered bottle
  // afterwards and can store it again.
  const otherTab = await context.newPage()
  await otherTab.goto(SHOP_URL)
  await press(otherTab, '购物车')
  await expect(topPage(otherTab).getByText('已选1种1个')).toBeVisible()
  await submitWithoutResponse(page, server)
  // The upload has to be complete before the order is pressed again. Otherwise the test would not
  // cover a cart that has been overwritten meanwhile.
  await awaitResponse(otherTab, 'setCart', () =>
    topPage(otherTab).getByRole('button', { name: '增加' }).click(),
  )
  await press(page, '结算')
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
  expect(await server.requests('plqClientSaveOrder')).toHaveLength(1)
  // One bottle was ordered and one was added in this tab: 1 + 1 - 1 = 1.
  await expect(topPage(otherTab).getByText('已选1种1个')).toBeVisible()
})

test('an order from another phone is not mistaken for one that never reached the server', async ({
  page,
  server,
}) => {
  await openOrder(page)
  // With the error code, the order is refused and the response is lost too. The client sees the
  // same as in the other tests, although no order exists.
  await submitWithoutResponse(page, server, { error_code: -1 })
  const { callServer, readSource } = await signInCustomer(page)
  const line = { unitno: 0, prop_value_id: '', quantity: 1, selected: 1 }
  // The same customer orders the same goods in the same number from a second phone. This is the
  // order that could be mistaken for the lost one.
  await callServer('setCart', {
    id: 'other',
    cart: { data: [{ ware: { id: 570301 }, props: [line] }] },
  })
  const { sumto } = await readSource('ordersettle')
  const order = { linkerid: 579101, deliverymode: 2, sumto, expresssumto: 0, memo: '' }
  expect(await callServer('plqClientSaveOrder', order)).toBeGreaterThan(0)
  // The water can no longer be ordered, so a second attempt by the first phone is bound to fail.
  // If the client took the other phone's order for its own, it would open the payment instead.
  await changeWater(page, { isstop: 1 })
  await press(page, '结算')
  await expect(page.getByText('请选择要订购的商品！')).toBeVisible()
  await expect(page.getByRole('heading', { name: '确认订单' })).toBeVisible()
})

test('ordered goods leave the cart although the response was lost, without a second attempt', async ({
  page,
  server,
}) => {
  await orderWithoutResponse(page, server)
  // The order is not submitted again here. Going back to the cart has to be enough to find out
  // that it was made.
  await press(page, '返回')
  await expect(topPage(page).getByText('您购物车没有商品')).toBeVisible()
})

test('the next order waits until the outcome of the previous one is known', async ({
  page,
  server,
}) => {
  await orderWithoutResponse(page, server)
  // The search for the earlier order uses this request. Holding it keeps the outcome unknown while
  // the customer tries to order again.
  const response = await server.holdResponse('getPageData')
  await press(page, '返回')
  await response.waitForRequest()
  await submitCart(page)
  await expectMessage(page, '上次提交已成功！', () => response.release())
  // The next check is that no further page opened, so the client has to come to rest first. A
  // check made at once would pass too early.
  await waitUntilSettled(page)
  expect(await openPageNames(page)).toEqual(['main', 'cartView'])
  await expect(topPage(page).getByText('您购物车没有商品')).toBeVisible()
})

test('an order whose response was lost is found although the prices in the cart have changed since', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  await addToCart(page, WATER, 0)
  // Today's prices arrive when the order is already open.
  const response = await server.holdResponse('getPageData')
  await press(page, '购物车')
  await response.waitForRequest()
  await submitCart(page)
  await expect(cell(page, '商品清单')).toContainText('1种1个商品')
  // The fault has to be in place before the order is submitted. The prices are released first, so
  // that they arrive in the cart underneath while the order is open.
  await server.setFaults({ method: 'plqClientSaveOrder', times: 1, lost: true })
  await response.release()
  await press(page, '结算')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  // Longer than the client waits before it uploads a changed cart.
  await page.waitForTimeout(2500)
  await press(page, '返回')
  await expect(topPage(page).getByText('您购物车没有商品')).toBeVisible()
})

test('goods are not ordered again if the response was lost after leaving the order', async ({
  page,
  server,
}) => {
  await openOrder(page)
  // Holds the request and then loses its response, so the failure becomes known when the customer
  // is already back in the cart.
  const response = await server.holdResponse('plqClientSaveOrder', { lost: true })
  await press(page, '结算')
  await response.waitForRequest()
  await press(page, '返回')
  // The cart now has the ordered bottle and a new one. When the order is found, one is taken away:
  // 2 - 1 = 1.
  await topPage(page).getByRole('button', { name: '增加' }).click()
  await expect(topPage(page).getByText('已选1种2个')).toBeVisible()
  await response.release()
  // Confirms the message that reports the missing response, so that the cart can be used again.
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await expect(topPage(page).getByText('已选1种1个')).toBeVisible()
})

test('goods added to the cart do not hide an earlier order whose response was lost', async ({
  page,
  server,
}) => {
  await orderWithoutResponse(page, server)
  // The first two searches for the order get no answer, so it takes a later one to learn that the
  // order was made.
  const response = await server.holdResponse('getPageData', { times: 2, lost: true })
  await press(page, '返回')
  await response.waitForRequest()
  await topPage(page).getByRole('button', { name: '增加' }).click()
  // Recorded after the bottle was added. While the outcome is open, the changed cart must not be
  // uploaded, so this list has to be the same after the wait.
  const uploads = await server.requests('setCart')
  // Longer than the client waits before it uploads a changed cart.
  await page.waitForTimeout(2500)
  expect(await server.requests('setCart')).toEqual(uploads)
  await response.release()
  // Adding a bottle made it two, and the ordered one is removed when the order is found at last.
  await expect(topPage(page).getByText('已选1种1个')).toBeVisible()
})

test('the goods of an order can be viewed once they are loaded', async ({ page, server }) => {
  await signInToShop(page)
  await addToCart(page, WATER, 0)
  await press(page, '购物车')
  // The cart has to finish loading its goods first, so that the hold below catches the request of
  // the order and not that of the cart.
  await expect(topPage(page).getByText(WATER)).toBeVisible()
  const response = await server.holdResponse('getPageData')
  await submitCart(page)
  await response.waitForRequest()
  // `force` skips the check that the element can be clicked, so the click happens before the goods
  // are there. It must not spoil the ordinary click after the release.
  await cell(page, '商品清单').click({ force: true })
  await response.release()
  await cell(page, '商品清单').click()
  await expect(topPage(page)).toContainText(WATER)
})

test('an order can be submitted only when its total with freight is shown', async ({
  page,
  server,
}) => {
  // Held before the order is opened, because the order asks for the freight without any action by
  // the customer.
  const response = await server.holdResponse('calcExpress')
  await openOrder(page)
  const submitButton = topPage(page).getByRole('button', { name: '结算' })
  await response.waitForRequest()
  // The freight is still unknown, so a customer who could submit now would agree to a total that
  // is not shown.
  await expect(submitButton).toBeDisabled()
  await response.release()
  await expect(topPage(page).getByText('¥5.00').first()).toBeVisible()
  await expect(submitButton).toBeEnabled()
})

test('goods that are no longer sold are removed from the order, then from the cart', async ({
  page,
}) => {
  await openOrder(page)
  await changeWater(page, { isstop: 1 })
  await press(page, '结算')
  await expect(page.getByText('请选择要订购的商品！')).toBeVisible()
  // The refusal has to reach the order page itself: its only goods disappear, and the cart below
  // follows once the order is left.
  await expect(cell(page, '商品清单')).toContainText('0种0个商品')
  await press(page, '返回')
  await expect(topPage(page).getByText('已选0种0个')).toBeVisible()
})

test('a signed-in customer can order although the user check at the start got no response', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  await addToCart(page, WATER, 0)
  // Set just before the reload, as the user check is made when the client starts. The missing
  // answer must not make the client treat the customer as signed out.
  await server.setFaults({ method: 'checkUser', times: 1, lost: true })
  await page.reload()
  await openTab(page, '商品')
  await press(page, '购物车')
  await submitCart(page)
  await expect(cell(page, '商品清单')).toContainText('1种1个商品')
})

test('a cart whose last goods are no longer sold shows this after the order was opened', async ({
  page,
}) => {
  await signInToShop(page)
  await addToCart(page, WATER, 0)
  await press(page, '购物车')
  // Makes sure that the cart has loaded the water while it was still sold. The change that follows
  // is then news to the cart.
  await expect(topPage(page).getByText('已选1种1个')).toBeVisible()
  // Uses another field than the tests with `isstop`. The goods have to vanish already when the
  // order opens, before it is submitted.
  await changeWater(page, { isactive: 1 })
  await submitCart(page)
  await expect(cell(page, '商品清单')).toContainText('0种0个商品')
  await press(page, '返回')
  await expect(topPage(page).getByText('已选0种0个')).toBeVisible()
})

test('an order whose address has changed meanwhile shows the new address, and can be submitted', async ({
  page,
}) => {
  await openOrder(page)
  const { callServer } = await signInCustomer(page)
  await callServer('plqSaveClientLinker', MOVED_CONTACT)
  // The far address has a different freight, so the total that the customer agreed to no longer
  // holds. The order is not sent, and new address and amount are shown for confirmation.
  await press(page, '结算')
  await expect(page.getByText('订单金额已变化，请重新确认！')).toBeVisible()
  await expect(cell(page, '收货地址')).toContainText('北京路')
  // The chosen address now disappears altogether. The next press has to clear it from the order
  // instead of using the old text.
  await callServer('plqDeleteClientLinker', { id: 579101 })
  await press(page, '结算')
  await expect(cell(page, '收货地址')).toContainText('请选择')
  // Opens the addresses and leaves without a choice. The remaining address must not be selected by
  // itself, since it is not the one the customer had chosen.
  await cell(page, '收货地址').click()
  await press(page, '返回')
  await waitUntilSettled(page)
  await expect(cell(page, '收货地址')).toContainText('请选择')
  await cell(page, '收货地址').click()
  await topPage(page).getByText('林大海').click()
  await press(page, '结算')
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
})

test('an order does not wait for the addresses, but shows a change from another phone once it is loaded', async ({
  page,
  server,
}) => {
  await openOrder(page)
  await press(page, '返回')
  const { callServer } = await signInCustomer(page)
  await callServer('plqSaveClientLinker', MOVED_CONTACT)
  // Delays the answer that brings the addresses. The order has to open with the known one and be
  // ready to submit, then switch to the changed address on release.
  const response = await server.holdResponse('checkUser')
  await submitCart(page)
  await expect(topPage(page).getByRole('button', { name: '结算' })).toBeEnabled()
  await expect(cell(page, '收货地址')).toContainText('五四路')
  await response.release()
  await expect(cell(page, '收货地址')).toContainText('北京路')
  // The new address was shown before this press, so no further confirmation is due and the payment
  // opens at once.
  await press(page, '结算')
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
})

test('correcting only the phone number of an address does not change the freight', async ({
  page,
  server,
}) => {
  const { callServer } = await signInCustomer(page)
  const address = { areacode: '', province: '福建', city: '福州', address: '五四路 1 号' }
  // Gives the contact a place without an area code and with shortened names, which the region
  // wheel cannot simply be set to.
  await callServer('plqSaveClientLinker', { ...CONTACT, ...address })
  await openOrder(page)
  await cell(page, '收货地址').click()
  await topPage(page).getByRole('button', { name: '编辑' }).first().click()
  // Opens the region wheel, taps another province and cancels. The tap must leave no trace in the
  // address, or the freight would be calculated for the wrong place.
  await topPage(page).getByPlaceholder('地区').click()
  await page.locator('.van-picker-column').first().getByText('天津市').click()
  await page.getByText('取消', { exact: true }).click()
  await topPage(page).getByPlaceholder('电话').fill('13600136000')
  await press(page, '保存')
  await press(page, '返回')
  await press(page, '结算')
  const ordered = () => server.requests('plqClientSaveOrder')
  // Matching against an array with one element also requires exactly one order. It is polled
  // because the request may arrive some time after the press.
  await expect.poll(ordered).toMatchObject([{ data: { expresssumto: 0 } }])
})

test('the first address of a new customer is used for the order', async ({ page }) => {
  await openOrder(page, NEWCOMER)
  // This customer has no address yet, so there is nothing the order could fill in.
  await expect(cell(page, '收货地址')).toContainText('请选择')
  const { callServer } = await signInCustomer(page, NEWCOMER)
  const address = { areacode: '350102', province: '福建省', city: '福州市', address: '五四路 1 号' }
  // Sent without an id, so it creates a contact. It is added from outside the page, and the order
  // can learn of it only by loading the addresses again.
  await callServer('plqSaveClientLinker', { linkman: '陈', tel: NEWCOMER, ...address })
  await cell(page, '收货地址').click()
  await expect(topPage(page).getByText('五四路')).toBeVisible()
  // Leaves the list without choosing. The order had no address before, so the new one is taken,
  // unlike after a chosen address was deleted.
  await press(page, '返回')
  await expect(cell(page, '收货地址')).toContainText('五四路')
})

test('the order does not open if the cart was left while it was being uploaded', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  // Set before the goods are added, because a changed cart is uploaded later without further
  // action.
  const response = await server.holdResponse('setCart')
  await addToCart(page, WATER, 0)
  await press(page, '购物车')
  await submitCart(page)
  await response.waitForRequest()
  // The customer leaves while the order still waits for the upload. When it completes, the order
  // must not open over the page that the customer went to.
  await press(page, '返回')
  await response.release()
  // Waits for late effects of the release, since a page that opens afterwards would be missed.
  await waitUntilSettled(page)
  expect(await openPageNames(page)).toEqual(['main'])
})

/** Leaves an order before its response arrives, and adds one more bottle to the cart. */
async function leaveOrder(page: Page, server: Server) {
  // The response is returned while still held. One test releases it, the other reloads the page
  // instead, so the cart stays at two bottles until the caller acts.
  await openOrder(page)
  const response = await server.holdResponse('plqClientSaveOrder')
  await press(page, '结算')
  await response.waitForRequest()
  await press(page, '返回')
  await topPage(page).getByRole('button', { name: '增加' }).click()
  await expect(topPage(page).getByText('已选1种2个')).toBeVisible()
  return response
}

test('goods added to the cart while an order is being sent stay there for the next order', async ({
  page,
  server,
}) => {
  const response = await leaveOrder(page, server)
  await submitCart(page)
  // The second order must wait for the first one. The notice shows that the press was accepted
  // although no answer has come.
  await expect(page.getByText('通讯中...')).toBeVisible()
  await expectMessage(page, '保存成功！', () => response.release())
  // Two bottles were in the cart and one belongs to the first order, so the second order is for 2
  // - 1 = 1.
  await expect(cell(page, '商品清单')).toContainText('1种1个商品')
})

test('after a restart without the response, ordered goods have left the cart, and goods added since have stayed', async ({
  page,
  server,
}) => {
  await leaveOrder(page, server)
  // The reload drops the pending request in the browser. The client must have remembered the order
  // elsewhere to be able to subtract it after the restart.
  await page.reload()
  await press(page, '购物车')
  await expect(topPage(page).getByText('已选1种1个')).toBeVisible()
})

test('ordered goods leave the cart even if the first search for the order fails', async ({
  page,
  server,
}) => {
  await orderWithoutResponse(page, server)
  // Set before going back, as leaving the order starts the search. It applies once, so another
  // search has to follow by itself.
  await server.setFaults({ method: 'getPageData', times: 1, lost: true })
  await press(page, '返回')
  await expect(topPage(page).getByText('您购物车没有商品')).toBeVisible()
})

test('the delivery method can be changed and changed back', async ({ page }) => {
  await openOrder(page)
  const deliveryMethod = cell(page, '配送方式')
  // Chooses an entry on the wheel and confirms it. The final check waits for the cell, so the next
  // choice starts from the new value.
  const choose = async (name: string) => {
    await deliveryMethod.click()
    await page.getByRole('button', { name, exact: true }).click()
    await page.getByRole('button', { name: '确认', exact: true }).click()
    await expect(deliveryMethod).toContainText(name)
  }
  await choose('上门自取')
  await choose('快递')
  // The wheel opens at the current method.
  await choose('上门自取')
  // Confirms without touching the wheel. If it opened at its first entry instead of the current
  // one, the method would change here.
  await deliveryMethod.click()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await expect(deliveryMethod).toContainText('上门自取')
})

test('after signing in again, a customer learns that the order was made, and can pay it', async ({
  page,
  server,
}) => {
  await orderWithoutResponse(page, server)
  // The order was made, but the client does not know this and has also lost its sign-in. The next
  // press leads to the login form.
  await server.expireSignIns()
  await press(page, '结算')
  // The outcome has to be found after signing in, before anything can be ordered again.
  await expectMessage(page, '上次提交已成功！', () => submitLogin(page, CUSTOMER))
  // This press leads to the payment of the existing order, and the number of requests stays at
  // one.
  await press(page, '结算')
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
  expect(await server.requests('plqClientSaveOrder')).toHaveLength(1)
  await press(page, '返回')
  await press(page, '购物车')
  await expect(topPage(page).getByText('您购物车没有商品')).toBeVisible()
})

/** Opens the cart in a second tab of the same customer. */
async function openCartInNewTab(context: BrowserContext) {
  const otherTab = await context.newPage()
  await otherTab.goto(SHOP_URL)
  await press(otherTab, '购物车')
  await expect(topPage(otherTab).getByText('已选1种1个')).toBeVisible()
  return otherTab
}

test('goods ordered in a tab that is closed before the response leave the cart of the other tab', async ({
  page,
  context,
  server,
}) => {
  await openOrder(page)
  // Opened before the order is submitted, so this tab knows the cart with the water still in it.
  const otherTab = await openCartInNewTab(context)
  const response = await server.holdResponse('plqClientSaveOrder')
  await press(page, '结算')
  await response.waitForRequest()
  await press(otherTab, '返回')
  await addToCart(otherTab, TEA, 1)
  // The response is still held when the first tab closes, so that tab cannot handle it any more.
  // The remaining tab has to find out about the order itself and report it.
  await expectMessage(otherTab, '上次提交已成功！', () => page.close())
  await press(otherTab, '购物车')
  // Water and tea were in the cart. The ordered water is removed and the tea stays, which leaves
  // one kind and one piece.
  await expect(topPage(otherTab).getByText('已选1种1个')).toBeVisible()
  await expect(topPage(otherTab).getByText(TEA)).toBeVisible()
})

test('goods exchanged in another tab are shown before they are ordered', async ({
  page,
  context,
  server,
}) => {
  await openOrder(page)
  const otherTab = await openCartInNewTab(context)
  // Takes the only bottle of water out, and tea is added below. Kinds and pieces stay at one each,
  // so comparing the counts would not reveal the exchange.
  await topPage(otherTab).getByRole('button', { name: '减少' }).click()
  await press(otherTab, '返回')
  await addToCart(otherTab, TEA, 1)
  await expectMessage(page, '购物车已变更，请重新确认！', () => press(page, '结算'))
  // The press may only bring up the changed goods. An order sent now would contain tea that the
  // customer has not seen on this page.
  expect(await server.requests('plqClientSaveOrder')).toEqual([])
  await cell(page, '商品清单').click()
  await expect(topPage(page).getByText(TEA)).toBeVisible()
})
