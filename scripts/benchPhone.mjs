// Measures the first page and the first tap on a slow network.
const NETWORK = {
  offline: false,
  latency: 200,
  downloadThroughput: 200_000,
  uploadThroughput: 200_000,
}

/** How long users look at the first page before they tap, in milliseconds. */
const PAUSE_BEFORE_TAP = 1000

export async function measurePhone(page, address, timeUntilVisible, report) {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Network.enable')
  await devtools.send('Network.setCacheDisabled', { cacheDisabled: true })
  await devtools.send('Network.emulateNetworkConditions', NETWORK)
  const start = performance.now()
  await page.goto(address, { waitUntil: 'commit' })
  await page.locator('.action-list__tiles button').first().waitFor()
  report('the first page, with 200 ms and 200 kB/s', performance.now() - start, 'ms', 1500)

  await page.waitForTimeout(PAUSE_BEFORE_TAP)
  const tap = `[...document.querySelectorAll('.action-list__tiles button')]
    .find(({ innerText }) => innerText.trim() === '销售单').click()`
  report(
    'from a tap to the first sale there',
    await timeUntilVisible(page, tap, '.lx-bill'),
    'ms',
    400,
  )
}
