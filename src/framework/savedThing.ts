import { markRaw } from 'vue'
import { awaitResult, currentUserKey, type LookupResult } from '@/core/answerOf'
import { NoAnswer, SignedOut } from '@/core/http'
import { withTimeout, failAfterTimeout } from '@/core/platform/atMost'
import type { Form } from './form'
import { resultOfEarlierAttempt, type Outcome } from './lostCommands'

/** Something that is saved as a whole, and may be changed on other phones meanwhile. */
export interface RecordToSave<Content, Sent extends Content = Content> {
  /** What the operator reads it called. */
  name: string
  /** Which one it is; nothing while it is new. */
  key: () => string
  /** What it is to say. */
  content: () => Sent
  /** What it says on the server. */
  read: () => Promise<Content>
  /** Only its owner changes it: it is not read before each save. */
  isPrivate?: boolean
  /** Whether what is there, or was sent, says just what was sent. */
  says: (there: Content, sent: Content) => boolean
  /** Whether it takes no change any more. */
  isClosed?: (there: Content) => boolean
  /** Takes in what others have written, and has it seen. Where that can't be done, the operator is asked. */
  merge?: (there: Content) => void
  /** Looks for a new one that was sent without an answer; what it answers gives the thing its key. */
  find: (sent: Sent) => Promise<LookupResult<() => unknown>>
  /** The operator has a new one sent again though it may be there: it must not have the same number. */
  renumber?: () => Promise<unknown>
  send: (content: Sent) => Promise<unknown>
}

type SaveOutcome = Outcome<unknown>['outcome']

/** How long a save waits for the one before, which it must not overtake. */
const EARLIER_SAVE_TIMEOUT = 20_000

/** How long a refusal waits until it is told, while it is looked whether it was saved all the same. */
const REFUSAL_CHECK_TIMEOUT = 5_000

/** What is being saved, also from pages that were left, and all that was sent of it. */
const runningSaves = new Map<string, { tries: unknown[]; end: Promise<unknown> }>()
const userKeyOf = (key: string) => `${currentUserKey()} ${key}`

/** What a thing has said here. What else it says on the server others have written: that is not written over unasked. */
export class SavedThing<Content, Sent extends Content = Content> {
  /** As it was on the server when that was known last; nothing of a new one. */
  _there?: Content
  /** What this page has shown, and what it has sent since then. */
  said: Content[] = []
  /** What was sent since the last answer, also from pages that were left. */
  _tries: Sent[]

  /** Begins before the thing is asked for: what is on its way then may be in the answer, or not yet. */
  constructor(
    readonly form: Pick<Form, 'lookFor' | 'mayReplace'>,
    key = '',
  ) {
    markRaw(this)
    this._tries = (runningSaves.get(userKeyOf(key))?.tries ?? []) as Sent[]
  }

  /** It has come from the server, and its page shows it. */
  see(content: Content) {
    this._there = content
    this.said = [content]
  }

  /** Saves it, unless a try before has done that. */
  async save(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    if (!record.key() && this._tries.length) {
      const found = await this.form.lookFor(() => this._find(record))
      if (found === 'unsure') return found
      if (found === 'again') await record.renumber?.()
    }
    return record.key() ? this._inTurn(record) : this._send(record)
  }

  /** Looks for a new one whose save was not answered. The tries before the last were looked for then. */
  async _find(record: RecordToSave<Content, Sent>) {
    this._tries = this._tries.slice(-1)
    const found = await record.find(this._tries[0])
    if (typeof found === 'function') found()
    return found
  }

  /** An older save must not overtake a newer one: one follows the other, whichever page they are from. */
  _inTurn(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const key = userKeyOf(record.key())
    const earlier = runningSaves.get(key)
    if (earlier && earlier.tries !== this._tries) {
      earlier.tries.push(...this._tries)
      this._tries = earlier.tries as Sent[]
    }
    const outcome = this._replace(record, earlier?.end)
    const running = { tries: this._tries, end: Promise.allSettled([earlier?.end, outcome]) }
    runningSaves.set(key, running)
    void running.end.then(() => runningSaves.get(key) === running && runningSaves.delete(key))
    return outcome
  }

  async _replace(
    record: RecordToSave<Content, Sent>,
    earlierSaves?: Promise<unknown>,
  ): Promise<SaveOutcome> {
    if (earlierSaves)
      await failAfterTimeout(earlierSaves, EARLIER_SAVE_TIMEOUT, '上次提交尚未完成，请稍后再试！')
    if (record.isPrivate && !this._tries.length) return this._send(record)
    const onServer = await record.read()
    const outcome = this._endOf(record, onServer)
    if (outcome) return outcome
    const isKnown = this.said.some((own) => record.says(onServer, own))
    if (!isKnown && record.isClosed?.(onServer)) throw new Error(`此${record.name}已被他人修改！`)
    if (record.merge) record.merge(onServer)
    else if (!isKnown) await this._askFirst(record, onServer)
    this._there = onServer
    return this._send(record)
  }

  /** What the page has never said is not written over unasked: others have written it, or a page that was left. */
  async _askFirst({ name, says }: RecordToSave<Content, Sent>, onServer: Content) {
    const isOwn = this._tries.some((own) => says(onServer, own))
    const reason = isOwn ? `此${name}打开后，上次提交才保存成功` : `此${name}已被他人修改`
    // What is there stays, and there is nothing to tell.
    if (!(await this.form.mayReplace(reason))) throw new Error('')
  }

  /** What a try has made of what is to be sent now; nothing where that can still be sent. */
  _endOf(
    record: RecordToSave<Content, Sent>,
    onServer: Content,
    next = record.content(),
  ): SaveOutcome | undefined {
    const { says, isClosed } = record
    const saved = this._tries.filter((sent) => says(onServer, sent)).at(-1)
    // What was there before tells nothing about any try.
    if (!saved || (this._there && says(onServer, this._there))) return
    if (says(saved, next) && says(next, saved)) return 'done'
    if (isClosed?.(onServer)) return 'late'
  }

  async _send(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const content = record.content()
    const isSaved = async () => this._endOf(record, await record.read(), content) === 'done'
    const find = () => (record.key() ? isSaved() : record.find(content))
    for (const list of [this.said, this._tries]) list.push(content)
    try {
      const request = record.send(content).then(() => {})
      const found = await awaitResult<unknown>(request, find)
      if (typeof found === 'function') found()
    } catch (error) {
      if (error instanceof NoAnswer) throw error
      // Browsers send anew by themselves where a connection ends: it may have been saved though it was refused.
      const isOnlyAttempt = this._tries.length === 1 && !(error instanceof SignedOut)
      const found =
        isOnlyAttempt && (await withTimeout(find(), REFUSAL_CHECK_TIMEOUT).catch(() => {}))
      if (!found || found === 'unsure') {
        for (const list of [this.said, this._tries]) list.splice(list.indexOf(content), 1)
        if (error instanceof SignedOut || !this._tries.length) throw error
        return resultOfEarlierAttempt(error as Error, () => this._lookAgain(record))
      }
      if (typeof found === 'function') found()
    }
    this.see(content)
    this._tries = []
    return 'done'
  }

  async _lookAgain(record: RecordToSave<Content, Sent>): Promise<SaveOutcome | undefined> {
    const found = record.key() || (await this._find(record))
    if (found === 'unsure') return found
    if (found) return this._endOf(record, await record.read())
  }
}
