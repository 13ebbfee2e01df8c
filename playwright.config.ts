import { defineConfig } from '@playwright/test'
import { browserPath } from './scripts/browser.mjs'

const port = process.env.PORT ?? '8090'
const address = `http://localhost:${port}`
/** The server and the phones of a company live by one clock. */
const zone = 'Asia/Shanghai'

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  // Most of a test is waiting.
  workers: '100%',
  forbidOnly: !!process.env.CI,
  reporter: 'list',
  // A busy machine may be too late for a test, but not three times.
  retries: 2,
  timeout: 120_000,
  expect: { timeout: 20_000 },
  use: {
    baseURL: address,
    viewport: { width: 375, height: 667 },
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: zone,
    launchOptions: { executablePath: browserPath() },
    trace: 'on-first-retry',
  },
  webServer: {
    command: `npx vite preview --port ${port} --strictPort`,
    url: address,
    env: { TZ: zone },
    // One that has been left over may be of older code.
    reuseExistingServer: false,
  },
})
