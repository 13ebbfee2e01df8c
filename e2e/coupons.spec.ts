/*
 * Runs the customer's client in a browser against a development server and checks claiming coupons
 * and topping up stored value. The tests mix two ways in: the page is operated like a customer's
 * phone, while calls sent straight to the server prepare data, act as a second phone or read
 * balances. Faults ordered from the server make a response get lost or a command be refused.
 * Request counts then show whether a tap caused a second claim, so a message on the screen is not
 * the only evidence.
 */
import type { Page } from '@playwright/test'
import { cell, press } from './billPage'
import { awaitResponse, expect, openPage, openTab, test, topPage } from './client'
import {
  addToCart,
  payOnline,
  signInCustomer,
  signInToShop,
  submitCart,
  usePhoneApp,
} from './customer'

const NEW_CUSTOMER = '13400134000'
const COUPON = '新客立减'
const address = {
  linkman: '何小雨',
  tel: NEW_CUSTOMER,
  company: '',
  ismain: 1,
  areacode: '350102',
  province: '福建省',
  city: '福州市',
  county: '鼓楼区',
  address: '东街 1 号',
}

/** Puts five bottles into the cart and opens the order. */
async function beginOrder(page: Page) {
  // Each 0 taps the first + button once, so the five of them add five pieces of a single product.
  // The order page must then say 5个商品.
  await addToCart(page, '山泉矿泉水 550ml', 0, 0, 0, 0, 0)
  await press(page, '购物车')
  await submitCart(page)
  await expect(cell(page, '收货地址')).toContainText('东街')
  await expect(cell(page, '商品清单')).toContainText('5个商品')
}

test('a coupon is claimed once and used for one order, and again if that order is cancelled', async ({
  page,
}) => {
  // The address is saved by a direct call before the client signs in. Without it the order would
  // have no 东街 address for beginOrder to find.
  const { callServer } = await signInCustomer(page, NEW_CUSTOMER)
  await callServer('plqSaveClientLinker', address)
  await signInToShop(page, NEW_CUSTOMER)
  await openTab(page, '首页')
  await topPage(page).locator('.lx-coupon', { hasText: '无门槛使用' }).click()
  await expect(page.getByText('领取优惠券成功！')).toBeVisible()
  await expect(topPage(page).getByText('已领取')).toBeVisible()

  // A locator is looked up again at each use, so this constant serves all three orders below,
  // whichever page is open by then.
  const usedCoupon = topPage(page).getByText(COUPON)
  await beginOrder(page)
  await expect(usedCoupon).toContainText('-¥5.00')
  await press(page, '结算')
  await expect(page.getByRole('heading', { name: '订单支付' })).toBeVisible()
  await press(page, '返回')

  // The first order has used up the coupon, so a second one must not show it. This order is left
  // without being submitted, and its goods stay in the cart for the last part of the test.
  await beginOrder(page)
  await expect(usedCoupon).toHaveCount(0)
  await press(page, '返回')
  await press(page, '返回')

  await openTab(page, '订单')
  await topPage(page).getByText('待审核').click()
  await press(page, '取消订单')
  await page.getByLabel('取消原因').fill('买错了东西')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('取消单据成功！')).toBeVisible()
  await press(page, '返回')
  // Nothing is added here: the cart still holds the goods of the abandoned second order. The
  // coupon must apply to them again now that the first order is cancelled.
  await openTab(page, '商品')
  await press(page, '购物车')
  await submitCart(page)
  await expect(usedCoupon).toContainText('-¥5.00')
})

test('a coupon allowed several times is claimed one at a time, and not twice when a response is lost', async ({
  page,
  server,
}) => {
  await signInToShop(page, NEW_CUSTOMER)
  await openTab(page, '首页')
  await openPage(page, { page: 'preferCouponCenter' })
  const coupon = topPage(page).locator('.coupon-row', { hasText: '满100减10' })
  const claim = coupon.getByRole('button', { name: '立即领取' })
  // Only the first claim loses its response. The error message must appear before the next tap, or
  // the loop would start while that claim is still pending.
  await server.setFaults({ method: 'webGetPreferCoupon', times: 1, lost: true })
  await claim.click()
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  // The failed tap and the first tap of this loop must together count as one request. After rounds
  // 1, 2 and 3 the customer has tapped 2, 3 and 4 times, but the server must have counted 1, 2 and
  // 3 claims.
  for (let claims = 1; claims <= 3; claims++) {
    await expect(claim).toBeVisible()
    await awaitResponse(page, 'prefercouponcenter', () => claim.click())
    expect(await server.requests('webGetPreferCoupon')).toHaveLength(claims)
  }
  await expect(coupon).toContainText('进行中')
  await press(page, '返回')
  await expect(page.locator('.lx-coupon', { hasText: '满100元可用' })).toContainText('已领取')
})

test('a refused coupon claim is reported', async ({ page, server }) => {
  await signInToShop(page)
  await openTab(page, '首页')
  const coupon = topPage(page).locator('.lx-coupon', { hasText: '满100元可用' })
  // The page has to show the coupon as it was before the other phone claims it. If it loaded
  // later, the tap below would not meet the refusal.
  await expect(coupon).toBeVisible()
  // The customer claims all of them on another phone first.
  const { callServer, readSource } = await signInCustomer(page)
  const { detail } = (await readSource('prefercouponcenter', { pageid: 0, pagesize: 30 })).list
  // A minimum sum of 100 identifies the same coupon that the page labels 满100元可用.
  const { id, maxget, getcount } = detail.find(
    (type: { limitsumto: number }) => type.limitsumto === 100,
  )
  // Claims whatever is left of the allowance. With maxget 3 and getcount 1, for example, two calls
  // are sent and a further claim exceeds the limit.
  for (let left = maxget - getcount; left > 0; left--)
    await callServer('webGetPreferCoupon', { prefer_coupon_type_id: id })
  await coupon.click()
  await expect(page.getByText('您已领取过该优惠券！')).toBeVisible()
  await expect(coupon).toContainText('已领取')
  // The direct calls are counted as well, and the one on top of them is the refused tap in the
  // client.
  expect(await server.requests('webGetPreferCoupon')).toHaveLength(maxget - getcount + 1)
})

test('a card is topped up at the price of the chosen amount, and its changes add up', async ({
  page,
}) => {
  const { readSource } = await signInCustomer(page)
  const { data: card } = (await readSource('cardpackage')).detail[0]
  // Each reading also checks the list against its own total. All changes must fit into the single
  // page of 99 rows, or the sum would fall short of the total. The comparison is approximate
  // because adding decimal amounts can leave tiny rounding errors.
  const readBalance = async () => {
    const { detail, foot } = (
      await readSource('getcardsavechangelist', { card_id: card.id, pageid: 0, pagesize: 99 })
    ).list
    const sum = detail.reduce((all: number, row: { sumto: number }) => all + row.sumto, 0)
    expect(sum).toBeCloseTo(foot.currentsumto)
    return foot.currentsumto as number
  }
  const before = await readBalance()
  // The script is only injected into pages loaded afterwards, so this has to come before
  // signInToShop opens the shop.
  await usePhoneApp(page)
  await signInToShop(page)
  await openPage(page, { page: 'cardRecharge', card_id: card.id })
  await topPage(page).getByRole('button', { name: /^500/ }).click()
  await expect(cell(page, '支付金额')).toContainText('450')
  await payOnline(page)
  // The customer pays 450 but the balance grows by the full 500. It is polled because the credit
  // may arrive a little after the payment is confirmed.
  await expect.poll(readBalance).toBe(before + 500)
})

test('stored value without a card can be viewed and topped up', async ({ page, server }) => {
  // These three ids take the place of a card_id. They must reach both data requests and the top-up
  // command unchanged.
  const owner = { tenant_id: 5, tenant_app_id: 57, client_id: 79 }
  await usePhoneApp(page)
  await signInToShop(page)
  await awaitResponse(page, 'getcardsavechangelist', () =>
    openPage(page, { page: 'cardSaves', ...owner }),
  )
  await openPage(page, { page: 'cardRecharge', ...owner })
  await topPage(page).getByRole('button', { name: /^500/ }).click()
  await awaitResponse(page, 'cardSaveRecharge', () => press(page, '确认支付'))
  for (const servermethod of ['getcardsavechangelist', 'cardrecharge'])
    expect(await server.sourceRequests()).toContainEqual(
      expect.objectContaining({ servermethod, ...owner }),
    )
  expect((await server.requests('cardSaveRecharge'))[0].data).toMatchObject(owner)
})

test('prices are loaded again after the server has refused a top-up', async ({ page, server }) => {
  const { readSource } = await signInCustomer(page)
  await usePhoneApp(page)
  await signInToShop(page)
  const { data: card } = (await readSource('cardpackage')).detail[0]
  await openPage(page, { page: 'cardRecharge', card_id: card.id })
  await topPage(page).getByRole('button', { name: /^500/ }).click()
  const refusal = { error_code: -1, msg: '充值价格已变化，请重新确认！' }
  // A top-up with a card is sent as cardSaveCardRecharge, unlike cardSaveRecharge in the test
  // without a card. A fault under the other name would not hit this request.
  await server.setFaults({ method: 'cardSaveCardRecharge', times: 1, ...refusal })
  // The wait begins before the tap, because a request sent earlier than the wait would go
  // unnoticed.
  const priceRequest = page.waitForRequest(
    (request) => !!request.postData()?.includes('"getPageData"'),
  )
  await press(page, '确认支付')
  await priceRequest
  await expect(page.getByText(refusal.msg)).toBeVisible()
})

test('a coupon whose response was lost is not claimed twice', async ({ page, server }) => {
  await signInToShop(page)
  await openTab(page, '首页')
  await server.setFaults({ method: 'webGetPreferCoupon', times: 1, lost: true })
  // The first tap loses its response and the second succeeds. The server must still have counted a
  // single claim.
  for (const message of ['服务器繁忙，请稍后重试！', '领取优惠券成功！']) {
    await topPage(page).locator('.lx-coupon', { hasText: '满100元可用' }).click()
    await expect(page.getByText(message)).toBeVisible()
  }
  expect(await server.requests('webGetPreferCoupon')).toHaveLength(1)
})
