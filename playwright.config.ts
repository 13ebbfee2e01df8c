import { defineConfig } from '@playwright/test'
import { browserPath } from './scripts/browser.mjs'

/** The server and the phones of a company are in the same time zone. */
const zone = 'Asia/Shanghai'

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  // Tests mostly wait, so one worker per processor core is not too many.
  workers: '100%',
  forbidOnly: !!process.env.CI,
  reporter: 'list',
  // A test can exceed its time limits on a busy machine, but hardly three times.
  retries: 2,
  timeout: 120_000,
  expect: { timeout: 20_000 },
  use: {
    // Set by `webServer` below, which chooses a free port.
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
    command: 'npx vite preview --mode test --bypass-lock',
    wait: { stdout: /Local:\s+(?<client_address>http\S+)/ },
    env: { TZ: zone },
  },
})
