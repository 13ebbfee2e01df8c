import { markRaw } from 'vue'
import { awaitResult, currentUserKey, type LookupResult } from '@/core/awaitResult'
import { NoAnswer, SignedOut } from '@/core/http'
import { withTimeout, failAfterTimeout } from '@/core/platform/timeout'
import type { Form } from '../form'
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
  matches: (there: Content, sent: Content) => boolean
  /** Whether it takes no change any more. */
  isClosed?: (there: Content) => boolean
  /** Takes in what others have written, and has it seen. Where that can't be done, the operator is asked. */
  merge?: (there: Content) => void
  /** Looks for a new one that was sent without an answer; what it answers gives the thing its key. */
  findCreated: (sent: Sent) => Promise<LookupResult<() => unknown>>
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
const runningSaves = new Map<string, { unconfirmed: unknown[]; finished: Promise<unknown> }>()
const userKeyOf = (key: string) => `${currentUserKey()} ${key}`

/** What a thing has said here. What else it says on the server others have written: that is not written over unasked. */
export class SavedThing<Content, Sent extends Content = Content> {
  /** As it was on the server when that was known last; nothing of a new one. */
  _serverContent?: Content
  /** What this page has shown, and what it has sent since then. */
  knownContents: Content[] = []
  /** What was sent since the last answer, also from pages that were left. */
  _unconfirmed: Sent[]

  /** Begins before the thing is asked for: what is on its way then may be in the answer, or not yet. */
  constructor(
    readonly form: Pick<Form, 'findEarlierResult' | 'confirmOverwrite'>,
    key = '',
  ) {
    markRaw(this)
    this._unconfirmed = (runningSaves.get(userKeyOf(key))?.unconfirmed ?? []) as Sent[]
  }

  /** It has come from the server, and its page shows it. */
  setServerContent(content: Content) {
    this._serverContent = content
    this.knownContents = [content]
  }

  /** Saves it, unless a try before has done that. */
  async save(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    if (!record.key() && this._unconfirmed.length) {
      const found = await this.form.findEarlierResult(() => this._findCreated(record))
      if (found === 'unsure') return found
      if (found === 'again') await record.renumber?.()
    }
    return record.key() ? this._saveInOrder(record) : this._send(record)
  }

  /** Looks for a new one whose save was not answered. The tries before the last were looked for then. */
  async _findCreated(record: RecordToSave<Content, Sent>) {
    this._unconfirmed = this._unconfirmed.slice(-1)
    const found = await record.findCreated(this._unconfirmed[0])
    if (typeof found === 'function') found()
    return found
  }

  /** An older save must not overtake a newer one: one follows the other, whichever page they are from. */
  _saveInOrder(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const key = userKeyOf(record.key())
    const earlier = runningSaves.get(key)
    if (earlier && earlier.unconfirmed !== this._unconfirmed) {
      earlier.unconfirmed.push(...this._unconfirmed)
      this._unconfirmed = earlier.unconfirmed as Sent[]
    }
    const outcome = this._sendUnlessChanged(record, earlier?.finished)
    const running = {
      unconfirmed: this._unconfirmed,
      finished: Promise.allSettled([earlier?.finished, outcome]),
    }
    runningSaves.set(key, running)
    void running.finished.then(() => runningSaves.get(key) === running && runningSaves.delete(key))
    return outcome
  }

  async _sendUnlessChanged(
    record: RecordToSave<Content, Sent>,
    earlierSaves?: Promise<unknown>,
  ): Promise<SaveOutcome> {
    if (earlierSaves)
      await failAfterTimeout(earlierSaves, EARLIER_SAVE_TIMEOUT, '上次提交尚未完成，请稍后再试！')
    if (record.isPrivate && !this._unconfirmed.length) return this._send(record)
    const onServer = await record.read()
    const outcome = this._earlierOutcome(record, onServer)
    if (outcome) return outcome
    const isKnown = this.knownContents.some((own) => record.matches(onServer, own))
    if (!isKnown && record.isClosed?.(onServer)) throw new Error(`此${record.name}已被他人修改！`)
    if (record.merge) record.merge(onServer)
    else if (!isKnown) await this._confirmOverwrite(record, onServer)
    this._serverContent = onServer
    return this._send(record)
  }

  /** What the page has never said is not written over unasked: others have written it, or a page that was left. */
  async _confirmOverwrite({ name, matches: says }: RecordToSave<Content, Sent>, onServer: Content) {
    const isOwn = this._unconfirmed.some((own) => says(onServer, own))
    const reason = isOwn ? `此${name}打开后，上次提交才保存成功` : `此${name}已被他人修改`
    // What is there stays, and there is nothing to tell.
    if (!(await this.form.confirmOverwrite(reason))) throw new Error('')
  }

  /** What a try has made of what is to be sent now; nothing where that can still be sent. */
  _earlierOutcome(
    record: RecordToSave<Content, Sent>,
    onServer: Content,
    next = record.content(),
  ): SaveOutcome | undefined {
    const { matches: says, isClosed } = record
    const saved = this._unconfirmed.filter((sent) => says(onServer, sent)).at(-1)
    // What was there before tells nothing about any try.
    if (!saved || (this._serverContent && says(onServer, this._serverContent))) return
    if (says(saved, next) && says(next, saved)) return 'done'
    if (isClosed?.(onServer)) return 'late'
  }

  async _send(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const content = record.content()
    const isSaved = async () =>
      this._earlierOutcome(record, await record.read(), content) === 'done'
    const find = () => (record.key() ? isSaved() : record.findCreated(content))
    for (const list of [this.knownContents, this._unconfirmed]) list.push(content)
    try {
      const request = record.send(content).then(() => {})
      const found = await awaitResult<unknown>(request, find)
      if (typeof found === 'function') found()
    } catch (error) {
      if (error instanceof NoAnswer) throw error
      // Browsers send anew by themselves where a connection ends: it may have been saved though it was refused.
      const isOnlyAttempt = this._unconfirmed.length === 1 && !(error instanceof SignedOut)
      const found =
        isOnlyAttempt && (await withTimeout(find(), REFUSAL_CHECK_TIMEOUT).catch(() => {}))
      if (!found || found === 'unsure') {
        for (const list of [this.knownContents, this._unconfirmed])
          list.splice(list.indexOf(content), 1)
        if (error instanceof SignedOut || !this._unconfirmed.length) throw error
        return resultOfEarlierAttempt(error as Error, () => this._lookUpEarlierOutcome(record))
      }
      if (typeof found === 'function') found()
    }
    this.setServerContent(content)
    this._unconfirmed = []
    return 'done'
  }

  async _lookUpEarlierOutcome(
    record: RecordToSave<Content, Sent>,
  ): Promise<SaveOutcome | undefined> {
    const found = record.key() || (await this._findCreated(record))
    if (found === 'unsure') return found
    if (found) return this._earlierOutcome(record, await record.read())
  }
}
