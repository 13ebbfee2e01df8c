/*
 * Follows orders after they were placed, as the customer handles them: confirming a delivery,
 * returning goods, cancelling, and writing to the shop. Tests pick an order by its state through
 * openOrder, act on its page, and then check both the messages and what the server holds. The
 * functions from signInCustomer reach the server beside the page, which lets a test read the
 * stored records or act as a second phone. Lost, held and delayed traffic shows that the page
 * catches up with the server and that nothing is submitted twice.
 */
import type { Page } from '@playwright/test'
import { cell, press, saveBill } from './billPage'
import {
  delayRequest,
  expect,
  expectMessage,
  goBack,
  openTab,
  signIn,
  submitLogin,
  test,
  topPage,
} from './client'
import { CUSTOMER, signInCustomer, signInToShop } from './customer'

/** Opens the customer's newest order in this state. Returns its number. */
async function openOrder(page: Page, state: string) {
  await openTab(page, '订单')
  const order = topPage(page).locator('.customer-bill', { hasText: state }).first()
  // Read before the click, while the order's card is still on the top page.
  const number = (await order.locator('.figure').first().textContent())!
  await order.getByText(state).click()
  await expect(topPage(page).getByText(number)).toBeVisible()
  return number
}

/** Fills in the dialog for a text to the shop and confirms it. */
async function fillDialog(page: Page, subject: string, message: string) {
  // The text is inserted into whatever has the focus, so it would be lost if the field were not
  // focused yet.
  await expect(page.getByLabel(subject)).toBeFocused()
  await page.keyboard.insertText(message)
  await page.getByRole('button', { name: '确定' }).click()
}

/** Goes on from the selected goods and submits their return. */
async function submitReturn(page: Page) {
  // The pattern ties only the end of the name, so the button is found whatever text comes before
  // 退货.
  await topPage(page).getByRole('button', { name: /退货$/ }).click()
  await topPage(page).getByLabel('备注').fill('瓶子破损')
  await topPage(page).getByRole('button', { name: /提交$/ }).click()
}

test('a customer confirms a delivery, and sends one piece of it back', async ({ page }) => {
  const { readSource } = await signInCustomer(page)
  await signInToShop(page)
  const number = await openOrder(page, '待收货')
  await cell(page, '出库发货记录').click()
  await press(page, '确认收货')

  const order = topPage(page).locator('.customer-bill', { hasText: number })
  await expect(order).toContainText('已完成')
  await order.getByText('已完成').click()
  await press(page, '申请退货')
  // The first row holds one bottle, which is the quantity the stored return must show at the end.
  await expect(topPage(page).locator('.lx-ware__foot').first()).toHaveText(/1 瓶$/)
  await topPage(page).getByRole('checkbox').first().click()
  await topPage(page).getByRole('button', { name: /退货$/ }).click()
  await topPage(page).getByLabel('备注').fill('瓶子破损')
  // A step back leads to the goods again, and keeps the selection and the remark.
  await goBack(page)
  await topPage(page).getByRole('button', { name: /退货$/ }).click()
  await expect(topPage(page).getByLabel('备注')).toHaveValue('瓶子破损')
  await topPage(page).getByRole('button', { name: /提交$/ }).click()
  await expect(page.getByText('保存退货单成功，请等待后台审核！')).toBeVisible()

  // The wide range of dates takes in the return just made, which is expected as the first entry.
  const [returnRequest] = (await readSource('backlist', { startdate: 0, enddate: 9e9 })).list.detail
  expect(returnRequest).toMatchObject({ warequantity: 1, billstatename: '待审核' })
})

test('a delivery is shown as received although the response was lost', async ({ page, server }) => {
  await signInToShop(page)
  const number = await openOrder(page, '待收货')
  await cell(page, '出库发货记录').click()
  // The server still carries out the confirmation; the client just never hears of it.
  await server.setFaults({ method: 'plqClientOutOver', times: 1, lost: true })
  await press(page, '确认收货')
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  // Despite the error the page must learn the new state, so the button is gone and cannot be
  // pressed a second time.
  await expect(topPage(page).getByRole('button', { name: '确认收货' })).toHaveCount(0)
  await press(page, '返回')
  await expect(topPage(page).locator('.customer-bill', { hasText: number })).toContainText('已完成')
})

test('goods sent back on another phone, or with a lost response, cannot be sent back again', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  const { callServer, readSource } = await signInCustomer(page)
  const number = await openOrder(page, '已完成')
  const returnable = topPage(page).getByText('可退：')
  // Picks a row by its position, counted from 0, and returns it with the quantity the page
  // proposes.
  const requestReturn = async (index: number) => {
    await topPage(page).getByRole('checkbox').nth(index).click()
    await submitReturn(page)
  }
  await press(page, '申请退货')
  await expect(returnable).toHaveText(['可退：1', '可退：2', '可退：3', '可退：5'])
  await server.setFaults({ method: 'plqClientSaveBack', times: 1, lost: true })
  // Index 2 is the row with 3 returnable. One piece is booked although the client sees an error,
  // so the row shows 2 when the goods are opened again.
  await requestReturn(2)
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  // Holding these responses keeps the order page in its loading state after the two steps back,
  // long enough to tap the button too early.
  const orderResponse = await server.holdResponse('getPageData', { times: 3 })
  await press(page, '返回')
  await press(page, '返回')
  await orderResponse.waitForRequest()
  await expect(topPage(page).getByText('订单详情')).toBeVisible()
  // This tap is ignored, because it is not known yet what can still be sent back.
  await topPage(page).getByRole('button', { name: '申请退货' }).click({ force: true })
  await orderResponse.release()
  await press(page, '申请退货')
  await expect(returnable).toHaveText(['可退：1', '可退：2', '可退：2', '可退：5'])

  // The page shows the order's number, but the calls below need its id and type, so they are
  // looked up by that number.
  const [{ billtype, id: order_id }] = (await readSource('orderlist', { searchstr: number })).list
    .detail
  const { detail } = await readSource('bill', { billtype, billid: order_id })
  // The last row has 5 returnable. Sending back all 5 past the page leaves its display out of
  // date, as a second phone would.
  const remainingGoods = [{ order_detail_id: detail.at(-1).id, quantity: 5 }]
  await callServer('plqClientSaveBack', { order_id, memo: '瓶子破损', detail: remainingGoods })
  // Index 3 is that same row, still shown with 5. The server refuses, and the refreshed list drops
  // the row because nothing of it is left.
  await requestReturn(3)
  await expect(page.getByText('退货数量大于可退数量！')).toBeVisible()
  await expect(returnable).toHaveText(['可退：1', '可退：2', '可退：2'])
})

test('goods selected again while their return is being sent are not sent back twice', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  await openOrder(page, '已完成')
  const requestReturn = async () => {
    await press(page, '申请退货')
    // The row is found by its text because it still shows 5 on the second round, while the first
    // return has not reached the server.
    await topPage(page).locator('.card', { hasText: '可退：5' }).getByRole('checkbox').click()
    await submitReturn(page)
  }
  // The first return is submitted here but its request is kept back until sendRequest runs, after
  // the same row has been submitted again.
  const sendRequest = await delayRequest(page, 'plqClientSaveBack', requestReturn)
  await press(page, '返回')
  await press(page, '返回')
  await requestReturn()
  await expectMessage(page, '保存退货单成功，请等待后台审核！', sendRequest)
  // Of 5 returnable pieces 4 remain, so two submissions of one piece have led to one return.
  await expect(topPage(page).getByText('可退：')).toHaveText([
    '可退：1',
    '可退：2',
    '可退：3',
    '可退：4',
  ])
  expect(await server.requests('plqClientSaveBack')).toHaveLength(1)
})

test('a change made after the response to a return was lost is reported as not saved', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  const { readSource } = await signInCustomer(page)
  await openOrder(page, '已完成')
  await press(page, '申请退货')
  // The locator is evaluated anew at each use. It still fits after the step back because the page
  // goes on showing 5 there.
  const remainingLine = topPage(page).locator('.card', { hasText: '可退：5' })
  await remainingLine.getByRole('checkbox').click()
  await server.setFaults({ method: 'plqClientSaveBack', times: 1, lost: true })
  await submitReturn(page)
  await expect(page.getByText('服务器繁忙，请稍后重试！')).toBeVisible()
  await goBack(page)
  // This raises the quantity from 1 to 2 after the server has already booked 1. The next
  // submission must find that earlier return and report the change as unsaved, instead of sending
  // a second return.
  await remainingLine.getByRole('button', { name: '增加' }).click()
  await submitReturn(page)
  await expect(page.getByText('上次提交已成功，之后的修改未保存！')).toBeVisible()
  await expect(topPage(page).getByText('订单详情')).toBeVisible()

  const { detail } = (await readSource('backlist', { startdate: 0, enddate: 9e9 })).list
  expect(detail[0]).toMatchObject({ warequantity: 1, billstatename: '待审核' })
  expect(await server.requests('plqClientSaveBack')).toHaveLength(1)
})

test('an order that staff have approved meanwhile cannot be cancelled', async ({
  page,
  context,
}) => {
  await signInToShop(page)
  const number = await openOrder(page, '待审核')
  // The dialog is opened before the approval, so the customer's page still takes the order as
  // cancellable when the reason is confirmed.
  await press(page, '取消订单')
  const staff = await context.newPage()
  await signIn(staff)
  await press(staff, '订货列表')
  await topPage(staff).locator('.bill-card', { hasText: number }).click()
  await saveBill(staff, '审核')

  await fillDialog(page, '取消原因', '不想要了')
  await expect(page.getByText('单据已审核或已付款，不能取消！')).toBeVisible()
  // The refusal must also refresh the page: it shows the approved state and no longer offers to
  // cancel.
  await expect(topPage(page).getByText('待出库', { exact: true })).toBeVisible()
  await expect(topPage(page).getByRole('button', { name: '取消订单' })).toHaveCount(0)
})

test('an order is reported as cancelled even if it cannot be loaded again', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  await openOrder(page, '待审核')
  await press(page, '取消订单')
  // Without a number of times the fault lasts until it is cleared below. The cancelling itself
  // uses another method and succeeds, while loading the order afterwards fails.
  await server.setFaults({ method: 'getPageData', lost: true })
  await expectMessage(page, '取消单据成功！', () => fillDialog(page, '取消原因', '不想要了'))
  const failure = topPage(page).getByRole('alert').filter({ hasText: '加载失败' })
  await expect(failure).toBeVisible()
  // This looks once, without waiting, after the failure is on the page: the general error must not
  // appear beside the success message.
  expect(await page.getByText('服务器繁忙').isVisible()).toBe(false)
  await server.setFaults()
  await failure.getByRole('button', { name: '重试' }).click()
  await expect(topPage(page).getByText('已取消', { exact: true })).toBeVisible()
})

test('a message whose response was lost is not sent to the shop twice', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  await openOrder(page, '待审核')
  await server.setFaults({ method: 'plqClientOrderLog', times: 1, lost: true })
  // The same text is sent twice. The first round loses its response, and the second must report
  // success without adding another entry to the log.
  for (const message of ['服务器繁忙，请稍后重试！', '留言成功！']) {
    await press(page, '留言')
    await fillDialog(page, '留言信息', '请尽快发货')
    await expect(page.getByText(message)).toBeVisible()
  }
  await cell(page, '操作日志').click()
  await expect(topPage(page).getByText('请尽快发货')).toHaveCount(1)
})

test('a customer whose sign-in has expired while writing to the shop can sign in and write again', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  await openOrder(page, '待审核')
  // The order is already open, so the expiry is first noticed when the message is sent.
  await server.expireSignIns()
  await press(page, '留言')
  await fillDialog(page, '留言信息', '请尽快发货')
  await submitLogin(page, CUSTOMER)
  // After signing in, the dialog is opened and filled in again from the start.
  await press(page, '留言')
  await fillDialog(page, '留言信息', '请尽快发货')
  await expect(page.getByText('留言成功！')).toBeVisible()
})
