/*
 * Runs `sendOnce` against a small server kept in memory, where `notes` is what was stored and
 * `sends` is what was requested. `save` builds a command from a text and a `Way`, which decides
 * separately whether the note is written and whether a response comes back. A test usually lets a
 * first `save` go without a response and then checks whether the second looks, asks or sends. Time
 * is faked, so waiting for responses is stepped through with `wait`. `save` uses the current
 * `form` and `lxapp.operator`, so replacing these stands for another page or another user.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Event } from '@/core/event'
import { EVENT_CHECK_USER_AFTER } from '@/core/constants'
import { NoAnswer, SignedOut } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { addedEntries } from '@/core/compareRecords'
import { showConfirmDialog } from 'vant'
import { Form } from '../form'
import { rememberChangeCount, Outdated } from './targets'

vi.mock('@/server', () => ({ getPageData: vi.fn(), getWebPage: vi.fn() }))
vi.mock('vant', () => ({
  showToast: vi.fn(),
  closeToast: vi.fn(),
  showConfirmDialog: vi.fn(),
  closeDialog: vi.fn(),
}))

interface Note {
  id: number
  text: string
}
const lost = new NoAnswer('网络连接失败')
const refused = new Error('您没有使用此功能的权限！')
/**
 * Never settles, so it can stand for a response that does not come as well as for a lookup that
 * does not end.
 */
const never = new Promise<never>(() => {})

/** The notes on the server, and the requests it has received. */
let notes: Note[]
let sends: string[]
let form: Form

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers()
  lxapp.event = new Event()
  // Later tests rely on this id: signing in as 3 brings the sender back, while 4 is somebody else.
  lxapp.operator = { id: 3 }
  notes = [{ id: 1, text: 'old' }]
  sends = []
  form = new Form()
})
afterEach(() => vi.useRealTimers())

const write = (text: string, id = notes.length + 1) => {
  // Builds a new array instead of changing the old one. `save` keeps the old array as its
  // snapshot, and a push would put the new note into that snapshot too, so that it no longer
  // counted as added.
  notes = [...notes.filter((note) => note.id !== id), { id, text }]
  return id
}

/** How an attempt ends: what the server does, and which response the phone gets. */
type Way = (text: string, id?: number) => Promise<number>
const answered: Way = async (text, id) => write(text, id)
/**
 * Writes before it throws: the command is carried out although its sender sees the same error as
 * with `neverArrives`.
 */
const isLost: Way = async (text) => {
  write(text)
  throw lost
}
const neverArrives: Way = () => Promise.reject(lost)
const hangs: Way = (text) => {
  write(text)
  return never
}

/** Sends a note, as a page would. */
function save(text: string, way = answered, more = {}) {
  // Taken before sending, so that an equal note that existed already is not found. With 'old' in
  // both, a lost 'old' that never arrived yields undefined and is sent again.
  const before = notes
  return form.sendOnce({
    content: text,
    send: () => {
      // Recorded before the outcome is known, so requests that get lost or refused count as well.
      sends.push(text)
      return way(text)
    },
    find: async () => addedEntries(before, notes).find((note) => note.text === text)?.id,
    ...more,
  })
}

const answer = (again: boolean) =>
  vi
    .mocked(showConfirmDialog)
    .mockImplementation(() => (again ? Promise.resolve('confirm') : Promise.reject('cancel')))

const unsure = { find: async () => 'unsure' }
/**
 * An ordinary error with a message is a refusal to tell, which `lookUpOutcome` turns into
 * 'unsure'. `lost` in its place would be thrown on to the caller.
 */
const closed = { find: () => Promise.reject(refused) }

test.each<[string, texts: [string, string], Way, more: object, outcome: string, then: string[]]>([
  ['not carried out: sent again', ['a', 'a'], neverArrives, {}, 'done', ['old', 'a']],
  ['carried out: not sent again', ['a', 'a'], isLost, {}, 'done', ['old', 'a']],
  [
    "carried out, but the user has changed the content since: 'late'",
    ['b', 'a'],
    isLost,
    {},
    'late',
    ['old', 'b'],
  ],
  [
    'not carried out, and the same note existed before: sent again',
    ['old', 'old'],
    neverArrives,
    {},
    'done',
    ['old', 'old'],
  ],
  [
    'the lookup cannot tell: the user is asked',
    ['a', 'a'],
    isLost,
    unsure,
    'done',
    ['old', 'a', 'a'],
  ],
  [
    'the lookup is refused: the user is asked',
    ['a', 'a'],
    isLost,
    closed,
    'done',
    ['old', 'a', 'a'],
  ],
])('retry of a command without a response: %s', async (what, texts, way, more, outcome, then) => {
  answer(true)
  await expect(save(texts[0], way, more)).rejects.toBe(lost)
  // Passes no `more`, yet the `find` of the first attempt is used, because the unconfirmed command
  // is stored together with its own lookup.
  expect(await save(texts[1])).toMatchObject({ outcome })
  expect(notes.map(({ text }) => text)).toEqual(then)
  // The expected number of questions depends on the word "asked" in the title of the case, so keep
  // it when rewording one.
  expect(showConfirmDialog).toHaveBeenCalledTimes(what.includes('asked') ? 1 : 0)

  // The next command from the same page is independent.
  await save('c')
  expect(notes.at(-1)).toEqual({ id: then.length + 1, text: 'c' })
})

test('a note from somebody else is not taken for the result of an unconfirmed command', async () => {
  await expect(save('a', neverArrives)).rejects.toBe(lost)
  // Takes id 2 without going through `save`. The lookup sees an added note, but with another text,
  // so 'a' is sent again and gets id 3.
  write('theirs')
  expect(await save('a')).toEqual({ outcome: 'done', result: 3 })
})

test("the outcome is 'unsure' if the user decides not to send again", async () => {
  answer(false)
  await expect(save('a', isLost, unsure)).rejects.toBe(lost)
  expect(await save('a')).toEqual({ outcome: 'unsure' })
  expect(sends).toHaveLength(1)
})

test('commands of different kinds are independent, and a refused command is sent again without a lookup', async () => {
  await expect(save('a', isLost)).rejects.toBe(lost)
  expect(await save('b', answered, { kind: 'other' })).toEqual({ outcome: 'done', result: 3 })
  // A refusal is not a `NoAnswer`, so nothing is stored for 'third' and the next save goes
  // straight out.
  await expect(save('c', () => Promise.reject(refused), { kind: 'third' })).rejects.toBe(refused)
  expect(await save('c', answered, { kind: 'third' })).toEqual({ outcome: 'done', result: 4 })
})

test.each<[string, then: () => Promise<unknown>, ended: unknown]>([
  ['it has arrived late', async () => 2, { outcome: 'done', result: 2 }],
  ['it was not carried out', async () => false, refused],
  ['the lookup cannot tell', async () => 'unsure', new NoAnswer(refused.message)],
  ['the lookup fails', () => Promise.reject(lost), new NoAnswer(refused.message)],
])(
  'after a refused retry, the earlier attempt is looked up once more: %s',
  async (_, then, ended) => {
    // The first lookup says that nothing was carried out, so the retry is sent. After its refusal
    // the second lookup runs `then`, whose answer decides how the retry ends.
    const more = { find: vi.fn(then).mockResolvedValueOnce(false) }
    await expect(save('a', neverArrives, more)).rejects.toBe(lost)
    const second = save('a', () => Promise.reject(refused), more)
    expect(await second.catch((error: unknown) => error)).toStrictEqual(ended)
  },
)

test('a command is not sent again while the lookup fails', async () => {
  const find = vi.fn().mockRejectedValueOnce(lost).mockResolvedValue(false)
  await expect(save('a', neverArrives, { find })).rejects.toBe(lost)
  // The lookup throws before the entry is deleted, so the command stays unconfirmed and the third
  // save can look for it again.
  await expect(save('a')).rejects.toBe(lost)
  expect(sends).toHaveLength(1)
  await save('a')
  expect(sends).toHaveLength(2)
})

test.each([
  ['may have been carried out: the error says so', 'unsure', '服务器繁忙，请稍后重试！'],
  ['was not carried out: it is not sent again', undefined, '页面已关闭！'],
])('the user leaves while a command is looked up that %s', async (_, found, told) => {
  const find = async () => {
    // Closes the page during the lookup. With 'unsure' there is nobody left to ask, so `NoAnswer`
    // is thrown; with undefined the retry is cancelled and the message says that the page is
    // closed.
    form.isOpen = false
    return found
  }
  await expect(save('a', isLost, { find })).rejects.toBe(lost)
  await expect(save('a')).rejects.toThrow(told)
  expect(sends).toHaveLength(1)
})

/**
 * The async variant also lets promise callbacks run between the timers, which the chained waits
 * inside `sendOnce` need.
 */
const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

test('a missing response is not awaited any longer once the command is known to be carried out', async () => {
  const done = vi.fn()
  void save('a', hangs).then(done)
  await wait(14)
  expect(done).not.toHaveBeenCalled()
  // The lookup after 15 seconds finds the note with id 2 and ends the wait, although `hangs` never
  // answers.
  await wait(1)
  expect(done).toHaveBeenCalledWith({ outcome: 'done', result: 2 })
})

test.each<[string, object, () => void]>([
  ['was not carried out', { find: async () => undefined }, () => {}],
  ['may have been carried out', { find: async () => 'unsure' }, () => {}],
  ['was sent by a user who has signed out since', {}, () => (lxapp.operator = undefined)],
])('a late response is awaited if the command %s', async (_, more, meanwhile) => {
  const done = vi.fn()
  void save('a', hangs, more).then(done)
  meanwhile()
  await wait(60)
  expect(done).not.toHaveBeenCalled()
  expect(showConfirmDialog).not.toHaveBeenCalled()
})

test('the outcome of a command waits until its sender is signed in again', async () => {
  const told = vi.fn()
  const signIn = async (id: number) => {
    lxapp.operator = { id }
    await lxapp.event.run(EVENT_CHECK_USER_AFTER)
    await wait(0)
  }
  // Resolves with 7 after ten seconds, while nobody is signed in. The other command gets its
  // result from a lookup, so both ways to an outcome are covered.
  const comes = new Promise<number>((resolve) => setTimeout(resolve, 10_000, 7))
  void save('answered', () => comes).then(told)
  void save('found', hangs, { kind: 'other' }).then(told)
  lxapp.operator = undefined
  await wait(20)
  // Somebody else signs in, who must not be told the outcomes of user 3.
  await signIn(4)
  await wait(20)
  expect(told).not.toHaveBeenCalled()
  await signIn(3)
  expect(told.mock.calls.flat()).toEqual([
    { outcome: 'done', result: 7 },
    { outcome: 'done', result: 2 },
  ])
})

test('an expired sign-in is reported at once', async () => {
  const expires = async () => {
    // Signs out and throws in one step. Unlike a result, this error must not wait for the sender
    // to return.
    lxapp.operator = undefined
    throw new SignedOut()
  }
  await expect(save('a', expires)).rejects.toThrow(SignedOut)
})

test('a second page waits for a running command with the same target, and then sends nothing', async () => {
  const about = { target: 'note 1' }
  void save('a', hangs, about)
  form = new Form()
  // The expectation is attached before time moves on, since the save rejects during the wait and
  // would otherwise count as an unhandled rejection. The pattern matches an empty message.
  const next = expect(save('a', answered, about)).rejects.toThrow(/^$/)
  await wait(15)
  await next
  expect(sends).toEqual(['a'])
  expect(await save('a', answered, about)).toEqual({ outcome: 'done', result: 3 })
})

test('another user does not wait for the command of the previous one', async () => {
  const about = { target: 'note 2' }
  void save('a', hangs, about)
  // The command of user 3 is still running for the same target, and no time passes before user 4
  // gets a result.
  lxapp.operator = { id: 4 }
  expect(await save('a', answered, about)).toEqual({ outcome: 'done', result: 3 })
})

test('a command is not sent if its data is older than the last change of its target', async () => {
  const from = (figures: object) => ({ target: 'note 3', basedOn: figures })
  const read = () => from(rememberChangeCount()({}))
  // Two loads of the same state, as two objects. A retry is recognised by the identity of
  // `basedOn`, so only the one used for the lost command can continue it.
  const [here, there] = [read(), read()]
  await expect(save('a', neverArrives, here)).rejects.toBe(lost)
  // `there` is older than the change that the lost command may have made. The error comes before
  // the entry is touched, so the retry with `here` further down still works.
  await expect(save('a', answered, there)).rejects.toThrow(Outdated)
  await expect(save('a', answered, from({}))).rejects.toThrow(Outdated)
  // The page that has sent it can still look for it.
  expect(await save('a', answered, here)).toEqual({ outcome: 'done', result: 2 })
  await expect(save('a', answered, here)).rejects.toThrow(Outdated)
  expect(sends).toHaveLength(2)
})

test('an unconfirmed command is forgotten once the page has new data: a change by others could look just like it', async () => {
  const read = () => ({ target: 'note 4', basedOn: rememberChangeCount()({}) })
  await expect(save('a', neverArrives, read())).rejects.toBe(lost)
  write('a')
  // The second `read()` gives another object, so this is a new command and gets id 3. As a retry
  // it would find the note with id 2 and take it for its own.
  expect(await save('a', answered, read())).toEqual({ outcome: 'done', result: 3 })
})

test('lookups run one after another, and none after the response', async () => {
  const find = vi.fn().mockReturnValue(never)
  let tell = (_id: number) => {}
  const saving = save('a', () => new Promise((resolve) => (tell = resolve)), { find })
  await wait(60)
  // The first lookup never ends, so no second one starts however much time passes.
  expect(find).toHaveBeenCalledOnce()
  tell(7)
  expect(await saving).toEqual({ outcome: 'done', result: 7 })
  find.mockClear()
  await wait(60)
  expect(find).not.toHaveBeenCalled()
})
