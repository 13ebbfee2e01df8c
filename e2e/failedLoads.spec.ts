/*
 * Runs one retry test for each entry of a table of pages. The entry brings the client to the point
 * just before its page, then getPageData starts to fail, and only then is the page opened. A new
 * page needs only a new entry, as long as its content comes from getPageData.
 */
import type { Page } from '@playwright/test'
import { cell, openBill, pickRecord } from './billPage'
import { expect, signIn, test, topPage } from './client'

/** A page whose content arrives in one response. */
interface PageCase {
  prepare: (page: Page) => Promise<unknown>
  open: (page: Page) => Promise<unknown>
  contentSelector: string
}

const pages: Record<string, PageCase> = {
  'the overview': {
    // The optional chaining lets the polling begin before the page's script has set `lxapp`.
    prepare: (page) => page.waitForFunction(() => window.lxapp?.isLogin),
    open: (page) => page.getByRole('button', { name: '经营状况' }).click(),
    contentSelector: '.manage-center strong:has-text("¥")',
  },
  'the contacts of a customer': {
    async prepare(page) {
      await openBill(page, { page: 'billPlqOrder', billtype: 10001 })
      await pickRecord(page, '客户')
    },
    open: (page) => cell(page, '收货信息').click(),
    contentSelector: '.select-client-linker',
  },
}

for (const [what, { prepare, open, contentSelector }] of Object.entries(pages))
  test(`${what}: a retry is offered when loading fails`, async ({ page, server }) => {
    await signIn(page)
    await prepare(page)
    // Set after `prepare`, so that requests made on the way are answered normally. It has no
    // `times`, so the failure lasts until `setFaults()` is called before the retry.
    await server.setFaults({ method: 'getPageData', error_code: -5, msg: '服务器维护中！' })
    await open(page)
    const failure = topPage(page).getByRole('alert').filter({ hasText: '加载失败' })
    await expect(failure).toBeVisible()
    await expect(topPage(page).locator(contentSelector)).toHaveCount(0)
    await server.setFaults()
    await failure.getByRole('button', { name: '重试' }).click()
    await expect(topPage(page).locator(contentSelector).first()).toBeVisible()
    await expect(failure).toBeHidden()
  })
