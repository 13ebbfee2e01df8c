/*
 * Builds single bridges with Vite and calls them in a real page. An init script has to set up the
 * container before the page loads; bundle then turns a bridge into script text in memory, which
 * the test adds to the page and calls through window.
 */
import { fileURLToPath } from 'node:url'
import { build, type Rollup } from 'vite'
import { expect, test } from './client'

const source = fileURLToPath(new URL('../src', import.meta.url))

/** A bridge by itself, as a script that puts it on the page's window. */
async function bundle(name: string) {
  // The iife format assigns the exports to a global variable called `name`, so the bundle of
  // scan.ts can be called as window.scan.
  const lib = { entry: `${source}/bridges/${name}.ts`, formats: ['iife' as const], name }
  const [{ output }] = (await build({
    configFile: false,
    logLevel: 'error',
    resolve: { alias: { '@': source } },
    build: { lib, write: false },
  })) as Rollup.RollupOutput[]
  return { content: output[0].code }
}

test('in the container, a code is scanned and a photo stored', async ({ page }) => {
  await page.addInitScript({ path: 'devserver/standins/container.js' })
  await page.goto('/')
  // Playwright dismisses dialogs that have no listener, so this has to be registered before the
  // scan asks for a code.
  page.on('dialog', (dialog) => dialog.accept('6901234567892'))
  await page.addScriptTag(await bundle('scan'))
  expect(await page.evaluate(() => window.scan.scanBarCodeNew())).toBe('6901234567892')

  await page.addScriptTag(await bundle('photo'))
  const width = await page.evaluate(async () => {
    const picture = new Image()
    picture.src = (await window.photo.uploadImage())!
    await picture.decode()
    return picture.width
  })
  expect(width).toBe(480)
})

declare global {
  interface Window {
    scan: typeof import('../src/bridges/scan')
    photo: typeof import('../src/bridges/photo')
  }
}
