/*
 * Opens shop pages whose content comes from the server's getWebPage response, by passing the
 * page's address to signIn. A fault set before signing in therefore shapes the first page, while
 * one set afterwards meets only the pages opened from it.
 */
import { expect, signIn, test, topPage } from './client'
import { CUSTOMER, SHOP_URL } from './customer'

const DESIGNED_PAGE = `${SHOP_URL}&page=webPage&page_id=1`

test('a designed page links to another one, which can be loaded again after a failure', async ({
  page,
  server,
}) => {
  await signIn(page, CUSTOMER, undefined, DESIGNED_PAGE)
  const title = topPage(page).getByRole('heading')
  await expect(title).toHaveText('本周特价')
  // Set once the first page is shown, and for one request: the linked page fails, and the tap on
  // the failure text then loads it.
  await server.setFaults({ method: 'getWebPage', times: 1, error_code: -5, msg: '服务器维护中！' })
  await topPage(page).getByText('新品到货，点此查看').first().click()
  await expect(page.getByText('服务器维护中！')).toBeVisible()
  const retry = topPage(page).getByText('加载失败')
  await retry.click()
  await expect(title).toHaveText('新品推荐')
  await expect(retry).toHaveCount(0)
})

test('a missing designed page is reported, and the first page stays open', async ({ page }) => {
  // The pattern swaps the final digit, so `page_id=1` becomes `page_id=99`.
  await signIn(page, CUSTOMER, undefined, DESIGNED_PAGE.replace(/1$/, '99'))
  await expect(page.getByText('页面未找到！')).toBeVisible()
  await expect(page.getByRole('tab', { name: '首页' })).toBeVisible()
})

test('pictures of a designed page are as wide as the page, also on a computer', async ({
  page,
  server,
}) => {
  const images = ['一', '二', '三'].map((text) => ({ url: '/storage/none', text }))
  const controls = ['ad', 'text_image'].map((type) => ({ type, images }))
  const body = JSON.stringify({ error_code: 0, result: { content: { controls } } })
  await server.setFaults({ method: 'getWebPage', body })
  await page.setViewportSize({ width: 1280, height: 800 })
  await signIn(page, CUSTOMER, undefined, DESIGNED_PAGE)
  const sizeOf = async (selector: string) =>
    (await topPage(page).locator(selector).last().boundingBox())!
  await expect(topPage(page).getByRole('button', { name: '三' })).toBeVisible()
  const { x, width, height } = await sizeOf('.lx-ad')
  const tile = await sizeOf('.lx-text-image button')
  // With precision 0 the values may differ by less than half a pixel. An ad 1000 wide must be
  // about 560 high, and the last tile must end at the ad's right edge.
  expect(height).toBeCloseTo(width * 0.56, 0)
  expect(tile.x + tile.width).toBeCloseTo(x + width, 0)
})
