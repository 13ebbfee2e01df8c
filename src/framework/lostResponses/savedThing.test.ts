/*
 * Saves a note through `SavedThing` and checks what happens when a response is lost, a save is
 * refused or others change the note meanwhile. `there` is the content on the server, and
 * `openNote` opens a page that remembers the content it was opened with. A `Way` decides what the
 * server does with one request. The returned `save` gives 'done', 'late' or the message of the
 * error, so outcomes and failures are compared as plain values. Saves depend on the signed-in
 * operator, and a new operator id separates one scenario from the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Event } from '@/core/event'
import { NoAnswer, SignedOut } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { SavedThing, type RecordToSave } from './savedThing'

const lost = new NoAnswer('网络连接失败')
const refused = new Error('拒绝')
const confirmOverwrite = vi.fn()
/**
 * Runs the given lookup directly, while its calls can still be counted.
 */
const findEarlierResult = vi.fn((find: () => unknown) => find())

/** The note on the server, and the requests it has received. */
let there: string | undefined
let sends: string[]
let looking: Promise<unknown> | undefined
/** Running saves are kept per user. Each test has a user of its own, so that they do not affect the next one. */
let operator = 0

/** What the server does with a save. */
type Way = (text: string) => unknown
const write: Way = (text) => (there = text)
const isLost: Way = (text) => {
  write(text)
  throw lost
}
/**
 * Throws the same error as `isLost` but writes nothing, so the page cannot tell the two apart
 * without reading the note.
 */
const never: Way = () => {
  throw lost
}
const refuse: Way = () => {
  throw refused
}
const after = (seconds: number, then: Way) => async (text: string) => {
  await new Promise((resolve) => setTimeout(resolve, seconds * 1000))
  // Runs `then` after the delay, so the note changes on the server at the end of the wait and not
  // when the request is sent.
  return then(text)
}
/** A note that ends with "!" can no longer be changed. */
const isClosed = (text: string) => text.endsWith('!')

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers()
  Object.assign(lxapp, { event: new Event(), operator: { id: ++operator } })
  there = undefined
  sends = []
  looking = undefined
})
afterEach(() => vi.useRealTimers())

/** Opens a page with the note on the server, or with a new one. */
function openNote() {
  // An empty key marks a note that has not been created yet. It changes only when the function
  // returned by `findCreated` is called.
  let key = there === undefined ? '' : 'note1'
  const saved = new SavedThing<string>({ findEarlierResult, confirmOverwrite } as never, key)
  if (there !== undefined) saved.setServerContent(there)
  const thing = (text: string, way: Way): RecordToSave<string> => ({
    name: '便条',
    key: () => key,
    content: () => text,
    read: async () => there!,
    matches: (a, b) => a === b,
    isClosed,
    findCreated: async (sent) => {
      // Lets a test hold the lookup back by setting `looking` to a promise that settles late or
      // never.
      await looking
      // Yields false, or a function that gives the page its key. Finding the note and adopting it
      // are thus two steps, and a result that comes too late can be dropped.
      return sent === there && (() => (key = 'note1'))
    },
    send: async (sent) => {
      sends.push(sent)
      return way(sent)
    },
  })
  const save = (text: string, way = write) =>
    saved.save(thing(text, way)).catch((error: Error) => error.message)
  return Object.assign(save, { keyOf: () => key })
}

const OTHERS = '此便条已被他人修改'
const CHANGED = `${OTHERS}！`
type Case = [
  what: string,
  opened: string | undefined,
  first: [text: string, way: Way],
  others: string | undefined,
  next: string,
  end: string,
  sent: string[],
]
// `others` is what somebody else writes between the two saves, and `sent` lists the requests of
// both. With 'a' opened and 'b' lost but written, saving 'b' again leaves one request, while
// saving 'c' makes it two.
test.each<Case>([
  ['not saved: sent again', 'a', ['b', never], undefined, 'b', 'done', ['b', 'b']],
  ['saved: not sent again', 'a', ['b', isLost], undefined, 'b', 'done', ['b']],
  ['saved, then changed on the page: sent', 'a', ['b', isLost], undefined, 'c', 'done', ['b', 'c']],
  [
    'saved, then changed back on the page: sent',
    'a',
    ['b', isLost],
    undefined,
    'a',
    'done',
    ['b', 'a'],
  ],
  [
    'content was on the server before: sent again',
    'a',
    ['a', isLost],
    undefined,
    'a',
    'done',
    ['a', 'a'],
  ],
  ['changed by others: the user is asked', 'a', ['b', isLost], 'x', 'b', '', ['b']],
  ['saved and closed: not sent again', 'a', ['b!', isLost], undefined, 'b!', 'done', ['b!']],
  [
    "saved and closed, then changed on the page: 'late'",
    'a',
    ['b!', isLost],
    undefined,
    'c',
    'late',
    ['b!'],
  ],
  ['closed by others: fails', 'a', ['b', isLost], 'x!', 'b', CHANGED, ['b']],
  ['refused, then changed by others: the user is asked', 'a', ['b', refuse], 'x', 'b', '', ['b']],
  ['new, not saved: sent again', undefined, ['b', never], undefined, 'b', 'done', ['b', 'b']],
  ['new, saved: not sent again', undefined, ['b', isLost], undefined, 'b', 'done', ['b']],
  [
    'new, saved, then changed on the page: sent',
    undefined,
    ['b', isLost],
    undefined,
    'c',
    'done',
    ['b', 'c'],
  ],
])(
  'the next save after one without a response: %s',
  async (what, opened, [text, how], others, next, end, sent) => {
    there = opened
    const save = openNote()
    await save(text, how)
    // Replaces the content behind the page's back, after the first save and before the second.
    there = others ?? there
    expect(await save(next)).toBe(end)
    expect(sends).toEqual(sent)
    // When the end is 'late', the closed 'b!' stays on the server and the 'c' from the page is not
    // saved, hence the replacement.
    expect(there).toBe(others ?? next.replace('c', end === 'late' ? 'b!' : 'c'))
    // `confirmOverwrite` returns undefined here, which counts as a no, so the cases with "asked"
    // in their title end with an empty message and no second request.
    expect(confirmOverwrite).toHaveBeenCalledTimes(what.includes('asked') ? 1 : 0)
  },
)

test('changes of others are overwritten only if the user agrees', async () => {
  there = 'a'
  const save = openNote()
  there = 'x'
  // Agrees once. That save is then refused, and the next one has to ask again: the consent does
  // not carry over. The second question gets no yes, so 'x' stays.
  confirmOverwrite.mockResolvedValueOnce(true)
  expect(await save('b', refuse)).toBe('拒绝')
  expect(await save('b')).toBe('')
  expect([confirmOverwrite.mock.calls, there]).toEqual([[[OTHERS], [OTHERS]], 'x'])
})

/**
 * Writes the text and then refuses, as if an earlier request with the same text had got in just
 * before this one.
 */
const comesFirst: Way = (text) => {
  write(text)
  throw refused
}
test('a save succeeds if it is refused only because the earlier attempt has arrived late', async () => {
  const save = openNote()
  await save('b!', never)
  expect(await save('b!', comesFirst)).toBe('done')
  expect(sends).toEqual(['b!', 'b!'])
})

test('a new note is saved if the browser has sent it twice and only the second request was refused', async () => {
  const save = openNote()
  expect(await save('b', refuse)).toBe('拒绝')
  expect(await save('b', comesFirst)).toBe('done')
  // The page must also learn the key of the note it has found, or its next save would create
  // another one.
  expect(save.keyOf()).toBe('note1')
})

test('the same for a change of an existing note', async () => {
  there = 'a'
  const save = openNote()
  expect(await save('b!', refuse)).toBe('拒绝')
  expect(await save('b!', comesFirst)).toBe('done')
})

test('a save with an expired sign-in counts as not saved, without a lookup', async () => {
  const save = openNote()
  const expires: Way = () => {
    throw new SignedOut()
  }
  await save('b', expires)
  expect(await save('b')).toBe('done')
  // With an expired sign-in the server has not accepted the save, so there is nothing to look for
  // and the text is simply sent again.
  expect(findEarlierResult).not.toHaveBeenCalled()
})

const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

test('a refusal is reported even if the lookup after it gets no response, and the next save works', async () => {
  const save = openNote()
  // The lookup after the refusal never ends. Five seconds are enough for the refusal to be
  // reported all the same, and the page is not blocked afterwards.
  looking = new Promise(() => {})
  const refusal = save('b', refuse)
  await wait(5)
  expect(await refusal).toBe('拒绝')
  expect(await save('b')).toBe('done')
})

test('a save waits for an earlier one from a page that was left, and does not take it for a change by others', async () => {
  there = 'a'
  const first = openNote()('b', after(18, write))
  confirmOverwrite.mockResolvedValueOnce(true)
  // Opened while 'b' is still on its way, so this page knows 'a'. It sends nothing until second
  // 18, and then has to ask before it replaces 'b' with 'c'.
  const next = openNote()('c')
  await wait(17)
  expect(sends).toEqual(['b'])
  await wait(1)
  expect([await first, await next, there]).toEqual(['done', 'done', 'c'])
  // The second page has never shown the content that it overwrites.
  expect(confirmOverwrite.mock.calls).toEqual([['此便条打开后，上次提交才保存成功']])
})

test('a save fails after 20 seconds if an earlier one is still running', async () => {
  there = 'a'
  void openNote()('b', after(100, write))
  const next = openNote()('c')
  // The earlier save takes 100 seconds, so the waiting one gives up long before that and reports
  // it instead of sending.
  await wait(20)
  expect(await next).toBe('上次提交尚未完成，请稍后再试！')
  // Another user does not have to wait.
  lxapp.operator = { id: ++operator }
  expect(await openNote()('d')).toBe('done')
})

test('if the response arrives during a lookup, the result of the lookup is ignored', async () => {
  const save = openNote()
  const saving = save('b', after(20, write))
  // The response arrives at 20 seconds, the lookup not before 25. It then finds 'b', but the key
  // stays empty, which shows that its result was not adopted.
  looking = after(25, write)('b')
  await wait(25)
  expect([await saving, save.keyOf()]).toEqual(['done', ''])
})

test('a save without a response ends once its content is on the server, unless it was there before', async () => {
  there = 'a'
  const ended = vi.fn()
  const hangs = (text: string) => {
    write(text)
    return new Promise(() => {})
  }
  // Saves what was there already. Finding 'a' on the server proves nothing about this request, so
  // the save keeps waiting for its response.
  void openNote()('a', hangs).then(ended)
  await wait(60)
  expect(ended).not.toHaveBeenCalled()
  // The save of 'a' is still running, and a page of the same user would have to wait for it.
  lxapp.operator = { id: ++operator }
  void openNote()('b', hangs).then(ended)
  await wait(15)
  expect(ended).toHaveBeenCalledWith('done')
})
