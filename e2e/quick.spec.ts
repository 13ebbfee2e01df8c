/*
 * Drives quick billing in a browser: goods are chosen through a quantity sheet or straight from
 * their cards, and the submit bar shows how many kinds and pieces are selected. The tests act
 * through the helpers below and those of the client and bill modules, then judge by the text on
 * the page or by the requests the server recorded. Each test signs in for itself and relies on
 * fixed goods with known units, sizes and prices. Where timing matters, a response is held before
 * the action that asks for it and released at a chosen moment.
 */
import type { Page } from '@playwright/test'
import { pickRecord, press, saveBill } from './billPage'
import {
  ADMIN,
  expect,
  expectMessage,
  goBack,
  openPageNames,
  search,
  signIn,
  submitLogin,
  test,
  topPage,
  waitForRedraw,
  waitUntilSettled,
} from './client'

/**
 * Has no colours or sizes, so a tap on its picture adds one at once, without the sheet.
 */
const WATER = '山泉矿泉水 550ml'
/**
 * Sold by the bottle (瓶) or by the box (箱) of 12.
 */
const BOXED = '晨光里矿泉水 550ml'
/**
 * The barcode of a whole box of BOXED, not of a bottle.
 */
const BOXED_CARTON = '69000000003881'
/** Comes in two colours and two sizes. */
const TEA = '金穗冰红茶 1L'
/**
 * The barcode of a single SKU of TEA, so a scan settles both colour and size.
 */
const SMALL_BLUE_TEA = '690000000194012'
/** Each size has its own price. */
const SODA = '山泉橙味汽水 500ml瓶装'

/**
 * The name matches any part of a card's text. It must be specific enough to hit one card, since
 * Playwright refuses to click a locator that matches several.
 */
const card = (page: Page, name: string) => topPage(page).locator('.pick-ware', { hasText: name })
const submitBar = (page: Page) => topPage(page).locator('.lx-submit-bar')

/** Opens the sheet for the quantities of the goods with this name. */
async function openWare(page: Page, name: string) {
  // Clicks the name, not the picture, because a tap on the picture can add a piece without opening
  // the sheet.
  await card(page, name).locator('.lx-ware__name').click()
  await expect(topPage(page).locator('.ware-select')).toContainText(name)
}

/** Types the quantity of a size, or of the goods as a whole. */
async function enterQuantity(page: Page, row: string, keys: string) {
  // The row is 数量 for goods as a whole, 尺码 for all sizes together, or 大 or 小 for one size.
  const line = topPage(page).locator('.ware-select__row', { hasText: row })
  await line.getByRole('button', { name: '数量' }).click()
  // Presses one keypad key per character, so '15' is 1 and then 5. Each press is awaited to keep
  // the digits in order.
  for (const key of keys) await press(page, key)
}

/**
 * A reload drops whatever the page held in memory, so a selection that is still there afterwards
 * must have been stored.
 */
async function reopenQuickEntry(page: Page) {
  await page.reload()
  // Right after the reload lxapp may not exist yet, hence the optional access; the entry is
  // pressed only once the user counts as signed in.
  await page.waitForFunction(() => window.lxapp?.isLogin)
  await press(page, '快速开单')
}

test('goods selected in boxes and SKUs are kept over a reload, and removed from the selection once they are sold', async ({
  page,
  server,
}) => {
  await signIn(page)
  await press(page, '快速开单')
  await openWare(page, BOXED)
  await topPage(page).getByRole('radio', { name: '箱' }).click()
  await enterQuantity(page, '数量', '2')
  await press(page, '确认')

  await openWare(page, TEA)
  await enterQuantity(page, '大', '1')
  await enterQuantity(page, '小', '3')
  // The quantities typed so far belong to the colour shown at first. After this press 小 means
  // another SKU, so the 4 must not overwrite the 3.
  await press(page, '蓝')
  await enterQuantity(page, '小', '4')
  await press(page, '确认')
  // Boxes count as typed: 2 + 1 + 3 + 4 = 10, although two boxes hold 24 bottles.
  await expect(submitBar(page)).toContainText('已选2种10个')

  await reopenQuickEntry(page)
  // The card adds up the SKUs of both colours: 1 + 3 + 4 = 8.
  await expect(card(page, TEA)).toContainText('8')
  await expect(submitBar(page)).toContainText('已选2种10个')
  await submitBar(page).getByRole('button', { name: '下单' }).click()
  // One line for the boxes and one for each of the three SKUs of the tea.
  await expect(topPage(page).locator('.goods-line')).toHaveCount(4)
  await pickRecord(page, '客户')
  await saveBill(page)

  const [sale] = (await server.requests('kvsaSaveBill')).map(({ data }) => data)
  const { detail } = sale as {
    detail: { quantity: number; unitrate: number; prop_value_id: string }[]
  }
  // Each pair is the quantity and the pieces per unit: two boxes of 12, then the tea by the single
  // bottle.
  expect(detail.map(({ quantity, unitrate }) => [quantity, unitrate])).toEqual([
    [2, 12],
    [1, 1],
    [3, 1],
    [4, 1],
  ])
  // The three SKUs differ from each other and from the boxed goods, which makes four values. Had
  // both entries for 小 gone to one colour, there would be three.
  expect(new Set(detail.map(({ prop_value_id }) => prop_value_id)).size).toBe(4)

  await reopenQuickEntry(page)
  // This comes after another reload, so the sold goods must be gone from the stored selection too.
  await expect(submitBar(page)).toContainText('已选0种0个')
  await expect(submitBar(page).getByRole('button', { name: '下单' })).toBeDisabled()
})

test('tapping the picture or "+" of goods in several colours always asks for the colour', async ({
  page,
}) => {
  await signIn(page)
  await press(page, '快速开单')
  const sheet = topPage(page).locator('.ware-select')
  const picture = topPage(page).getByRole('button', { name: `选择${TEA}` })
  // One piece is selected beforehand, so the taps below meet goods that already have a chosen SKU
  // and must still ask instead of adding to it.
  await openWare(page, TEA)
  await enterQuantity(page, '大', '1')
  await press(page, '确认')
  await expect(submitBar(page)).toContainText('已选1种1个')
  await picture.click()
  await expect(sheet).toContainText(TEA)
  await press(page, '关闭')
  await card(page, TEA).getByRole('button', { name: '增加' }).click()
  await expect(sheet).toBeVisible()
  await press(page, '关闭')

  await press(page, '换版式')
  await picture.click()
  await expect(sheet).toContainText(TEA)
  await press(page, '关闭')
  // The sheet was opened three times and closed without 确认, which must leave the count at 1.
  await expect(submitBar(page)).toContainText('已选1种1个')
  // A tap on the count adds one more of what is selected.
  await picture.locator('.lx-ware__count').click()
  await expect(submitBar(page)).toContainText('已选1种2个')
  await expect(sheet).toBeHidden()
})

test('each size has its own price, and its own quantity can replace the one typed for all sizes', async ({
  page,
  server,
}) => {
  await signIn(page)
  await press(page, '快速开单')
  await press(page, '搜索')
  await search(page, SODA)
  await openWare(page, SODA)
  await enterQuantity(page, '尺码', '15')
  // The 15 typed for 尺码 applies to both sizes. Typing 3 for 小 replaces only its own 15, so the
  // total is 15 + 3 = 18.
  await enterQuantity(page, '小', '3')
  await press(page, '确认')
  await expect(submitBar(page)).toContainText('已选1种18个')
  await submitBar(page).getByRole('button', { name: '下单' }).click()
  await expect(topPage(page).locator('.goods-line')).toHaveCount(2)
  await pickRecord(page, '客户')
  await saveBill(page)
  const [{ data }] = await server.requests('kvsaSaveBill')
  // Other properties are ignored, but the length and order of the array must match, so exactly
  // these two lines were saved.
  expect(data).toMatchObject({
    detail: [
      { quantity: 15, price: 6 },
      { quantity: 3, price: 6.6 },
    ],
  })
})

test('the first digit replaces a quantity, and the field is marked when further digits will be added', async ({
  page,
}) => {
  await signIn(page)
  await press(page, '快速开单')
  await openWare(page, WATER)
  // Nothing was typed, so the quantity is 0 and confirming only brings up a message.
  await press(page, '确认')
  await expect(page.getByText('数量为0，没有加入！')).toBeVisible()

  await openWare(page, WATER)
  const quantity = topPage(page).locator('.ware-select').getByRole('button', { name: '数量' })
  await enterQuantity(page, '数量', '7')
  await press(page, '确认')
  await expect(submitBar(page)).toContainText('已选1种7个')

  await openWare(page, WATER)
  // The sheet opens with the 7 confirmed before. The field is not marked yet, so the next digit
  // replaces it: 3 gives 3, not 73. From then on digits are added, and 6 makes it 36.
  await expect(quantity).toHaveText('7')
  await expect(quantity).not.toHaveClass(/figure-box--adds/)
  await press(page, '3')
  await expect(quantity).toHaveText('3')
  await expect(quantity).toHaveClass(/figure-box--adds/)
  await press(page, '6')
  await press(page, '确认')
  await expect(submitBar(page)).toContainText('已选1种36个')
})

test('each bill type has its own selection of goods, at its own prices', async ({
  page,
  server,
}) => {
  await signIn(page)
  await press(page, '快速开单')
  const changeBillType = async (from: string, to: string) => {
    // The button carries the name of the current type, so "from" has to be the type shown at the
    // moment.
    await press(page, `${from}▼`)
    await press(page, to)
  }
  const picture = () => card(page, WATER).getByRole('button', { name: '选择' })
  await picture().click()
  // The figure in brackets is the amount: one bottle at the sales price of 2.
  await expect(submitBar(page)).toContainText('下单(2)')
  // Held before the type changes, so the page has to get by with the list for sales until the
  // release below.
  const purchasePrices = await server.holdResponse('getPageData')
  await changeBillType('销售单', '采购单')
  await expect(card(page, WATER).getByRole('button', { name: '减少' })).toHaveCount(0)
  await expect(submitBar(page)).toContainText('已选0种0个')
  // The list still shows the prices for sales, so a tap loads the price for purchases.
  await picture().click()
  await expect(topPage(page).locator('.ware-select')).toContainText('￥1.40')
  await press(page, '关闭')
  await expect(submitBar(page)).toContainText('已选0种0个')
  await purchasePrices.release()
  // With the list for purchases loaded, a tap adds the bottle directly again, now at 1.4.
  await picture().click()
  await expect(submitBar(page)).toContainText('下单(1.4)')
  await card(page, WATER).getByRole('button', { name: '减少' }).click()
  await expect(submitBar(page)).toContainText('已选0种0个')
  // The bottle chosen for the sale is still there, although the selection for the purchase was
  // emptied meanwhile.
  await changeBillType('采购单', '销售单')
  await expect(submitBar(page)).toContainText('已选1种1个')
})

test('scanned goods open at once, an unknown barcode is searched for, and past searches are offered', async ({
  page,
}) => {
  // Init scripts run only in documents loaded later, so this has to come before signing in.
  await page.addInitScript({ path: 'devserver/standins/container.js' })
  await signIn(page)
  // The barcode is given as the answer to a dialog. The handler must be in place before the press,
  // because Playwright dismisses a dialog nobody listens for; it serves one scan only, so the next
  // can answer differently.
  page.once('dialog', (dialog) => dialog.accept('6900000000097'))
  await press(page, '扫码')
  await expect(topPage(page).locator('.ware-select')).toContainText(WATER)
  await enterQuantity(page, '数量', '5')
  await press(page, '确认')
  await expect(submitBar(page)).toContainText('已选1种5个')

  page.once('dialog', (dialog) => dialog.accept('SP0020'))
  await press(page, '扫码')
  // No goods open for this code, so it lands in the search box and narrows the list to a single
  // card.
  await expect(topPage(page).getByRole('searchbox')).toHaveValue('SP0020')
  await expect(topPage(page).locator('.pick-ware')).toHaveCount(1)
  await expect(card(page, TEA)).toBeVisible()

  await press(page, '清除已选商品')
  await topPage(page).getByRole('checkbox', { name: WATER }).click()
  await press(page, '确认')
  await expect(submitBar(page)).toContainText('已选0种0个')

  await press(page, '返回')
  await press(page, '搜索商品快速开单')
  // The name is offered as a past search, and choosing it opens the sheet directly.
  await press(page, WATER)
  await expect(topPage(page).locator('.ware-select')).toContainText(WATER)
})

test('a scanned carton is entered in cartons, unless its goods are already selected in another unit', async ({
  page,
}) => {
  await page.addInitScript({ path: 'devserver/standins/container.js' })
  await signIn(page)
  await press(page, '搜索商品快速开单')
  const scanCarton = async () => {
    page.once('dialog', (dialog) => dialog.accept(BOXED_CARTON))
    await press(page, '扫码')
    await expect(topPage(page).locator('.ware-select')).toContainText(BOXED)
  }
  await scanCarton()
  // The barcode belongs to the box, so that unit is already chosen.
  await expect(topPage(page).getByRole('radio', { name: '箱' })).toBeChecked()
  await topPage(page).getByRole('radio', { name: '瓶' }).click()
  await enterQuantity(page, '数量', '2')
  await press(page, '确认')
  await scanCarton()
  // The two bottles selected before take precedence over the unit of the barcode.
  await expect(topPage(page).getByRole('radio', { name: '瓶' })).toBeChecked()
})

test('digits typed after scanning a colour and size are its quantity', async ({ page }) => {
  await page.addInitScript({ path: 'devserver/standins/container.js' })
  await signIn(page)
  await press(page, '搜索商品快速开单')
  page.once('dialog', (dialog) => dialog.accept(SMALL_BLUE_TEA))
  await press(page, '扫码')
  await expect(topPage(page).locator('.ware-select')).toContainText(TEA)
  // No row is chosen first: the scan alone must have directed the keypad to the blue small size,
  // as the line 蓝,小 with 3瓶 confirms below.
  await press(page, '3')
  await press(page, '确认')
  await submitBar(page).getByRole('button', { name: '下单' }).click()
  await expect(topPage(page).locator('.goods-line')).toHaveCount(1)
  await expect(topPage(page).locator('.goods-line')).toContainText('蓝,小')
  await expect(topPage(page).locator('.goods-line')).toContainText('3瓶')
})

test('goods that arrive late after a scan do not replace those that were opened meanwhile', async ({
  page,
  server,
}) => {
  await page.addInitScript({ path: 'devserver/standins/container.js' })
  await signIn(page)
  await press(page, '搜索商品快速开单')
  await expect(card(page, BOXED)).toBeVisible()
  page.once('dialog', (dialog) => dialog.accept('6900000000097'))
  const response = await server.holdResponse('searchBasic')
  await press(page, '扫码')
  // Makes sure the scan has sent its request before other goods are opened by hand; otherwise
  // nothing would arrive late.
  await response.waitForRequest()
  await openWare(page, BOXED)
  await enterQuantity(page, '数量', '7')
  await response.release()
  // Gives the scanned goods time to arrive while the other sheet is open. Without this wait 确认
  // could come first and the test would prove nothing.
  await waitUntilSettled(page)
  await press(page, '确认')
  await expect(card(page, BOXED)).toContainText('7')
  await expect(submitBar(page)).toContainText('已选1种7个')
})

test('after signing in, the user is back at the goods; a search waits for the end of a word', async ({
  page,
  server,
}) => {
  await page.goto('/')
  // Nobody is signed in yet, so this leads to the login, and the goods must appear after it
  // without a second press.
  await press(page, '快速开单')
  await submitLogin(page, ADMIN)
  await card(page, WATER).getByRole('button', { name: '增加' }).click()
  await expect(submitBar(page)).toContainText('已选1种1个')
  await openWare(page, WATER)
  // The sheet starts with the 1 added from the card, and the first digit replaces it: the result
  // is 6, not 16.
  await enterQuantity(page, '数量', '6')
  await press(page, '确认')
  await expect(submitBar(page)).toContainText('已选1种6个')

  await press(page, '搜索')
  await expect(card(page, WATER)).toBeVisible()
  await topPage(page).getByRole('searchbox').focus()
  // The characters are sent without waiting between them, as in fast typing. A search for each
  // would also record one for the first character alone.
  await Promise.all([...'可乐'].map((letter) => page.keyboard.insertText(letter)))
  await expect(topPage(page).locator('.pick-ware').first()).toContainText('可乐')
  // Requests without a search text are dropped, since flatMap adds nothing for an empty array.
  const searches = (await server.sourceRequests()).flatMap(({ searchstr }) => searchstr || [])
  expect(searches).toEqual(['可乐'])
})

test('the tap that closes the keypad does not reach the button below it', async ({ page }) => {
  await signIn(page)
  await press(page, '快速开单')
  await openWare(page, WATER)
  await enterQuantity(page, '数量', '2')
  const confirmBox = (await topPage(page).getByRole('button', { name: '确认' }).boundingBox())!
  const orderBox = (await submitBar(page).getByRole('button', { name: '下单' }).boundingBox())!
  // A point inside 确认 that also lies 10 pixels below the top edge of 下单. The two checks that
  // follow make sure the buttons really overlap there, or the tap could not hit the lower one in
  // any case.
  const point = { x: confirmBox.x + confirmBox.width / 2, y: orderBox.y + 10 }
  expect(point.y).toBeLessThan(confirmBox.y + confirmBox.height)
  expect(point.x).toBeGreaterThan(orderBox.x)

  // The thumb stays on the screen for longer than a popup takes to close.
  const thumb = await page.context().newCDPSession(page)
  // Raw touch events allow the finger to go down and up in separate steps, with the sheet closing
  // in between. This needs a Chromium browser.
  await thumb.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point] })
  // The closing animation has to have started before it can be collected and awaited below.
  await waitForRedraw(page)
  await topPage(page)
    .locator('.ware-select')
    .evaluate((sheet) => Promise.all(sheet.getAnimations().map(({ finished }) => finished)))
  await thumb.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await expect(submitBar(page)).toContainText('已选1种2个')
  // A trial click checks that the button can be clicked, so nothing covers it any more, but does
  // not press it.
  await submitBar(page).getByRole('button', { name: '下单' }).click({ trial: true })
  // Had the tap reached 下单, a further page would be open here.
  expect(await openPageNames(page)).toEqual(['main', 'fastBill'])
})

test('if the goods of a class fail to load, the retry is visible without scrolling', async ({
  page,
  server,
}) => {
  await signIn(page)
  await press(page, '快速开单')
  // Scrolling to the last card loads more goods, so the list is long and scrolled far down when
  // the class changes.
  await topPage(page).locator('.pick-ware').last().scrollIntoViewIfNeeded()
  await expect(topPage(page).locator('.pick-ware')).toHaveCount(60)
  // Fails one request only, so the retry succeeds.
  await server.setFaults({ method: 'getPageData', times: 1, error_code: -5, msg: '服务器繁忙！' })
  await topPage(page).getByText('茶饮料', { exact: true }).click()
  const retry = topPage(page).getByText('加载失败，点击重试')
  await expect(retry).toBeInViewport()
  await retry.click()
  await expect(topPage(page).locator('.pick-ware').first()).toContainText('茶')
})

test('goods removed and selected again while their sale is being saved stay selected for the next one', async ({
  page,
  server,
}) => {
  await signIn(page)
  await press(page, '快速开单')
  const pressOnWater = (name: string) => card(page, WATER).getByRole('button', { name }).click()
  // The first tap selects one piece and the second adds another, so the sale holds two.
  await pressOnWater('选择')
  await pressOnWater('增加')
  await submitBar(page).getByRole('button', { name: '下单' }).click()
  await pickRecord(page, '客户')
  const response = await server.holdResponse('kvsaSaveBill')
  await press(page, '记账')
  await response.waitForRequest()
  // The bill is left while its save is still waiting for the response.
  await goBack(page)

  await press(page, '快速开单')
  await pressOnWater('减少')
  await pressOnWater('减少')
  await expect(submitBar(page)).toContainText('已选0种0个')
  await pressOnWater('选择')
  await expectMessage(page, '保存成功！', response.release)
  // The piece was selected after the sale had been sent. Removing the sold goods by name alone
  // would take it away too and show 0.
  await expect(submitBar(page)).toContainText('已选1种1个')
})
