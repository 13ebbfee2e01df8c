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
import type { WorldReport } from '../devserver/control'
import type { LoggedRequest, FaultOrder } from '../devserver/world'

/** A response that the server keeps back until the test releases it. */
export interface HeldAnswer {
  /** Waits until the server has received the request. */
  asked(): Promise<void>
  /** Sends the response, and waits until the client has received it and redrawn its pages. */
  release(): Promise<void>
}

/** The test's own data on the development server, and control over its responses. */
export interface Server {
  /** Sets which responses fail, get lost or are delayed. This replaces earlier faults, so `()` removes them. */
  order(...orders: FaultOrder[]): Promise<void>
  /** Keeps back the next response to a method, or as many as `times` says. */
  hold(method: string, order?: Omit<FaultOrder, 'method'>): Promise<HeldAnswer>
  /** Ends all sign-ins, as if they had expired. */
  expire(): Promise<void>
  /** The requests received so far, of one method or all. */
  requests(method?: string): Promise<LoggedRequest['body'][]>
  /** What pages have requested from their data sources so far. */
  sources(): Promise<PageDataRequest['components'][string][]>
  /** The last verification code that this phone got by SMS. */
  smsCode(mobile: string): Promise<string>
}

export const test = base.extend<{ server: Server }>({
  async context({ context }, use) {
    await context.addInitScript(paceTaps)
    await use(context)
  },
  server: [
    async ({ context, baseURL, request }, use, { testId, retry }) => {
      const world = `${testId}-${retry}`
      await context.addCookies([{ name: 'world', value: world, url: baseURL! }])
      const control = async (data: object): Promise<WorldReport> => {
        const headers = { cookie: `world=${world}` }
        return (await request.post('/api/control', { data, headers })).json()
      }
      await control({ reset: true })
      const received = countReceived(context)
      let holds = 0
      const requests: Server['requests'] = async (method) =>
        (await control({})).requests
          .map(({ body }) => body)
          .filter((body) => !method || body.method === method)
      await use({
        order: async (...orders) => void (await control({ orders })),
        async hold(method, order) {
          const id = String(++holds)
          await control({ hold: { id, times: 1, ...order, method } })
          return {
            asked: () => expect.poll(async () => (await control({})).held).toContain(id),
            async release() {
              const { released } = await control({ release: id })
              await expect.poll(() => received(id)).toBe(released)
              await Promise.all(context.pages().map(drawn))
            },
          }
        },
        expire: async () => void (await control({ expire: true })),
        requests,
        sources: async () =>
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
    /** While true, each tap comes 200 ms after the one before, as in a double tap. */
    hasty?: boolean
    /** The pauses before the next keys, in milliseconds. Later keys have the usual pause. */
    keyGaps?: number[]
  }
}

/** Opens a page on another person's phone, with the same data on the server. */
export async function otherPhone(context: BrowserContext) {
  const other = await context.browser()!.newContext()
  await other.addInitScript(paceTaps)
  await other.addCookies((await context.cookies()).filter(({ name }) => name === 'world'))
  return other.newPage()
}

/**
 * Gives taps and keys the time stamps that a person would cause: a second between taps, 130 ms between keys. Tests are
 * faster and less even, so the client would take their input for double taps or scans.
 */
function paceTaps() {
  const times = new WeakMap<Event, number>()
  const clock = performance.now.bind(performance)
  let ahead = 0
  let tapped = 0
  let typed = 0
  performance.now = () => clock() + ahead
  const tap = () => {
    if (window.hasty) return tapped + 200
    const time = Math.max(tapped, typed, performance.now()) + 1000
    ahead += 1000
    return time
  }
  const get = function (this: Event) {
    if (!times.has(this)) {
      if (this.type === 'pointerdown') tapped = tap()
      if (this.type === 'keydown')
        typed = Math.max(typed, tapped) + (window.keyGaps?.shift() ?? 130)
      times.set(this, this instanceof KeyboardEvent ? typed : tapped)
    }
    return times.get(this)
  }
  Object.defineProperty(Event.prototype, 'timeStamp', { get })
}

/** Returns a function that counts the received responses which were kept back under an id. */
function countReceived(context: BrowserContext) {
  const ids: string[] = []
  context.on('response', async (response) => {
    const { hold } = response.headers()
    if (hold && !(await response.finished())) ids.push(hold)
  })
  return (id: string) => ids.filter((entry) => entry === id).length
}

/** Types as fast as a barcode scanner. The client tells scans from typing by their speed. */
export async function typeQuickly(page: Page, text: string, after = 5) {
  const gaps = [after, ...Array<number>(text.length).fill(5)]
  await page.evaluate((keyGaps) => Object.assign(window, { keyGaps }), gaps)
  await page.keyboard.type(text)
}

/** Scans a barcode. A scanner types it like a keyboard, and Enter after it. */
export async function scanCode(page: Page, code: string) {
  await typeQuickly(page, code, 1000)
  await page.keyboard.press('Enter')
}

/** Keeps back all code except that of the first page. Returns a function that lets it load. */
export async function holdFurther(page: Page) {
  let arrive = () => {}
  const late = new Promise<void>((resolve) => (arrive = resolve))
  await page.route(/assets\/further-.*\.js/, async (route) => {
    await late
    await route.continue()
  })
  return arrive
}

/** Runs an action, but keeps back its request to the server. Returns a function that sends the request. */
export async function slowly(page: Page, method: string, act: () => Promise<unknown>) {
  const request = new Promise<Route>((resolve) =>
    page.route('/api', (route) =>
      route.request().postData()?.includes(`"${method}"`) ? resolve(route) : route.continue(),
    ),
  )
  await act()
  const route = await request
  return async () => {
    await route.continue()
    await page.unroute('/api')
  }
}

/** Runs an action, and waits until the client has shown the response to it. `name` is a method or a data source. */
export async function answered(page: Page, method: string, act: () => Promise<unknown>) {
  const asked = page.waitForRequest((request) => !!request.postData()?.includes(`"${method}"`))
  await act()
  await (await (await asked).response())?.finished()
  await drawn(page)
}

/** Runs an action that shows a message. Watches from the start, as a message can disappear after half a second. */
export async function told(page: Page, message: string, act: () => Promise<unknown>) {
  const seen = page.waitForFunction((text) => {
    const toast = document.querySelector<HTMLElement>('.van-toast')
    return toast?.style.display !== 'none' && toast?.textContent?.includes(text)
  }, message)
  await Promise.all([seen, act()])
}

/** Searches the visible list and waits for the result. */
export async function search(page: Page, text: string) {
  const field = top(page).getByRole('searchbox')
  await field.fill(text)
  await answered(page, 'getPageData', () => field.press('Enter'))
}

/** Waits until the page has redrawn. */
export const drawn = (page: Page) => page.evaluate(() => new Promise(requestAnimationFrame))

/** Waits until a page has reacted to its last change: a few redraws and one round trip to the server. */
export async function settled(page: Page) {
  for (let frame = 0; frame < 3; frame++) await drawn(page)
  await page.evaluate(() => window.lxapp!.operatorService.check())
  await drawn(page)
}

export { expect }

export const ADMIN = '13900139000'
export const CLERK = '13700137000'
export const IN_BOTH = '13800138000'

/** The visible page of the client. The pages below it stay in the document. */
export const top = (page: Page) => page.locator('.page:visible')

/** Opens the client and signs in. A user of several companies has to name one. */
export async function signIn(page: Page, name = ADMIN, company?: string, address?: string) {
  await openLogin(page, address)
  await enter(page, name)
  if (company) await top(page).getByText(company).click()
  await page.waitForFunction(
    (account) => window.lxapp!.isLogin && window.lxapp!.account.startsWith(account),
    name,
  )
}

/** Opens the sign-in page, after the client has found that nobody is signed in. */
export async function openLogin(page: Page, address = '/') {
  await page.goto(address)
  await page.waitForFunction(() => window.lxapp?.wxmnAutoLogin)
  await page.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
}

export async function fillIn(page: Page, name: string, password = '123456') {
  await page.getByPlaceholder('请输入手机号/账号').fill(name)
  await page.getByPlaceholder('请输入密码').fill(password)
}

export const loginButton = (page: Page) => page.getByRole('button', { name: /登.*录/ })

/** Fills in and submits the open sign-in page. */
export async function enter(page: Page, name: string, password?: string) {
  await fillIn(page, name, password)
  await loginButton(page).click()
}

/** Waits until the client has loaded the user with this name. */
export const signedInAs = (page: Page, person: string) =>
  expect.poll(() => page.evaluate(() => window.lxapp?.operator?.name)).toBe(person)

/** Opens a page by its name, as a tile or a menu does. */
export const open = (page: Page, param: PageParam) =>
  page.evaluate((opened) => void window.lxapp!.openPage({ dyncMode: true, ...opened }), param)

/** The names of the open pages, lowest first. */
export const openPages = (page: Page) => page.evaluate(() => window.lxapp!.view.main.pages)

/** Waits until the browser history has an entry for each page above the first one, or for a sheet over the first. */
export const historyFollows = (page: Page) =>
  page.waitForFunction(() => {
    const { depth = 0 } = (history.state ?? {}) as { depth?: number }
    const sheet = document.body.classList.contains('van-overflow-hidden')
    return depth === (window.lxapp!.view.main.pages.length - 1 || Number(sheet))
  })

/** Presses the phone's back key. */
export async function goBack(page: Page) {
  await historyFollows(page)
  await page.goBack()
}

/** Removes the pause of one second after which a list may load its next page. */
export const hurryLists = (page: Page) =>
  page.addInitScript(() => {
    const later = window.setTimeout
    const hurried = (run: TimerHandler, time?: number) => later(run, time === 1000 ? 0 : time)
    window.setTimeout = hurried as typeof later
  })

/** Scrolls to the end in steps, because rows far from the screen do not have their final height yet. */
export const scrollToEnd = (scroller: Locator) =>
  scroller.evaluate(async (element) => {
    const left = () => element.scrollHeight - element.clientHeight - element.scrollTop
    while (left() > 1) {
      element.scrollTo(0, element.scrollHeight)
      await new Promise(requestAnimationFrame)
    }
  })
