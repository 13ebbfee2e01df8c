/**
 * Saves a record, neither twice nor over the changes of others, although a response can get lost.
 *
 * Saving the same content twice does no harm, but overwriting the changes of others does. So an existing record is read
 * before each save:
 * - If it has the content of an unconfirmed save, and this is what is to be saved, nothing has to be sent.
 * - If it has a content that this page has loaded or sent (`knownContents`), nobody else has changed it. It is sent.
 * - Otherwise the changes of others are merged, or the user is asked whether to overwrite them.
 * - If somebody has closed it (e.g. posted the bill), the save fails.
 *
 * A new record is sent at once. If there is no response, the next save first looks for it on the server
 * (`findCreated`). Saves of the same record run one after another, even if they come from different pages.
 */

import { markRaw } from 'vue'
import { awaitResult, currentUserKey, type LookupResult } from '@/core/awaitResult'
import { NoAnswer, SignedOut, SilentStop } from '@/core/http'
import { withTimeout, failAfterTimeout } from '@/core/platform/timeout'
import type { Form } from '../form'
import { resultOfEarlierAttempt, type Outcome } from './lostCommands'

/**
 * How to read, compare and save one record. A record is always saved as a whole, and others may change it on their
 * phones meanwhile.
 */
export interface RecordToSave<Content, Sent extends Content = Content> {
  /** What the user calls such a record, for messages. */
  name: string
  /** Identifies the record; empty while it is new. */
  key: () => string
  /** The content to be saved. */
  content: () => Sent
  /** Loads the content from the server. */
  read: () => Promise<Content>
  /** Only its owner can change the record, so it does not have to be read before each save. */
  isPrivate?: boolean
  /** Whether a content, from the server or sent earlier, is the same as the sent one. */
  matches: (onServer: Content, sent: Content) => boolean
  /** Whether the record can no longer be changed, e.g. because it was posted. */
  isClosed?: (onServer: Content) => boolean
  /**
   * Adds the changes of others to the content to be saved, and shows them. Without this method, the user is asked
   * whether to overwrite them.
   */
  merge?: (onServer: Content) => void
  /**
   * Looks for a new record after a save without a response. Returns a function that takes over the key of the found
   * record.
   */
  findCreated: (sent: Sent) => Promise<LookupResult<() => unknown>>
  /**
   * Gives a new record another number. Called before it is sent again although the first attempt may have created it.
   */
  renumber?: () => Promise<unknown>
  send: (content: Sent) => Promise<unknown>
}

type SaveOutcome = Outcome<unknown>['outcome']

/** How long a save waits for an earlier save of the same record. */
const EARLIER_SAVE_TIMEOUT = 20_000

/** How long we look whether a refused save was carried out after all, before the refusal is shown. */
const REFUSAL_CHECK_TIMEOUT = 5_000

/** The running saves of each record, also from pages that were left, and the contents they have sent. */
const runningSaves = new Map<string, { unconfirmed: unknown[]; finished: Promise<unknown> }>()
/** The key of a record in `runningSaves`. Each user has saves of their own. */
const runningSaveKey = (recordKey: string) => `${currentUserKey()} ${recordKey}`

/** If a lookup has found a new record, it returns a function that takes over the record's key. Calls this function. */
const takeOverKey = (found: unknown) => {
  if (typeof found === 'function') found()
}

const removeFrom = <Item>(list: Item[], item: Item) => list.splice(list.indexOf(item), 1)

/**
 * Whether a record was saved although the server has refused it. If the connection breaks, browsers repeat a request by
 * themselves: the first one may have saved the record, and only the second was refused.
 */
async function wasSavedAnyway(find: () => Promise<unknown>) {
  const found = await withTimeout(find(), REFUSAL_CHECK_TIMEOUT).catch(() => {})
  if (!found || found === 'unsure') return false
  takeOverKey(found)
  return true
}

/** A record that is open on a page: what the page knows about its content on the server, and how it is saved. */
export class SavedThing<Content, Sent extends Content = Content> {
  /** The content on the server, as far as this page knows; undefined for a new record. */
  _serverContent?: Content
  /** The content that the page has loaded, and everything it has sent since then. */
  knownContents: Content[] = []
  /** What was sent without a response since the last successful save, also by pages that were left. */
  _unconfirmed: Sent[]

  /**
   * Must be called before the record is loaded: a save that is running then may or may not be part of the loaded
   * content.
   */
  constructor(
    readonly form: Pick<Form, 'findEarlierResult' | 'confirmOverwrite'>,
    key = '',
  ) {
    markRaw(this)
    this._unconfirmed = (runningSaves.get(runningSaveKey(key))?.unconfirmed ?? []) as Sent[]
  }

  /** Call when the record was loaded and is shown. */
  setServerContent(content: Content) {
    this._serverContent = content
    this.knownContents = [content]
  }

  /** Saves the record, unless an earlier attempt has already done so. */
  async save(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const mayBeCreated = !record.key() && this._unconfirmed.length > 0
    if (mayBeCreated) {
      const found = await this.form.findEarlierResult(() => this._findCreated(record))
      if (found === 'unsure') return found
      if (found === 'again') await record.renumber?.()
    }
    // A new record that was found on the server has its key by now.
    const exists = !!record.key()
    return exists ? this._saveInOrder(record) : this._send(record)
  }

  /**
   * Looks for the new record after a save without a response. Only the last attempt can be missing: the ones before
   * were looked for when it was sent.
   */
  async _findCreated(record: RecordToSave<Content, Sent>) {
    this._unconfirmed = this._unconfirmed.slice(-1)
    const found = await record.findCreated(this._unconfirmed[0])
    takeOverKey(found)
    return found
  }

  /**
   * Saves after all running saves of the same record, also those of other pages. Otherwise an older save could
   * overwrite a newer one.
   */
  _saveInOrder(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const key = runningSaveKey(record.key())
    const earlier = runningSaves.get(key)
    // All pages that save this record share one list of unconfirmed contents.
    if (earlier && earlier.unconfirmed !== this._unconfirmed) {
      earlier.unconfirmed.push(...this._unconfirmed)
      this._unconfirmed = earlier.unconfirmed as Sent[]
    }
    const outcome = this._checkAndSend(record, earlier?.finished)
    const running = {
      unconfirmed: this._unconfirmed,
      finished: Promise.allSettled([earlier?.finished, outcome]),
    }
    runningSaves.set(key, running)
    void running.finished.then(() => {
      if (runningSaves.get(key) === running) runningSaves.delete(key)
    })
    return outcome
  }

  /** Reads the record before it is sent, so that no changes of others are overwritten without a question. */
  async _checkAndSend(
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

  /**
   * Asks whether to overwrite a content that this page does not know. It comes from somebody else, or from an earlier
   * save that arrived after the page was opened.
   */
  async _confirmOverwrite({ name, matches }: RecordToSave<Content, Sent>, onServer: Content) {
    const isOwn = this._unconfirmed.some((own) => matches(onServer, own))
    const reason = isOwn ? `此${name}打开后，上次提交才保存成功` : `此${name}已被他人修改`
    if (!(await this.form.confirmOverwrite(reason))) throw new SilentStop()
  }

  /**
   * Whether an unconfirmed save has already made `next` unnecessary, judged by the content on the server. Returns
   * undefined if `next` can be sent.
   */
  _earlierOutcome(
    record: RecordToSave<Content, Sent>,
    onServer: Content,
    next = record.content(),
  ): SaveOutcome | undefined {
    const { matches, isClosed } = record
    const saved = this._unconfirmed.filter((sent) => matches(onServer, sent)).at(-1)
    if (!saved) return
    // If the server still has the content we last knew, a match with an unconfirmed save proves nothing: the record may
    // simply be unchanged.
    const mayBeUnchanged = this._serverContent && matches(onServer, this._serverContent)
    if (mayBeUnchanged) return
    // Equal contents match in both directions: `matches` may ignore fields that are empty in its second argument.
    const hasSavedNext = matches(saved, next) && matches(next, saved)
    if (hasSavedNext) return 'done'
    if (isClosed?.(onServer)) return 'late'
  }

  async _send(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const content = record.content()
    const findSaved = () => this._findSaved(record, content)
    this.knownContents.push(content)
    this._unconfirmed.push(content)
    try {
      // The response itself is dropped: only a lookup returns a function for `takeOverKey`.
      const request = record.send(content).then(() => undefined)
      takeOverKey(await awaitResult<unknown>(request, findSaved))
    } catch (error) {
      // Without a response, the content stays unconfirmed.
      if (error instanceof NoAnswer) throw error
      // If there are earlier attempts, `_outcomeOfRefusal` looks for those instead.
      const isOnlyAttempt = this._unconfirmed.length === 1
      const mayBeSaved = isOnlyAttempt && !(error instanceof SignedOut)
      const isSaved = mayBeSaved && (await wasSavedAnyway(findSaved))
      if (!isSaved) return this._outcomeOfRefusal(record, content, error as Error)
    }
    this.setServerContent(content)
    this._unconfirmed = []
    return 'done'
  }

  /** Looks whether the server has saved this content. Returns what `findCreated` returns if the record is new. */
  async _findSaved(record: RecordToSave<Content, Sent>, content: Sent) {
    if (!record.key()) return record.findCreated(content)
    const onServer = await record.read()
    return this._earlierOutcome(record, onServer, content) === 'done'
  }

  /** Forgets a refused content. Throws the refusal, unless it turns out that an earlier attempt was successful. */
  _outcomeOfRefusal(record: RecordToSave<Content, Sent>, content: Sent, refusal: Error) {
    removeFrom(this.knownContents, content)
    removeFrom(this._unconfirmed, content)
    if (refusal instanceof SignedOut || !this._unconfirmed.length) throw refusal
    return resultOfEarlierAttempt(refusal, () => this._lookUpEarlierOutcome(record))
  }

  async _lookUpEarlierOutcome(
    record: RecordToSave<Content, Sent>,
  ): Promise<SaveOutcome | undefined> {
    const found = record.key() || (await this._findCreated(record))
    if (found === 'unsure') return found
    if (found) return this._earlierOutcome(record, await record.read())
  }
}
