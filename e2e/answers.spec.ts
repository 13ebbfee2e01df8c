/*
 * Checks that a page offers a retry when the response with its content fails, and shows that
 * content once the retry succeeds. Every entry in the table gives the steps that lead up to the
 * page, the step that opens it, and a selector for its content; the loop makes one test of each.
 */
import type { Page } from '@playwright/test'
import { cell, openBill, pick } from './billPage'
import { expect, signIn, test, top } from './client'

/** A page whose content arrives in one response. */
interface Case {
  way: (page: Page) => Promise<unknown>
  open: (page: Page) => Promise<unknown>
  shown: string
}

const pages: Record<string, Case> = {
  'the overview': {
    way: (page) => page.waitForFunction(() => window.lxapp?.isLogin),
    open: (page) => page.getByRole('button', { name: '经营状况' }).click(),
    shown: '.manage-center strong:has-text("¥")',
  },
  'the contacts of a customer': {
    async way(page) {
      await openBill(page, { page: 'billPlqOrder', billtype: 10001 })
      await pick(page, '客户')
    },
    open: (page) => cell(page, '收货信息').click(),
    shown: '.select-client-linker',
  },
}

for (const [what, { way, open, shown }] of Object.entries(pages))
  test(`${what}: a retry is offered when loading fails`, async ({ page, server }) => {
    await signIn(page)
    await way(page)
    // Set after the preparing steps, so that those load normally. It lasts until the call without
    // arguments below.
    await server.order({ method: 'getPageData', error_code: -5, msg: '服务器维护中！' })
    await open(page)
    const failed = top(page).getByRole('alert').filter({ hasText: '加载失败' })
    await expect(failed).toBeVisible()
    await expect(top(page).locator(shown)).toHaveCount(0)
    await server.order()
    await failed.getByRole('button', { name: '重试' }).click()
    await expect(top(page).locator(shown).first()).toBeVisible()
    await expect(failed).toBeHidden()
  })
