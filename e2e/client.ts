import {
  expect,
  test as base,
  type BrowserContext,
  type Locator,
  type Page,
  type Route,
} from '@playwright/test'
import type { PageParam } from '../src/core/pages'
import type { PageDataRequest } from '../src/server/contract'
import type { Control, WorldReport } from '../devserver/control'
import type { LoggedRequest, FaultOrder } from '../devserver/world'

/** A response that the server keeps back until the test releases it. */
export interface HeldResponse {
  /** Waits until the server has received the request. */
  waitForRequest(): Promise<void>
  /** Sends the response, and waits until the client has received it and redrawn its pages. */
  release(): Promise<void>
}

/** The test's own data on the development server, and control over its responses. */
export interface Server {
  /** Sets which responses fail, get lost or are delayed from now on. Without arguments, all are normal again. */
  setFaults(...faults: FaultOrder[]): Promise<void>
  /** Keeps back the next response to a method, or as many as `times` says. */
  holdResponse(method: string, fault?: Omit<FaultOrder, 'method'>): Promise<HeldResponse>
  /** Ends all sign-ins, as if they had expired. */
  expireSignIns(): Promise<void>
  /** The requests received so far, of one method or all. */
  requests(method?: string): Promise<LoggedRequest['body'][]>
  /** What pages have requested from their data sources so far. */
  sourceRequests(): Promise<PageDataRequest['components'][string][]>
  /** The last verification code that this phone got by SMS. */
  smsCode(mobile: string): Promise<string>
}

export const test = base.extend<{ server: Server }>({
  async context({ context }, use) {
    await context.addInitScript(simulateHumanPace)
    await use(context)
  },
  server: [
    async ({ context, baseURL, request }, use, { testId, retry }) => {
      const world = `${testId}-${retry}`
      await context.addCookies([{ name: 'world', value: world, url: baseURL! }])
      const control = async (data: Control): Promise<WorldReport> => {
        const headers = { cookie: `world=${world}` }
        return (await request.post('/api/control', { data, headers })).json()
      }
      await control({ reset: true })
      const receivedCount = countReceivedResponses(context)
      let holdCount = 0
      const requests: Server['requests'] = async (method) =>
        (await control({})).requests
          .map(({ body }) => body)
          .filter((body) => !method || body.method === method)
      await use({
        setFaults: async (...faults) => void (await control({ orders: faults })),
        async holdResponse(method, fault) {
          const id = String(++holdCount)
          await control({ hold: { id, times: 1, ...fault, method } })
          return {
            waitForRequest: () => expect.poll(async () => (await control({})).held).toContain(id),
            async release() {
              const { released } = await control({ release: id })
              await expect.poll(() => receivedCount(id)).toBe(released)
              await Promise.all(context.pages().map(waitForRedraw))
            },
          }
        },
        expireSignIns: async () => void (await control({ expire: true })),
        requests,
        sourceRequests: async () =>
          (await requests('getPageData')).flatMap(({ data }) =>
            Object.values((data as PageDataRequest).components),
          ),
        smsCode: async (mobile) => (await control({})).smsCodes[mobile],
      })
    },
    { auto: true },
  ],
})

declare global {
  interface Window {
    /** The pause between taps in milliseconds, e.g. 200 for a double tap. By default, taps are a second apart. */
    tapPause?: number
    /** The pauses before the next keys, in milliseconds. Later keys have the usual pause. */
    keyPauses?: number[]
  }
}

/** Opens a page on another person's phone, with the same data on the server. */
export async function openOtherPhone(context: BrowserContext) {
  const phone = await context.browser()!.newContext()
  await phone.addInitScript(simulateHumanPace)
  await phone.addCookies((await context.cookies()).filter(({ name }) => name === 'world'))
  return phone.newPage()
}

/**
 * Gives taps and keys the time stamps that a person would cause: a second between taps, 130 ms between keys. Tests are
 * faster and less even, so the client would take their input for double taps or scans.
 */
function simulateHumanPace() {
  const timeStamps = new WeakMap<Event, number>()
  const realTime = performance.now.bind(performance)
  let skippedTime = 0
  let lastTap = 0
  let lastKey = 0
  performance.now = () => realTime() + skippedTime
  const timeOfNextTap = () => {
    if (window.tapPause) return lastTap + window.tapPause
    const time = Math.max(lastTap, lastKey, performance.now()) + 1000
    skippedTime += 1000
    return time
  }
  const getTimeStamp = function (this: Event) {
    if (!timeStamps.has(this)) {
      if (this.type === 'pointerdown') lastTap = timeOfNextTap()
      if (this.type === 'keydown')
        lastKey = Math.max(lastKey, lastTap) + (window.keyPauses?.shift() ?? 130)
      timeStamps.set(this, this instanceof KeyboardEvent ? lastKey : lastTap)
    }
    return timeStamps.get(this)
  }
  Object.defineProperty(Event.prototype, 'timeStamp', { get: getTimeStamp })
}

/** Returns a function that counts the received responses which were kept back under an id. */
function countReceivedResponses(context: BrowserContext) {
  const ids: string[] = []
  context.on('response', async (response) => {
    const { hold } = response.headers()
    if (hold && !(await response.finished())) ids.push(hold)
  })
  return (id: string) => ids.filter((entry) => entry === id).length
}

/** Types as fast as a barcode scanner. The client tells scans from typing by their speed. */
export async function typeLikeScanner(page: Page, text: string, firstPause = 5) {
  const pauses = [firstPause, ...Array<number>(text.length).fill(5)]
  await page.evaluate((keyPauses) => Object.assign(window, { keyPauses }), pauses)
  await page.keyboard.type(text)
}

/** The barcode of the goods with this number, e.g. 1 for the code SP0001. */
export const barcodeOf = (number: number) => String(6900000000000 + number * 97)

/** Scans a barcode. A scanner types it like a keyboard, and Enter after it. */
export async function scanBarcode(page: Page, barcode: string) {
  await typeLikeScanner(page, barcode, 1000)
  await page.keyboard.press('Enter')
}

/** Keeps back all code except that of the first page. Returns a function that lets it load. */
export async function holdLazyCode(page: Page) {
  let release = () => {}
  const released = new Promise<void>((resolve) => (release = resolve))
  await page.route(/assets\/further-.*\.js/, async (route) => {
    await released
    await route.continue()
  })
  return release
}

/** Runs an action, but keeps back its request to the server. Returns a function that sends the request. */
export async function delayRequest(page: Page, method: string, action: () => Promise<unknown>) {
  const request = new Promise<Route>((resolve) =>
    page.route('/api', (route) =>
      route.request().postData()?.includes(`"${method}"`) ? resolve(route) : route.continue(),
    ),
  )
  await action()
  const route = await request
  return async () => {
    await route.continue()
    await page.unroute('/api')
  }
}

/** Runs an action, and waits until the client has shown the response to it. `name` is a method or a data source. */
export async function awaitResponse(page: Page, name: string, action: () => Promise<unknown>) {
  const requested = page.waitForRequest((request) => !!request.postData()?.includes(`"${name}"`))
  await action()
  await (await (await requested).response())?.finished()
  await waitForRedraw(page)
}

/** Runs an action that shows a message. Watches from the start, as a message can disappear after half a second. */
export async function expectMessage(page: Page, message: string, action: () => Promise<unknown>) {
  const seen = page.waitForFunction((text) => {
    const toast = document.querySelector<HTMLElement>('.van-toast')
    return toast?.style.display !== 'none' && toast?.textContent?.includes(text)
  }, message)
  await Promise.all([seen, action()])
}

/** Searches the visible list and waits for the result. */
export async function search(page: Page, text: string) {
  const field = topPage(page).getByRole('searchbox')
  await field.fill(text)
  await awaitResponse(page, 'getPageData', () => field.press('Enter'))
}

/** Waits until the page has redrawn. */
export const waitForRedraw = (page: Page) => page.evaluate(() => new Promise(requestAnimationFrame))

/** Waits until a page has reacted to its last change: a few redraws and one round trip to the server. */
export async function waitUntilSettled(page: Page) {
  for (let frame = 0; frame < 3; frame++) await waitForRedraw(page)
  await page.evaluate(() => window.lxapp!.operatorService.check())
  await waitForRedraw(page)
}

export { expect }

/** Options for `test.use`: a computer with a mouse, and without a touch screen. */
export const computer = {
  viewport: { width: 1280, height: 800 },
  hasTouch: false,
  isMobile: false,
}

export const ADMIN = '13900139000'
export const CLERK = '13700137000'
export const IN_TWO_COMPANIES = '13800138000'

/** The visible page of the client. The pages below it stay in the document. */
export const topPage = (page: Page) => page.locator('.page:visible')

/** Opens the client and signs in. A user of several companies has to name one. */
export async function signIn(page: Page, name = ADMIN, company?: string, address?: string) {
  await openLogin(page, address)
  await submitLogin(page, name)
  if (company) await topPage(page).getByText(company).click()
  await page.waitForFunction(
    (account) => window.lxapp!.isLogin && window.lxapp!.account.startsWith(account),
    name,
  )
}

/** Opens the client and its sign-in page. Does not wait for the user check. */
export async function openLogin(page: Page, address = '/') {
  await page.goto(address)
  await page.waitForFunction(() => window.lxapp?.wxmnAutoLogin)
  await page.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
}

export async function fillLogin(page: Page, name: string, password = '123456') {
  await page.getByPlaceholder('请输入手机号/账号').fill(name)
  await page.getByPlaceholder('请输入密码').fill(password)
}

export const loginButton = (page: Page) => page.getByRole('button', { name: /登.*录/ })

/** Fills in and submits the open sign-in page. */
export async function submitLogin(page: Page, name: string, password?: string) {
  await fillLogin(page, name, password)
  await loginButton(page).click()
}

/** Waits until the client has loaded the user with this name. */
export const expectUser = (page: Page, name: string) =>
  expect.poll(() => page.evaluate(() => window.lxapp?.operator?.name)).toBe(name)

/** Opens a tab of the first page, or of a page with tabs. */
export const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click()

/** Opens a page by its name, as a tile or a menu does. */
export const openPage = (page: Page, param: PageParam) =>
  page.evaluate((pageParam) => void window.lxapp!.openPage({ dyncMode: true, ...pageParam }), param)

/** The names of the open pages, lowest first. */
export const openPageNames = (page: Page) => page.evaluate(() => window.lxapp!.view.main.pages)

/** Waits until the browser history has an entry for each page above the first one, or for a sheet over the first. */
export const waitForHistory = (page: Page) =>
  page.waitForFunction(() => {
    const { depth = 0 } = (history.state ?? {}) as { depth?: number }
    const sheet = document.body.classList.contains('van-overflow-hidden')
    return depth === (window.lxapp!.view.main.pages.length - 1 || Number(sheet))
  })

/** Presses the phone's back key. */
export async function goBack(page: Page) {
  await waitForHistory(page)
  await page.goBack()
}

/** Removes the pause of one second after which a list may load its next page. */
export const skipListPauses = (page: Page) =>
  page.addInitScript(() => {
    const realSetTimeout = window.setTimeout
    const withoutPause = (run: TimerHandler, time?: number) =>
      realSetTimeout(run, time === 1000 ? 0 : time)
    window.setTimeout = withoutPause as typeof realSetTimeout
  })

/** Scrolls to the end in steps, because rows far from the screen do not have their final height yet. */
export const scrollToEnd = (scroller: Locator) =>
  scroller.evaluate(async (element) => {
    const distanceToEnd = () => element.scrollHeight - element.clientHeight - element.scrollTop
    while (distanceToEnd() > 1) {
      element.scrollTo(0, element.scrollHeight)
      await new Promise(requestAnimationFrame)
    }
  })
