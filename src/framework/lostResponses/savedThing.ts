/**
 * Saves records although a response can get lost: a new record is not created twice, and the changes of other people
 * are not overwritten unnoticed.
 *
 * Before each save of an existing record, the client loads the server's version of it. There are four cases:
 * - An unconfirmed save (sent, but no response arrived) has already saved the same content: nothing has to be sent.
 * - The page has loaded or sent this version itself (`knownContents`): nobody else has changed it, so the save is sent.
 * - Somebody else has changed the record: the changes are merged, or the user is asked whether to overwrite them.
 * - Somebody else has changed and closed the record (e.g. posted the bill): the save fails.
 *
 * A new record is sent at once. If no response arrives, the next save first looks for the record on the server
 * (`findCreated`). Saves of the same record run one after another, even if they come from different pages.
 */

import { markRaw } from 'vue'
import { awaitResult, currentUserKey, type LookupResult } from '@/core/awaitResult'
import { NoAnswer, SignedOut, SilentStop } from '@/core/http'
import { withTimeout, failAfterTimeout } from '@/core/platform/timeout'
import type { Form } from '../form'
import { findResultAfterRefusal, type Outcome } from './lostCommands'

/**
 * How to read, compare and save one record. A record is always saved as a whole, and others may change it on their
 * phones meanwhile.
 */
export interface RecordToSave<Content, Sent extends Content = Content> {
  /** The word for such a record in messages to the user. */
  name: string
  /** Identifies the record; empty while it is new. */
  key: () => string
  content: () => Sent
  /** Loads the server's version of the record. */
  read: () => Promise<Content>
  /** Whether nobody else can change the record. Then it does not have to be read before each save. */
  isPrivate?: boolean
  /**
   * Whether the server's version of the record is the same as the sent one. Fields that are empty in `sent` may differ,
   * because the server can fill them in.
   */
  matches: (onServer: Content, sent: Content) => boolean
  /** Whether the record can no longer be changed, e.g. a bill that was entered in the books. */
  isClosed?: (onServer: Content) => boolean
  /**
   * Adds the changes that other users have saved meanwhile to the record on the page. Without this method, the user is
   * asked whether to overwrite these changes.
   */
  merge?: (onServer: Content) => void
  /**
   * Looks whether the server has created the new record although no response arrived. If so, returns a function that
   * gives the record on the page its id from the server. Then the next save changes this record instead of creating
   * another one.
   */
  findCreated: (sent: Sent) => Promise<LookupResult<() => unknown>>
  /**
   * Gives a new record another number, e.g. a bill number. Called before the record is sent again. If the first attempt
   * has created it after all, there are two records, and they must not have the same number.
   */
  renumber?: () => Promise<unknown>
  send: (content: Sent) => Promise<unknown>
}

type SaveOutcome = Outcome<unknown>['outcome']

/** How long a save waits for an earlier save of the same record (ms). After this time, the new save fails. */
const EARLIER_SAVE_TIMEOUT = 20_000

/**
 * After the server has refused a save, the client checks whether an earlier request has saved the record. If this takes
 * longer than this time (ms), the user sees the refusal.
 */
const REFUSAL_CHECK_TIMEOUT = 5_000

/** The running saves of one record, also those of pages that the user has left. */
interface RunningSaves {
  /** The versions of the record that were sent and have no response yet. */
  unconfirmed: unknown[]
  /** Resolves when all these saves have ended. */
  finished: Promise<unknown>
}

const runningSaves = new Map<string, RunningSaves>()
/** The key of a record in `runningSaves`. It contains the user, as another one may sign in while a save is running. */
const runningSaveKey = (recordKey: string) => `${currentUserKey()} ${recordKey}`

/**
 * Gives a new record on the page its id if a lookup has found the record on the server. `findCreated` then returns a
 * function that does this. All other results of a lookup are ignored.
 */
const assignFoundId = (found: unknown) => {
  if (typeof found === 'function') found()
}

const removeFrom = <Item>(list: Item[], item: Item) => list.splice(list.indexOf(item), 1)

/**
 * Called after the server has refused a save. If the connection breaks, the browser can send a request twice by itself.
 * Then the first request saves the record, and the server refuses only the second one. Returns whether this has
 * happened.
 */
async function wasSavedDespiteRefusal(find: () => Promise<unknown>) {
  const found = await withTimeout(find(), REFUSAL_CHECK_TIMEOUT).catch(() => {})
  if (!found || found === 'unsure') return false
  assignFoundId(found)
  return true
}

/** Saves a record that is open on a page, and remembers which versions of it the server may have. */
export class SavedThing<Content, Sent extends Content = Content> {
  /** The server's version of the record, as far as this page knows; undefined for a new record. */
  _serverContent?: Content
  /**
   * The version of the record that the page has loaded, and all versions it has sent since then. If the server has none
   * of these, somebody else has changed the record.
   */
  knownContents: Content[] = []
  /**
   * The versions that were sent since the last successful save and got no response. The server may have saved them.
   * This includes versions that other pages have sent, also pages that are closed now.
   */
  _unconfirmed: Sent[]

  /**
   * Create this object before loading the record. Saves that are running at this moment count as unconfirmed, because
   * the loaded record may or may not contain their changes.
   */
  constructor(
    readonly form: Pick<Form, 'findEarlierResult' | 'confirmOverwrite'>,
    key = '',
  ) {
    markRaw(this)
    this._unconfirmed = (runningSaves.get(runningSaveKey(key))?.unconfirmed ?? []) as Sent[]
  }

  /**
   * Remembers what the server has, to recognise changes by others before the next save. Must be called when the page
   * shows the loaded record.
   */
  setServerContent(content: Content) {
    this._serverContent = content
    this.knownContents = [content]
  }

  /** Saves the record, unless an earlier attempt has already done so. */
  async save(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const mayBeCreated = !record.key() && this._unconfirmed.length > 0
    if (mayBeCreated) {
      const found = await this.form.findEarlierResult(() => this._findCreated(record))
      // 'unsure': the user does not want to send the record again. 'again': the user does.
      if (found === 'unsure') return found
      if (found === 'again') await record.renumber?.()
    }
    // If the lookup has found the new record on the server, the record has a key now.
    const exists = !!record.key()
    return exists ? this._queueSave(record) : this._send(record)
  }

  /**
   * Looks whether an unconfirmed save has created the new record. If so, the record on the page gets its id.
   *
   * Only the last unconfirmed save is still unchecked, because the client looks for each one before it sends the next.
   */
  async _findCreated(record: RecordToSave<Content, Sent>) {
    const lastSent = this._unconfirmed.at(-1)!
    this._unconfirmed = [lastSent]
    const found = await record.findCreated(lastSent)
    assignFoundId(found)
    return found
  }

  /**
   * Waits until all running saves of the same record have ended, also those of other pages, and then saves it.
   * Otherwise an older save could overwrite a newer one.
   */
  _queueSave(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const key = runningSaveKey(record.key())
    const earlierSaves = runningSaves.get(key)
    if (earlierSaves) this._shareUnconfirmedWith(earlierSaves)
    const outcome = this._checkAndSend(record, earlierSaves?.finished)
    const allSaves = {
      unconfirmed: this._unconfirmed,
      finished: Promise.allSettled([earlierSaves?.finished, outcome]),
    }
    runningSaves.set(key, allSaves)
    void allSaves.finished.then(() => {
      const isLastSave = runningSaves.get(key) === allSaves
      if (isLastSave) runningSaves.delete(key)
    })
    return outcome
  }

  /**
   * If another page is already saving this record, both pages use one list of unconfirmed versions from now on. So each
   * page recognises the saves of the other.
   */
  _shareUnconfirmedWith(earlierSaves: RunningSaves) {
    const sharedList = earlierSaves.unconfirmed
    if (sharedList === this._unconfirmed) return
    sharedList.push(...this._unconfirmed)
    this._unconfirmed = sharedList as Sent[]
  }

  /**
   * Before saving, checks whether others have changed the record on the server. So their changes are not lost
   * unnoticed.
   */
  async _checkAndSend(
    record: RecordToSave<Content, Sent>,
    earlierSaves?: Promise<unknown>,
  ): Promise<SaveOutcome> {
    if (earlierSaves)
      await failAfterTimeout(earlierSaves, EARLIER_SAVE_TIMEOUT, '上次提交尚未完成，请稍后再试！')
    const isCertainlyUnchanged = record.isPrivate && !this._unconfirmed.length
    if (isCertainlyUnchanged) return this._send(record)

    const onServer = await record.read()
    const outcome = this._earlierOutcome(record, onServer)
    if (outcome) return outcome

    const isKnown = this.knownContents.some((own) => record.matches(onServer, own))
    const isClosedByOthers = !isKnown && record.isClosed?.(onServer)
    if (isClosedByOthers) throw new Error(`此${record.name}已被他人修改！`)
    if (record.merge) record.merge(onServer)
    else if (!isKnown) await this._confirmOverwrite(record, onServer)
    this._serverContent = onServer
    return this._send(record)
  }

  /**
   * Asks whether to overwrite a version of the record that this page has neither loaded nor sent. Somebody else has
   * saved it, or an earlier save by the same user has reached the server late.
   */
  async _confirmOverwrite({ name, matches }: RecordToSave<Content, Sent>, onServer: Content) {
    const isOwnSave = this._unconfirmed.some((own) => matches(onServer, own))
    const reason = isOwnSave ? `此${name}打开后，上次提交才保存成功` : `此${name}已被他人修改`
    const isAccepted = await this.form.confirmOverwrite(reason)
    if (!isAccepted) throw new SilentStop()
  }

  /**
   * Checks whether an unconfirmed save was carried out, before `next` is saved. Returns
   * - 'done' if it has saved the same as `next`,
   * - 'late' if it has saved something else and has made the record final (e.g. posted the bill), so that `next` can no
   *   longer be saved,
   * - undefined if `next` can be sent.
   */
  _earlierOutcome(
    record: RecordToSave<Content, Sent>,
    onServer: Content,
    next = record.content(),
  ): SaveOutcome | undefined {
    const { matches, isClosed } = record
    const saved = this._unconfirmed.filter((sent) => matches(onServer, sent)).at(-1)
    if (!saved) return
    // If the saved content is the same as the loaded one, the server's version does not show whether the save arrived.
    const mayBeUnchanged = this._serverContent && matches(onServer, this._serverContent)
    if (mayBeUnchanged) return
    // `matches` may ignore fields that are empty in its second argument, so it is called in both directions.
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
      // The save ends with the response, or when a lookup finds the record. Only a lookup can return an id to assign,
      // so the response itself is dropped.
      const request = record.send(content).then(() => undefined)
      const found = await awaitResult<unknown>(request, findSaved)
      assignFoundId(found)
    } catch (error) {
      // No response arrived, so the content stays in `_unconfirmed`.
      if (error instanceof NoAnswer) throw error
      // The browser may have sent the request twice, and the server has refused only the second one. If there were
      // earlier attempts, `_checkEarlierAttempts` looks for their result.
      const isOnlyAttempt = this._unconfirmed.length === 1
      const mayBeSaved = isOnlyAttempt && !(error instanceof SignedOut)
      const isSaved = mayBeSaved && (await wasSavedDespiteRefusal(findSaved))
      if (!isSaved) return this._checkEarlierAttempts(record, content, error as Error)
    }
    this.setServerContent(content)
    this._unconfirmed = []
    return 'done'
  }

  /** Looks whether the server has saved this content. For a new record, returns the result of `findCreated`. */
  async _findSaved(record: RecordToSave<Content, Sent>, content: Sent) {
    const isNew = !record.key()
    if (isNew) return record.findCreated(content)
    const onServer = await record.read()
    return this._earlierOutcome(record, onServer, content) === 'done'
  }

  /**
   * Called after the server has refused to save `content`. If an earlier attempt to save the record was carried out,
   * returns its outcome. Otherwise throws the refusal.
   */
  _checkEarlierAttempts(record: RecordToSave<Content, Sent>, content: Sent, refusal: Error) {
    // The refused content counts as not saved.
    removeFrom(this.knownContents, content)
    removeFrom(this._unconfirmed, content)
    const hasEarlierAttempt = this._unconfirmed.length > 0
    if (refusal instanceof SignedOut || !hasEarlierAttempt) throw refusal
    return findResultAfterRefusal(refusal, () => this._lookUpEarlierOutcome(record))
  }

  async _lookUpEarlierOutcome(
    record: RecordToSave<Content, Sent>,
  ): Promise<SaveOutcome | undefined> {
    if (!record.key()) {
      const found = await this._findCreated(record)
      if (found === 'unsure') return 'unsure'
      if (!found) return undefined
    }
    const onServer = await record.read()
    return this._earlierOutcome(record, onServer)
  }
}
