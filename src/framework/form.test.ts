/*
 * Checks the life of a `Form`: the order of its start, loading data for its components, running
 * commands, and reporting once to its opener when it closes. The server and Vant are mocked, while
 * `dialogs.ts` is real, so its rules about toasts and questions apply here and its state carries
 * over from test to test. Most tests mount two nested components with `withScreens`; the form and
 * the components write what happens into `steps`, which the tests compare with the expected order.
 * Promises that a test settles by hand decide when a request or command ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { mount } from '@vue/test-utils'
import { defineComponent, h } from 'vue'
import { EVENT_CHECK_USER_AFTER } from '@/core/constants'
import { Event } from '@/core/event'
import { lxapp } from '@/core/lxapp'
import { getPageData } from '@/server'
import { closeDialog, closeToast, showConfirmDialog, showToast } from 'vant'
import { Form } from './form'
import { openPages } from './pageStack'
import { formKey } from './screen'
import { componentProps, useComponent } from './useComponent'

// Vitest moves these calls above the imports, so `Form` and `dialogs.ts` already receive the mocks
// when they are loaded.
vi.mock('@/server', () => ({ getPageData: vi.fn(), getWebPage: vi.fn() }))
vi.mock('vant', () => ({
  showToast: vi.fn(),
  closeToast: vi.fn(),
  showConfirmDialog: vi.fn(),
  closeDialog: vi.fn(),
}))

let steps: string[]
/**
 * Returns a function that looks up `steps` only when it is called. So the notes still arrive after
 * a test has replaced the array with an empty one.
 */
const note = (step: string) => () => void steps.push(step)

/**
 * The fields replace the steps of the base class with notes, while the methods `loadDefault` and
 * `initAfter` note when the form reaches them. `loadDefault` must call `super`, because that call
 * runs the `loadDefault` hooks of the components.
 */
class NotedForm extends Form {
  useComponent = true
  loadControls = note('controls')
  showContent = note('shown')
  build = note('built')
  waitForComponents = async () => void steps.push('ready')
  async loadDefault() {
    steps.push('default')
    await super.loadDefault()
  }
  async initAfter() {
    steps.push('after')
  }
  /**
   * Notes the number of handlers to show that the form is still registered for events at this
   * moment and is unregistered only afterwards.
   */
  closeForm() {
    steps.push(`off the screen, on the bus: ${lxapp.event._handlers.size}`)
  }
}

/** A form with a component that loads data. Inside this component is another one, which loads no data. */
function withScreens(param: object = {}) {
  const form = new NotedForm(param)
  const screen = (name: string, inner?: () => unknown) =>
    defineComponent({
      props: componentProps,
      setup(props) {
        useComponent(props, {
          loadDefault: note(`${name}: default`),
          showData: (data) => steps.push(`${name}: ${JSON.stringify(data)}`),
          loadFailed: note(`${name}: failed`),
          // The name lets a test recognise the component's part of the request. The spread also
          // creates a new object for each request, and `Form` compares these objects by identity
          // to find the latest request.
          getUserParam: (entry) => ({ ...entry, name }),
          receiveEvent: (event) => (event === 'ask' ? { data: name } : undefined),
          closeForm: note(`${name}: closes`),
        })
        return () => h('div', inner?.() as never)
      },
    })
  const child = screen('child')
  const parent = screen('parent', () => h(child))
  // Only the parent gets a `serverMethod`, so only the parent appears in requests. The child's
  // `showData` is still called after a load, without data, which is noted as "child: undefined".
  const page = mount(parent, {
    props: { serverMethod: 'goods' },
    global: { provide: { [formKey as symbol]: form } },
  })
  return { form, page }
}

/**
 * Takes the component ids from the request and answers each of them with the data 7, so the tests
 * need not know the ids.
 */
const answered = () =>
  vi.mocked(getPageData).mockImplementation(async ({ components }) => ({
    components: Object.fromEntries(
      Object.keys(components).map((id) => [id, { servermethod: 'goods', data: 7 }]),
    ),
  }))

afterEach(() => void vi.useRealTimers())
beforeEach(() => {
  steps = []
  // This forgets the recorded calls but keeps the implementations, so a reply set by one test also
  // applies to later tests until they set another.
  vi.clearAllMocks()
  // A new event bus drops the handlers of forms that earlier tests left open. Otherwise the
  // handler counts would include them.
  lxapp.event = new Event()
})

test('a tap during a command shows the loading text of that command again, not its own', async () => {
  const form = new Form()
  // This command never ends, so the form stays busy and the second `submit` does not run its own
  // function.
  void form.submit(() => new Promise(() => {}), '支付中...')
  vi.mocked(showToast).mockClear()
  await form.submit(async () => {})
  expect(showToast).toHaveBeenCalledWith(expect.objectContaining({ message: '支付中...' }))
})

test('a form starts in a fixed order, and is closed before its callback is called', async () => {
  answered()
  const callback = vi.fn((result) => steps.push(`called back with ${result?.data}`))
  const { form } = withScreens({ callback })
  await form.init()
  expect(steps).toEqual([
    'controls',
    'shown',
    'built',
    'ready',
    'default',
    'parent: default',
    'child: default',
    'parent: 7',
    'child: undefined',
    'after',
  ])
  expect(vi.mocked(getPageData).mock.calls[0][0]).toMatchObject({
    pageid: 0,
    components: {
      [Object.keys(vi.mocked(getPageData).mock.calls[0][0].components)[0]]: { name: 'parent' },
    },
  })

  steps = []
  // The form is already closed, so this second result must not reach the callback or `closed`.
  form.trueClose({ success: true, data: 1 })
  form.trueClose({ success: true, data: 2 })
  expect(steps).toEqual([
    'parent: closes',
    'child: closes',
    'off the screen, on the bus: 1',
    'called back with 1',
  ])
  expect(lxapp.event._handlers.size).toBe(0)
  expect(await form.closed).toEqual({ success: true, data: 1 })
})

test('the callback of a form that was left is called only if a command succeeds later', async () => {
  const callback = vi.fn()
  const { form } = withScreens({ callback })
  form.leave()
  expect(steps.slice(0, 2)).toEqual(['parent: closes', 'child: closes'])
  expect(await form.closed).toBeUndefined()
  form.trueClose()
  // Leaving has already settled `closed` with undefined. A close without a result adds nothing to
  // report, but the first success after it is still passed on, once.
  expect(callback).not.toHaveBeenCalled()
  form.trueClose({ success: true })
  form.trueClose({ success: true })
  expect(callback).toHaveBeenCalledTimes(1)
})

test.each(['leave', 'trueClose'] as const)('the opener gets the `result` after %s', async (way) => {
  const callback = vi.fn()
  const { form } = withScreens({ callback })
  form.result = { success: true }
  form[way]()
  expect(callback.mock.calls).toEqual([[{ success: true }]])
  expect(await form.closed).toEqual({ success: true })
})

test.each(['leave', 'trueClose'] as const)(
  'after %s during a command, the opener gets the `result` when the command has ended',
  async (way) => {
    const callback = vi.fn()
    const { form } = withScreens({ callback })
    form.result = { success: true }
    let end = () => {}
    // While this command runs, the report to the opener is held back. `command` makes up for it in
    // its `finally` block, after `end` is called.
    const command = form.command(() => new Promise<void>((resolve) => (end = resolve)))
    form[way]()
    expect(callback).not.toHaveBeenCalled()
    end()
    await command
    expect(callback.mock.calls).toEqual([[{ success: true }]])
    expect(await form.closed).toEqual({ success: true })
  },
)

test('a failed load is shown and reported to the component', async () => {
  vi.mocked(getPageData).mockRejectedValue(new Error('服务器繁忙！'))
  const { form } = withScreens()
  await form.loadComponentData()
  expect(steps).toEqual(['parent: failed', 'child: undefined'])
  expect(showToast).toHaveBeenLastCalledWith(expect.objectContaining({ message: '服务器繁忙！' }))
  // The call order is counted across all mocks. The loading toast has to close before the error
  // appears, because closing it afterwards would remove the error.
  const [closed] = vi.mocked(closeToast).mock.invocationCallOrder
  expect(closed).toBeLessThan(vi.mocked(showToast).mock.invocationCallOrder.at(-1)!)
})

const above = {}
// In the first case the form is covered when the request starts and free again when it fails; in
// the second it is the other way round. Either one is enough to suppress the error, since
// `getComponentData` checks at both moments.
test.each([
  ['begins', [above], []],
  ['fails', [], [above]],
])(
  'no error is shown for a failed load that %s while another page covers the form',
  async (_, before, after) => {
    const { form } = withScreens()
    // Changes the array in place, because the code under test holds the same array.
    const show = (pages: object[]) =>
      openPages.splice(0, openPages.length, ...([form, ...pages] as never[]))
    const { promise, reject } = later()
    vi.mocked(getPageData).mockReturnValue(promise as never)
    show(before)
    const load = form.loadComponentData()
    show(after)
    reject(new Error('服务器繁忙！'))
    await load
    expect(steps).toEqual(['parent: failed', 'child: undefined'])
    expect(showToast).not.toHaveBeenCalledWith(expect.objectContaining({ type: 'fail' }))
  },
)

test('the response to an older load is ignored if it arrives last', async () => {
  const { form } = withScreens()
  const answers: ((data: unknown) => void)[] = []
  vi.mocked(getPageData).mockImplementation(async ({ components: asked }) => {
    const data = await new Promise((resolve) => answers.push(resolve))
    const [id] = Object.keys(asked)
    return { components: data ? { [id]: { servermethod: 'goods', data } } : {} }
  })
  const loads = [form.loadComponentData(), form.loadComponentData()]
  // The newer request is answered first. The older one then gets a reply without data, which would
  // be noted as "parent: failed" if it were not ignored.
  answers[1]('new')
  await loads[1]
  answers[0](undefined)
  await loads[0]
  expect(steps.filter((step) => step.startsWith('parent'))).toEqual(['parent: "new"'])
})

test('components respond to form events in page order, until they are unmounted', () => {
  const { form, page } = withScreens()
  expect(form.sendEvent('ask')).toEqual(['parent', 'child'])
  expect(form.sendEvent('other')).toEqual([])
  page.unmount()
  expect(form.sendEvent('ask')).toEqual([])
})

test('only one command runs at a time, and none after one that has closed the page', async () => {
  const { form } = withScreens()
  let finish = () => {}
  const run = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)))
  const first = form.command(run)
  // Returns at once without calling `run`, because the first command is still waiting for
  // `finish`.
  await form.command(run)
  expect(run).toHaveBeenCalledTimes(1)
  finish()
  await first
  // `command` passes the error on, hence the `catch`, but still releases `busy`, so the next
  // command can start and close the page. After that, `busy` stays true and the last `run` is not
  // called.
  await form
    .command(async () => {
      throw new Error()
    })
    .catch(() => {})
  await form.command(async () => form.trueClose())
  await form.command(run)
  expect(run).toHaveBeenCalledTimes(1)
})

/** A promise with its `resolve` and `reject`. */
function later() {
  let settle = { resolve: () => {}, reject: (_: Error) => {} }
  // The promise calls this function immediately, so `settle` already holds the real functions when
  // it is returned.
  const promise = new Promise<void>((resolve, reject) => (settle = { resolve, reject }))
  return { promise, ...settle }
}

test.each([
  ['its success', (form: NotedForm) => form.trueClose({ success: true }), { success: true }],
  ['undefined if it has failed', () => {}, undefined],
])('a page that closes during a command reports once to its opener: %s', async (_, end, result) => {
  const callback = vi.fn()
  const { form } = withScreens({ callback })
  const { promise, resolve } = later()
  const command = form.command(async () => {
    await promise
    end(form)
  })
  // The page closes while the command is waiting. The opener must hear nothing yet, because the
  // command can still succeed.
  form.trueClose()
  expect(callback).not.toHaveBeenCalled()
  resolve()
  await command
  expect(callback.mock.calls).toEqual([[result]])
  expect(await form.closed).toEqual(result)
})

test('if the user has left the page and signed out, the error of a command is shown after their next sign-in', async () => {
  const form = new Form()
  const told = vi.spyOn(form, 'showFailure').mockReturnValue()
  const { promise, reject } = later()
  lxapp.operator = { id: 3 }
  // `submit` remembers here that operator 3 sent the command. The sign-in of operator 4 must
  // therefore not reveal the error.
  const sending = form.submit(() => promise)
  form.leave()
  lxapp.operator = { id: 4 }
  reject(new Error('库存不足！'))
  await lxapp.event.run(EVENT_CHECK_USER_AFTER)
  expect(told).not.toHaveBeenCalled()
  lxapp.operator = { id: 3 }
  await lxapp.event.run(EVENT_CHECK_USER_AFTER)
  await sending
  expect(told).toHaveBeenCalledOnce()
})

test('a form hides only its own loading toast: when nothing is loading any more, and when it is left', async () => {
  // By now, the user has had time to read earlier messages.
  vi.setSystemTime(Date.now() + 5000)
  const [first, second] = [withScreens().form, withScreens().form]
  const [slow, quick] = [later(), later()]
  const loading = first.load(() => slow.promise)
  first.leave()
  expect(closeToast).toHaveBeenCalledTimes(1)
  const next = second.load(() => quick.promise)
  // The second form has taken over the toast by now, so the end of the first form's load must not
  // close it, and the count stays at 1.
  slow.resolve()
  await loading
  expect(closeToast).toHaveBeenCalledTimes(1)
  quick.resolve()
  await next
  expect(closeToast).toHaveBeenCalledTimes(2)
})

test.each([
  ['a message from the server', new Error('库存不足！'), '库存不足！'],
  ['an error in the program', new TypeError('Cannot read properties of null'), '服务器繁忙'],
])('%s is shown as an understandable text', async (_, failure, message) => {
  vi.mocked(showToast).mockClear()
  await withScreens().form.read(() => Promise.reject(failure))
  const told = expect.objectContaining({ message: expect.stringContaining(message) as string })
  expect(showToast).toHaveBeenLastCalledWith(told)
})

test('a question resolves with false if a newer one replaces it or the page is left', async () => {
  const { form } = withScreens()
  // The dialog never gets an answer, so both questions can only end by being dropped: the first by
  // the second, the second by `leave`. Each drop closes the dialog once, which makes two calls.
  vi.mocked(showConfirmDialog).mockReturnValue(new Promise(() => {}))
  const first = form.showAsk('是否删除？')
  const second = form.showAsk('是否保存？')
  expect(await first).toBe(false)
  form.leave()
  expect(await second).toBe(false)
  expect(closeDialog).toHaveBeenCalledTimes(2)
})
