import { defineConfig } from '@playwright/test'
import { browserPath } from './scripts/browser.mjs'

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
    // Told by the server below, which takes a port that is free.
    baseURL: process.env.CLIENT_ADDRESS,
    viewport: { width: 375, height: 667 },
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: zone,
    launchOptions: { executablePath: browserPath() },
    trace: 'on-first-retry',
  },
  webServer: {
    command: 'npx vite preview --bypass-lock',
    wait: { stdout: /Local:\s+(?<client_address>http\S+)/ },
    env: { TZ: zone },
  },
})
