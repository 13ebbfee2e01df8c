import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Event } from '@/core/event'
import { EVENT_CHECK_USER_AFTER } from '@/core/constants'
import { NoAnswer, SignedOut } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { addedEntries } from '@/core/compareRecords'
import { showConfirmDialog } from 'vant'
import { Form } from '../form'
import { rememberRequestTime, Outdated } from './targets'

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
const never = new Promise<never>(() => {})

/** What the server holds, and what it has been sent. */
let notes: Note[]
let sends: string[]
let form: Form

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers()
  lxapp.event = new Event()
  lxapp.operator = { id: 3 }
  notes = [{ id: 1, text: 'old' }]
  sends = []
  form = new Form()
})
afterEach(() => vi.useRealTimers())

const write = (text: string, id = notes.length + 1) => {
  notes = [...notes.filter((note) => note.id !== id), { id, text }]
  return id
}

/** How a try goes: what is done on the server, and what the phone hears of it. */
type Way = (text: string, id?: number) => Promise<number>
const answered: Way = async (text, id) => write(text, id)
const isLost: Way = async (text) => {
  write(text)
  throw lost
}
const neverArrives: Way = () => Promise.reject(lost)
const hangs: Way = (text) => {
  write(text)
  return never
}

/** Has a note written, as a page does. */
function save(text: string, way = answered, more = {}) {
  const before = notes
  return form.sendOnce({
    content: text,
    send: () => {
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
const closed = { find: () => Promise.reject(refused) }

test.each<[string, texts: [string, string], Way, more: object, outcome: string, then: string[]]>([
  ['it never arrived: sent again', ['a', 'a'], neverArrives, {}, 'done', ['old', 'a']],
  ['it was done: not sent again', ['a', 'a'], isLost, {}, 'done', ['old', 'a']],
  ['it was changed since: told', ['b', 'a'], isLost, {}, 'late', ['old', 'b']],
  ['the like was there before', ['old', 'old'], neverArrives, {}, 'done', ['old', 'old']],
  ['nobody knows: asked', ['a', 'a'], isLost, unsure, 'done', ['old', 'a', 'a']],
  ['nobody may look: asked', ['a', 'a'], isLost, closed, 'done', ['old', 'a', 'a']],
])('a command without an answer: %s', async (what, texts, way, more, outcome, then) => {
  answer(true)
  await expect(save(texts[0], way, more)).rejects.toBe(lost)
  expect(await save(texts[1])).toMatchObject({ outcome })
  expect(notes.map(({ text }) => text)).toEqual(then)
  expect(showConfirmDialog).toHaveBeenCalledTimes(what.includes('asked') ? 1 : 0)

  // What is sent from the same page next is another matter.
  await save('c')
  expect(notes.at(-1)).toEqual({ id: then.length + 1, text: 'c' })
})

test('what somebody else makes meanwhile is not taken for the lost one', async () => {
  await expect(save('a', neverArrives)).rejects.toBe(lost)
  write('theirs')
  expect(await save('a')).toEqual({ outcome: 'done', result: 3 })
})

test('who leaves it at that hears of no success', async () => {
  answer(false)
  await expect(save('a', isLost, unsure)).rejects.toBe(lost)
  expect(await save('a')).toEqual({ outcome: 'unsure' })
  expect(sends).toHaveLength(1)
})

test('commands of another kind know nothing of each other; a refused one is sent again at once', async () => {
  await expect(save('a', isLost)).rejects.toBe(lost)
  expect(await save('b', answered, { kind: 'other' })).toEqual({ outcome: 'done', result: 3 })
  await expect(save('c', () => Promise.reject(refused), { kind: 'third' })).rejects.toBe(refused)
  expect(await save('c', answered, { kind: 'third' })).toEqual({ outcome: 'done', result: 4 })
})

test.each<[string, then: () => Promise<unknown>, ended: unknown]>([
  ['it has come late', async () => 2, { outcome: 'done', result: 2 }],
  ['it is not there', async () => false, refused],
  ['nobody knows', async () => 'unsure', new NoAnswer(refused.message)],
  ['nobody can look', () => Promise.reject(lost), new NoAnswer(refused.message)],
])('a refusal has the try before looked for once more: %s', async (_, then, ended) => {
  const more = { find: vi.fn(then).mockResolvedValueOnce(false) }
  await expect(save('a', neverArrives, more)).rejects.toBe(lost)
  const second = save('a', () => Promise.reject(refused), more)
  expect(await second.catch((error: unknown) => error)).toStrictEqual(ended)
})

test('while nobody can look it is not sent again', async () => {
  const find = vi.fn().mockRejectedValueOnce(lost).mockResolvedValue(false)
  await expect(save('a', neverArrives, { find })).rejects.toBe(lost)
  await expect(save('a')).rejects.toBe(lost)
  expect(sends).toHaveLength(1)
  await save('a')
  expect(sends).toHaveLength(2)
})

test.each([
  ['may have been carried out hears that', 'unsure', '服务器繁忙，请稍后重试！'],
  ['was not carried out has given it up', undefined, '页面已关闭！'],
])('who leaves while a lost command is looked for that %s', async (_, found, told) => {
  const find = async () => {
    form.isOpen = false
    return found
  }
  await expect(save('a', isLost, { find })).rejects.toBe(lost)
  await expect(save('a')).rejects.toThrow(told)
  expect(sends).toHaveLength(1)
})

const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

test('an answer that hangs is not waited for once its command is known to be done', async () => {
  const done = vi.fn()
  void save('a', hangs).then(done)
  await wait(14)
  expect(done).not.toHaveBeenCalled()
  await wait(1)
  expect(done).toHaveBeenCalledWith({ outcome: 'done', result: 2 })
})

test.each<[string, object, () => void]>([
  ['was not done', { find: async () => undefined }, () => {}],
  ['may have been done', { find: async () => 'unsure' }, () => {}],
  ['was sent by who has signed out since', {}, () => (lxapp.operator = undefined)],
])('an answer that hangs is waited for where its command %s', async (_, more, meanwhile) => {
  const done = vi.fn()
  void save('a', hangs, more).then(done)
  meanwhile()
  await wait(60)
  expect(done).not.toHaveBeenCalled()
  expect(showConfirmDialog).not.toHaveBeenCalled()
})

test('how a command has ended is told to who has sent it, once they are back', async () => {
  const told = vi.fn()
  const signIn = async (id: number) => {
    lxapp.operator = { id }
    await lxapp.event.run(EVENT_CHECK_USER_AFTER)
    await wait(0)
  }
  const comes = new Promise<number>((resolve) => setTimeout(resolve, 10_000, 7))
  void save('answered', () => comes).then(told)
  void save('found', hangs, { kind: 'other' }).then(told)
  lxapp.operator = undefined
  await wait(20)
  await signIn(4)
  await wait(20)
  expect(told).not.toHaveBeenCalled()
  await signIn(3)
  expect(told.mock.calls.flat()).toEqual([
    { outcome: 'done', result: 7 },
    { outcome: 'done', result: 2 },
  ])
})

test('that the sign-in has expired is told at once', async () => {
  const expires = async () => {
    lxapp.operator = undefined
    throw new SignedOut()
  }
  await expect(save('a', expires)).rejects.toThrow(SignedOut)
})

test('what another page sends waits for the like that is on its way, and is to be chosen anew', async () => {
  const about = { target: 'note 1' }
  void save('a', hangs, about)
  form = new Form()
  const next = expect(save('a', answered, about)).rejects.toThrow(/^$/)
  await wait(15)
  await next
  expect(sends).toEqual(['a'])
  expect(await save('a', answered, about)).toEqual({ outcome: 'done', result: 3 })
})

test('who signs in meanwhile does not wait for what somebody else has sent', async () => {
  const about = { target: 'note 2' }
  void save('a', hangs, about)
  lxapp.operator = { id: 4 }
  expect(await save('a', answered, about)).toEqual({ outcome: 'done', result: 3 })
})

test('nothing is sent from figures that are older than what was added last', async () => {
  const from = (figures: object) => ({ target: 'note 3', basedOn: figures })
  const read = () => from(rememberRequestTime()({}))
  const [here, there] = [read(), read()]
  await expect(save('a', neverArrives, here)).rejects.toBe(lost)
  await expect(save('a', answered, there)).rejects.toThrow(Outdated)
  await expect(save('a', answered, from({}))).rejects.toThrow(Outdated)
  // Where it was sent from it is known, and looked for.
  expect(await save('a', answered, here)).toEqual({ outcome: 'done', result: 2 })
  await expect(save('a', answered, here)).rejects.toThrow(Outdated)
  expect(sends).toHaveLength(2)
})

test('a lost try is forgotten once there are new figures: what others have added looks just like it', async () => {
  const read = () => ({ target: 'note 4', basedOn: rememberRequestTime()({}) })
  await expect(save('a', neverArrives, read())).rejects.toBe(lost)
  write('a')
  expect(await save('a', answered, read())).toEqual({ outcome: 'done', result: 3 })
})

test('one look follows the other, and none the answer', async () => {
  const find = vi.fn().mockReturnValue(never)
  let tell = (_id: number) => {}
  const saving = save('a', () => new Promise((resolve) => (tell = resolve)), { find })
  await wait(60)
  expect(find).toHaveBeenCalledOnce()
  tell(7)
  expect(await saving).toEqual({ outcome: 'done', result: 7 })
  find.mockClear()
  await wait(60)
  expect(find).not.toHaveBeenCalled()
})
