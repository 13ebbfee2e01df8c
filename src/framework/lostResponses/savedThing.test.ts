import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Event } from '@/core/event'
import { NoAnswer, SignedOut } from '@/core/http'
import { lxapp } from '@/core/lxapp'
import { SavedThing, type RecordToSave } from './savedThing'

const lost = new NoAnswer('网络连接失败')
const refused = new Error('拒绝')
const confirmOverwrite = vi.fn()
const findEarlierResult = vi.fn((find: () => unknown) => find())

/** What the server has of the note, and what it was sent. */
let there: string | undefined
let sends: string[]
let looking: Promise<unknown> | undefined
/** What is on its way outlives a test: each has an operator of its own. */
let operator = 0

/** How a save goes. */
type Way = (text: string) => unknown
const write: Way = (text) => (there = text)
const isLost: Way = (text) => {
  write(text)
  throw lost
}
const never: Way = () => {
  throw lost
}
const refuse: Way = () => {
  throw refused
}
const after = (seconds: number, then: Way) => async (text: string) => {
  await new Promise((resolve) => setTimeout(resolve, seconds * 1000))
  return then(text)
}
/** A note that ends with "!" takes no change any more. */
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

/** A page with the note, opened as the server has it, or new. */
function openNote() {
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
      await looking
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
test.each<Case>([
  ['it never arrived: sent', 'a', ['b', never], undefined, 'b', 'done', ['b', 'b']],
  ['it was done: not sent again', 'a', ['b', isLost], undefined, 'b', 'done', ['b']],
  ['it was changed since: sent', 'a', ['b', isLost], undefined, 'c', 'done', ['b', 'c']],
  ['put back to what it was: sent', 'a', ['b', isLost], undefined, 'a', 'done', ['b', 'a']],
  ['unchanged when it was sent: sent', 'a', ['a', isLost], undefined, 'a', 'done', ['a', 'a']],
  ['changed by others: asked', 'a', ['b', isLost], 'x', 'b', '', ['b']],
  ['closed by it: not sent again', 'a', ['b!', isLost], undefined, 'b!', 'done', ['b!']],
  ['closed by it, and changed since: told', 'a', ['b!', isLost], undefined, 'c', 'late', ['b!']],
  ['closed by others: told', 'a', ['b', isLost], 'x!', 'b', CHANGED, ['b']],
  ['refused, then changed by others: asked', 'a', ['b', refuse], 'x', 'b', '', ['b']],
  ['new, and never arrived: sent', undefined, ['b', never], undefined, 'b', 'done', ['b', 'b']],
  ['new, and done: not sent again', undefined, ['b', isLost], undefined, 'b', 'done', ['b']],
  ['new, and changed since: sent', undefined, ['b', isLost], undefined, 'c', 'done', ['b', 'c']],
])('a save without an answer: %s', async (what, opened, [text, how], others, next, end, sent) => {
  there = opened
  const save = openNote()
  await save(text, how)
  there = others ?? there
  expect(await save(next)).toBe(end)
  expect(sends).toEqual(sent)
  expect(there).toBe(others ?? next.replace('c', end === 'late' ? 'b!' : 'c'))
  expect(confirmOverwrite).toHaveBeenCalledTimes(what.includes('asked') ? 1 : 0)
})

test('what others have written is replaced where the operator says so, and only then', async () => {
  there = 'a'
  const save = openNote()
  there = 'x'
  confirmOverwrite.mockResolvedValueOnce(true)
  expect(await save('b', refuse)).toBe('拒绝')
  expect(await save('b')).toBe('')
  expect([confirmOverwrite.mock.calls, there]).toEqual([[[OTHERS], [OTHERS]], 'x'])
})

const comesFirst: Way = (text) => {
  write(text)
  throw refused
}
test('a save that is refused as the one before has come late ends as that one', async () => {
  const save = openNote()
  await save('b!', never)
  expect(await save('b!', comesFirst)).toBe('done')
  expect(sends).toEqual(['b!', 'b!'])
})

test('a new note is done where the browser has sent it twice, and the second was refused', async () => {
  const save = openNote()
  expect(await save('b', refuse)).toBe('拒绝')
  expect(await save('b', comesFirst)).toBe('done')
  expect(save.keyOf()).toBe('note1')
})

test('so is a change of one that was there', async () => {
  there = 'a'
  const save = openNote()
  expect(await save('b!', refuse)).toBe('拒绝')
  expect(await save('b!', comesFirst)).toBe('done')
})

test('a save whose sign-in had expired was not done, and nobody is asked about it', async () => {
  const save = openNote()
  const expires: Way = () => {
    throw new SignedOut()
  }
  await save('b', expires)
  expect(await save('b')).toBe('done')
  expect(findEarlierResult).not.toHaveBeenCalled()
})

const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

test('a refusal is told though the look that follows it is not answered, and the next save works', async () => {
  const save = openNote()
  looking = new Promise(() => {})
  const refusal = save('b', refuse)
  await wait(5)
  expect(await refusal).toBe('拒绝')
  expect(await save('b')).toBe('done')
})

test('a save waits for the one before, also from a page that was left, and knows it as its own', async () => {
  there = 'a'
  const first = openNote()('b', after(18, write))
  confirmOverwrite.mockResolvedValueOnce(true)
  const next = openNote()('c')
  await wait(17)
  expect(sends).toEqual(['b'])
  await wait(1)
  expect([await first, await next, there]).toEqual(['done', 'done', 'c'])
  // It has not shown what is replaced.
  expect(confirmOverwrite.mock.calls).toEqual([['此便条打开后，上次提交才保存成功']])
})

test('a save gives up after 20 seconds where the one before is still on its way', async () => {
  there = 'a'
  void openNote()('b', after(100, write))
  const next = openNote()('c')
  await wait(20)
  expect(await next).toBe('上次提交尚未完成，请稍后再试！')
  // Somebody else knows nothing of it.
  lxapp.operator = { id: ++operator }
  expect(await openNote()('d')).toBe('done')
})

test('an answer that comes while the note is looked for is the only one that counts', async () => {
  const save = openNote()
  const saving = save('b', after(20, write))
  looking = after(25, write)('b')
  await wait(25)
  expect([await saving, save.keyOf()]).toEqual(['done', ''])
})

test('a save whose answer hangs ends once it is there, but not where that was there before', async () => {
  there = 'a'
  const ended = vi.fn()
  const hangs = (text: string) => {
    write(text)
    return new Promise(() => {})
  }
  void openNote()('a', hangs).then(ended)
  await wait(60)
  expect(ended).not.toHaveBeenCalled()
  lxapp.operator = { id: ++operator }
  void openNote()('b', hangs).then(ended)
  await wait(15)
  expect(ended).toHaveBeenCalledWith('done')
})
