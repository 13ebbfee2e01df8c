/*
 * Checks what a customer sees of cards and coupons: codes that a scanner can read, changes that
 * add up to the shown totals, and recovery from a failed load. For the codes, the test takes the
 * expected values from the page's own data source, opens the barcodes and passes a screenshot of
 * them to readBarcode, which decodes it inside the browser. The tests sign in to the shop first,
 * and step back after a page to reach the next entry.
 */
import type { Locator } from '@playwright/test'
import type { CardPackage } from '../src/server/contract'
import { expect, goBack, openPage, openTab, test, topPage } from './client'
import { signInCustomer, signInToShop } from './customer'

// Barcodes are drawn at the fine resolution of phone screens.
test.use({ deviceScaleFactor: 3 })

/** Returns what a scanner reads from this part of the screen, or '' if it finds no barcode. */
async function readBarcode(area: Locator, format: 'QR_CODE' | 'CODE_128') {
  const page = area.page()
  const screenshot = `data:image/png;base64,${(await area.screenshot()).toString('base64')}`
  await page.addScriptTag({ path: 'node_modules/@zxing/library/umd/index.min.js' })
  return page.evaluate(
    async ([address, name]) => {
      // eslint-disable-next-line @typescript-eslint/no-explicit-any -- the library is loaded as a script, without types
      const scanner = (window as any).ZXing
      const image = new Image()
      image.src = address
      await image.decode()
      const canvas = document.createElement('canvas')
      canvas.width = image.width
      canvas.height = image.height
      canvas.getContext('2d')!.drawImage(image, 0, 0)
      const luminance = new scanner.HTMLCanvasElementLuminanceSource(canvas)
      const bitmap = new scanner.BinaryBitmap(new scanner.HybridBinarizer(luminance))
      // The screenshot can show a QR code and a linear barcode together. Allowing one format makes
      // sure that the result comes from the requested one.
      const hints = new Map<unknown, unknown>([
        [scanner.DecodeHintType.POSSIBLE_FORMATS, [scanner.BarcodeFormat[name]]],
        [scanner.DecodeHintType.TRY_HARDER, true],
      ])
      // The reader throws if it finds no barcode, for example while the sheet is still being
      // drawn. Returning '' lets expect.poll take another screenshot.
      try {
        return new scanner.MultiFormatReader().decode(bitmap, hints).getText() as string
      } catch {
        return ''
      }
    },
    [screenshot, format],
  )
}

/** Linear barcodes contain bytes. The scanner returns each byte as one character. */
const bytesOf = (text: string) => Buffer.from(text).toString('latin1')

test('all cards and coupons of a customer can be scanned, also codes with Chinese characters', async ({
  page,
}) => {
  await signInToShop(page)
  const { readSource } = await signInCustomer(page)
  const { detail }: CardPackage = await readSource('cardpackage')
  // One code for each type of card or coupon.
  const codes = new Map(detail.map(({ type, data }) => [type, data.code]))
  // Makes sure that the loop below really meets a code with Chinese characters, as the map keeps
  // just the last code of a type.
  expect([...codes.values()]).toContain('中秋礼券-0122')

  await openTab(page, '我的')
  for (const code of codes.values()) {
    await topPage(page).getByRole('button', { name: code }).click()
    await topPage(page)
      .getByRole('button', { name: /^出示卡号|^点击此处出示核销码/ })
      .click()
    const shown = topPage(page).locator('.lx-codes')
    await expect(shown).toContainText(code)
    await expect.poll(() => readBarcode(shown, 'QR_CODE')).toBe(code)
    // The linear barcode gives back UTF-8 bytes: each of the four Chinese characters in 中秋礼券-0122
    // becomes three characters, so 9 characters are read as 4 × 3 + 5 = 17.
    await expect.poll(() => readBarcode(shown, 'CODE_128')).toBe(bytesOf(code))
    // The first step back closes the barcode, the second one the page.
    await goBack(page)
    // The second step back must not start before the first has closed the barcode, or it could act
    // on the wrong history entry.
    await expect(shown).toBeHidden()
    await goBack(page)
    await expect(page.getByRole('tab', { name: '我的' })).toBeVisible()
  }
})

test('the listed changes of a card add up to its current points and balance', async ({ page }) => {
  await signInToShop(page)
  await openTab(page, '我的')
  await topPage(page).getByRole('button', { name: '88010' }).click()
  for (const [cell, caption] of [
    ['积分明细', '当前积分'],
    ['储值明细', '当前余额'],
  ]) {
    await topPage(page).getByRole('button', { name: cell }).click()
    const rows = topPage(page).locator('.card-changes__row')
    await expect(rows).not.toHaveCount(0)
    // The change is the last word of a row, so a row ending in "-12.5" gives -12.5.
    // allTextContents does not wait, which is why the rows are awaited first.
    const changes = (await rows.allTextContents()).map((text) =>
      Number(text.trim().split(/\s+/).at(-1)),
    )
    const sum = changes.reduce((total, change) => total + change, 0)
    expect(changes.some((change) => change < 0)).toBe(true)
    // Adding decimals leaves rounding errors: 0.1 + 0.2 gives 0.30000000000000004. toFixed(2)
    // makes it "0.30", and Number drops the last zero, so 0.3 is expected.
    await expect(topPage(page).getByText(caption)).toHaveText(`${caption}${Number(sum.toFixed(2))}`)
    await goBack(page)
  }
  await topPage(page).getByRole('button', { name: '使用须知' }).click()
  await expect(topPage(page).getByText('积分可在柜台兑换礼品')).toBeVisible()
})

test('a card that failed to load can be loaded again, and a missing card is reported', async ({
  page,
  server,
}) => {
  await signInToShop(page)
  // Only one response fails, so the page shows the error first and the tap on it loads the card.
  await server.setFaults({ method: 'getCardData', times: 1, error_code: -5, msg: '服务器忙！' })
  await openPage(page, { page: 'cardView', consumer_type: 1, consumer_id: 5_790_010 })
  await topPage(page).getByText('加载失败').click()
  await expect(topPage(page).getByText('88010')).toBeVisible()
  await expect(topPage(page).getByText('加载失败')).toHaveCount(0)
  await goBack(page)

  await openPage(page, { page: 'cardView', consumer_type: 3, consumer_id: 1 })
  await expect(page.getByText('代金券未找到！')).toBeVisible()
})
