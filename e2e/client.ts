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

/** An answer that waits for the test. */
export interface HeldAnswer {
  /** Until the client has asked for it. */
  asked(): Promise<void>
  /** Lets it go, until the client has dealt with it. */
  release(): Promise<void>
}

/** The test's own world on the development server. */
export interface Server {
  /** Says how coming answers go wrong. */
  order(...orders: FaultOrder[]): Promise<void>
  /** Holds the next answer to a method back, or as many as `times` says. */
  hold(method: string, order?: Omit<FaultOrder, 'method'>): Promise<HeldAnswer>
  /** All sign-ins expire. */
  expire(): Promise<void>
  /** The requests so far, of one method or all. */
  requests(method?: string): Promise<LoggedRequest['body'][]>
  /** What the data sources of pages were asked for so far. */
  sources(): Promise<PageDataRequest['components'][string][]>
  /** The code that a phone got by SMS. */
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
    /** The next tap comes right after the last one. */
    hasty?: boolean
    /** How long after the one before each of the next keys comes. */
    keyGaps?: number[]
  }
}

/** A page on the phone of somebody else, in the same world. */
export async function otherPhone(context: BrowserContext) {
  const other = await context.browser()!.newContext()
  await other.addInitScript(paceTaps)
  await other.addCookies((await context.cookies()).filter(({ name }) => name === 'world'))
  return other.newPage()
}

/**
 * Tests tap and type faster than people do, and never alike: by the page's clock a second passes before each tap, and
 * keys come as a quick hand presses them.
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

/** Tells how many of the answers held under an id have arrived. */
function countReceived(context: BrowserContext) {
  const ids: string[] = []
  context.on('response', async (response) => {
    const { hold } = response.headers()
    if (hold && !(await response.finished())) ids.push(hold)
  })
  return (id: string) => ids.filter((entry) => entry === id).length
}

/** Types as a scanner does, like a keyboard, only faster. */
export async function typeQuickly(page: Page, text: string, after = 5) {
  const gaps = [after, ...Array<number>(text.length).fill(5)]
  await page.evaluate((keyGaps) => Object.assign(window, { keyGaps }), gaps)
  await page.keyboard.type(text)
}

/** Holds a scanner to a code, which ends with Enter. */
export async function scanCode(page: Page, code: string) {
  await typeQuickly(page, code, 1000)
  await page.keyboard.press('Enter')
}

/** Keeps all that follows the first page from the client until the test calls what this answers. */
export async function holdFurther(page: Page) {
  let arrive = () => {}
  const late = new Promise<void>((resolve) => (arrive = resolve))
  await page.route(/assets\/further-.*\.js/, async (route) => {
    await late
    await route.continue()
  })
  return arrive
}

/** Does something, whose request the server does not hear of before the test calls what this answers. */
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

/** Does something, until the client has drawn the answer that it then asks the server for. */
export async function answered(page: Page, method: string, act: () => Promise<unknown>) {
  const asked = page.waitForRequest((request) => !!request.postData()?.includes(`"${method}"`))
  await act()
  await (await (await asked).response())?.finished()
  await drawn(page)
}

/** Does something that the client tells the end of. Such a message may be gone after half a second. */
export async function told(page: Page, message: string, act: () => Promise<unknown>) {
  const seen = page.waitForFunction((text) => {
    const toast = document.querySelector<HTMLElement>('.van-toast')
    return toast?.style.display !== 'none' && toast?.textContent?.includes(text)
  }, message)
  await Promise.all([seen, act()])
}

/** Searches the list that is seen, until it shows what was found. */
export async function search(page: Page, text: string) {
  const field = top(page).getByRole('searchbox')
  await field.fill(text)
  await answered(page, 'getPageData', () => field.press('Enter'))
}

/** Until a page has drawn what it knows. */
export const drawn = (page: Page) => page.evaluate(() => new Promise(requestAnimationFrame))

/** Until a page has done what follows from what it shows, and the server has heard of it. */
export async function settled(page: Page) {
  for (let frame = 0; frame < 3; frame++) await drawn(page)
  await page.evaluate(() => window.lxapp!.operatorService.check())
  await drawn(page)
}

export { expect }

export const ADMIN = '13900139000'
export const CLERK = '13700137000'
export const IN_BOTH = '13800138000'

/** The page that is seen; the ones below it stay in the document. */
export const top = (page: Page) => page.locator('.page:visible')

/** Opens the client and signs in, until it knows who is there; who is in several companies names one. */
export async function signIn(page: Page, name = ADMIN, company?: string, address?: string) {
  await openLogin(page, address)
  await enter(page, name)
  if (company) await top(page).getByText(company).click()
  await page.waitForFunction(
    (account) => window.lxapp!.isLogin && window.lxapp!.account.startsWith(account),
    name,
  )
}

/** Opens the client and its sign-in page, once it has found nobody signed in. */
export async function openLogin(page: Page, address = '/') {
  await page.goto(address)
  await page.waitForFunction(() => window.lxapp?.wxmnAutoLogin)
  await page.evaluate(() => void window.lxapp!.openPage({ page: 'login' }))
}

export async function fillIn(page: Page, name: string, password = '123456') {
  await page.getByPlaceholder('请输入手机号/账号').fill(name)
  await page.getByPlaceholder('请输入密码').fill(password)
}

/** The button of the sign-in page. */
export const loginButton = (page: Page) => page.getByRole('button', { name: /登.*录/ })

/** Signs in on the page that is open. */
export async function enter(page: Page, name: string, password?: string) {
  await fillIn(page, name, password)
  await loginButton(page).click()
}

/** Until the client knows this person, and has forgotten who was there before. */
export const signedInAs = (page: Page, person: string) =>
  expect.poll(() => page.evaluate(() => window.lxapp?.operator?.name)).toBe(person)

/** Opens a page by its name, as a tile or a menu would. */
export const open = (page: Page, param: PageParam) =>
  page.evaluate((opened) => void window.lxapp!.openPage({ dyncMode: true, ...opened }), param)

/** The names of the open pages, the lowest first. */
export const openPages = (page: Page) => page.evaluate(() => window.lxapp!.view.main.pages)

/** Until the browser's history is as deep as the client's pages; a sheet over the first one counts. */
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

/** Lists may ask for a further page at once; else they give the server a second. */
export const hurryLists = (page: Page) =>
  page.addInitScript(() => {
    const later = window.setTimeout
    const hurried = (run: TimerHandler, time?: number) => later(run, time === 1000 ? 0 : time)
    window.setTimeout = hurried as typeof later
  })

/** Scrolls on until there is no further to go: what is far from the screen has no size of its own yet. */
export const scrollToEnd = (scroller: Locator) =>
  scroller.evaluate(async (element) => {
    const left = () => element.scrollHeight - element.clientHeight - element.scrollTop
    while (left() > 1) {
      element.scrollTo(0, element.scrollHeight)
      await new Promise(requestAnimationFrame)
    }
  })
