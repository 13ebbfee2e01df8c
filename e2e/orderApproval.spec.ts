/*
 * Places an order through the customer's server calls, approves it in the staff's page, and reads
 * it again as the customer. The order is read with the same function before and after, so a
 * comparison of the two shows any side effect of the approval. Goods, freight and coupon have to
 * be known before the order is sent, as its total is calculated here.
 */
import { cell, press, saveBill } from './billPage'
import { expect, signIn, test, topPage } from './client'
import { signInCustomer } from './customer'

test('staff approve what a customer has ordered, and nothing else in the order changes', async ({
  page,
}) => {
  const { callServer, readSource } = await signInCustomer(page)
  const [ware] = (await readSource('followlist')).list.detail
  const line = { prop_value_id: '', unitno: 0, quantity: 40, selected: 1 }
  const cart = { data: [{ ware: { id: ware.ware_id }, props: [line] }], version: '1.01' }
  await callServer('setCart', { id: 'k', cart })

  const { sumto, prefer_coupon } = await readSource('ordersettle')
  const parcel = { areacode: '350102', deliverymode: 0 }
  const expresssumto = await callServer('calcExpress', { ...parcel, value: 40, sumto })
  // The coupon is subtracted after the freight is added. With goods for 80, freight of 6 and a
  // coupon of 10, the total is 76.
  const total = sumto + expresssumto - prefer_coupon.sumto
  const billid = await callServer('plqClientSaveOrder', {
    ...{ linkerid: 579_101, deliverymode: 0, todate: 0, taxrate: 0, memo: '放门口' },
    ...{ sumto: total, taxsumto: total, expresssumto, prefer_coupon_id: prefer_coupon.id },
  })
  const readOrder = () => readSource('bill', { billtype: 10001, billid })
  const ordered = await readOrder()
  expect(ordered).toMatchObject({ billsumto: total, expresssumto, billstate: 2 })

  await signIn(page)
  await press(page, '订货列表')
  await topPage(page).locator('.bill-card', { hasText: ordered.number }).click()
  await expect(cell(page, '收货信息')).toContainText('林晓梅')
  // Waits until the freight field holds a number. Approving earlier could submit the order before
  // its values have been filled in.
  await expect(topPage(page).getByRole('textbox', { name: '应付运费' })).toHaveValue(/^\d/)
  await saveBill(page, '审核')
  const approval = expect.objectContaining({ logname: '审核订单' })
  // Compares the complete order, so a field that the approval changes by accident fails the test.
  // The state may go from 2 to 4, and the log may gain one entry at its end.
  expect(await readOrder()).toEqual({ ...ordered, billstate: 4, log: [...ordered.log, approval] })
})
