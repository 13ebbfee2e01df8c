/**
 * Saves records safely, even if responses get lost. A new record is not created twice, and the changes of other people
 * are not overwritten unnoticed.
 *
 * Before an existing record is saved, the client loads the server's version of it, except if only this user can change
 * the record and no save is unconfirmed. The main cases are:
 * - An unconfirmed save (sent, but no response arrived) has already saved the same content: nothing has to be sent.
 * - The page has loaded or sent this version itself (`knownContents`): nobody else has changed it, so the save is sent.
 * - Somebody else has changed the record: the changes are merged, or the user is asked whether to overwrite them.
 * - Somebody else has changed and closed the record (e.g. posted the bill): the save fails.
 *
 * A new record is sent at once. If no response arrives, the next save first looks for the record on the server
 * (`findCreated`). Saves of the same record run one after another, even if they come from different pages.
 */

import { markRaw } from 'vue'
import { awaitOrFindResult, currentUserKey, type LookupResult } from '@/core/awaitOrFindResult'
import { NoAnswer, SignedOut, SilentStop } from '@/core/http'
import { withTimeout, failAfterTimeout } from '@/core/platform/timeout'
import type { Form } from '../form'
import { findResultAfterRefusal, type Outcome } from './lostCommands'

/**
 * How to read, compare and save one record. Each save replaces the whole record. So the client first checks whether
 * others have changed the record on the server.
 */
export interface RecordToSave<Content, Sent extends Content = Content> {
  /** The word for such a record in messages to the user. */
  name: string
  /** Identifies the record; empty while it is new. */
  key: () => string
  content: () => Sent
  /** Loads the record from the server. */
  read: () => Promise<Content>
  /** Whether only this user can change the record. Then it does not have to be read before each save. */
  isPrivate?: boolean
  /**
   * Whether the server's version of the record is the same as the sent one. Fields that the server fills in may differ
   * if they are empty in `sent`.
   */
  matches: (onServer: Content, sent: Content) => boolean
  /** Whether the record can no longer be changed, e.g. a bill that was entered in the books. */
  isClosed?: (onServer: Content) => boolean
  /**
   * Updates the record on the page with the changes that others have saved in the meantime. Without this method, the
   * user is asked whether to overwrite these changes.
   */
  merge?: (onServer: Content) => void
  /**
   * Checks whether the server has created the new record although no response arrived. If so, returns a function that
   * gives the record on the page its id from the server. Then the next save changes this record instead of creating
   * another one.
   */
  findCreated: (sent: Sent) => Promise<LookupResult<() => unknown>>
  /**
   * Gives a new record another number, e.g. a bill number, if the user sends it again although the lookup was unclear.
   * The first attempt may have created a record, too, and two records must not have the same number.
   */
  renumber?: () => Promise<unknown>
  send: (content: Sent) => Promise<unknown>
}

type SaveOutcome = Outcome<unknown>['outcome']

/** How long a save waits for an earlier save of the same record (ms). After this time, the new save fails. */
const EARLIER_SAVE_TIMEOUT = 20_000

/**
 * How long `findSavedDespiteRefusal` looks for the record on the server after a refused save (ms). After this time, the
 * user sees the refusal.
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
 * `assignId` is the result of a lookup. If the lookup has found a new record on the server, this is a function that
 * sets the id of the record on the page.
 */
const assignIdIfFound = (assignId: unknown) => {
  if (typeof assignId === 'function') assignId()
}

const removeFrom = <Item>(list: Item[], item: Item) => list.splice(list.indexOf(item), 1)

/**
 * Looks for a record on the server although the server has refused to save it. Browsers can send a request twice, and
 * the server may have refused only the second request. Returns what `find` has found.
 */
async function findSavedDespiteRefusal(find: () => Promise<unknown>) {
  const found = await withTimeout(find(), REFUSAL_CHECK_TIMEOUT).catch(() => undefined)
  return found === 'unsure' ? undefined : found
}

/** Remembers the running saves of a record until all of them have ended. */
function registerRunningSaves(key: string, saves: RunningSaves) {
  runningSaves.set(key, saves)
  void saves.finished.then(() => {
    const areLastSaves = runningSaves.get(key) === saves
    if (areLastSaves) runningSaves.delete(key)
  })
}

/** Saves a record that is open on a page, and remembers which versions of it the server may have. */
export class SavedThing<Content, Sent extends Content = Content> {
  /** The server's version of the record, as far as this page knows; undefined for a new record. */
  _serverContent?: Content
  /**
   * The version of the record that the page has loaded, and all versions it has sent since then. If the server has
   * another version, somebody else has changed the record.
   */
  knownContents: Content[] = []
  /**
   * The versions that were sent since the last successful save and got no response. The server may have saved them. The
   * list includes versions from other pages, even from closed ones.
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
   * Remembers the server's version, so that the next save notices changes by others. Must be called whenever the page
   * shows a loaded record.
   */
  setServerContent(content: Content) {
    this._serverContent = content
    this.knownContents = [content]
  }

  /** Saves the record. If an earlier attempt has already saved the same content, nothing is sent. */
  async save(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const mayBeCreated = !record.key() && this._unconfirmed.length > 0
    if (mayBeCreated) {
      const found = await this.form.findEarlierResult(() => this._findCreatedAndAssignId(record))
      // If the lookup was unclear, the user has decided: 'again' means to send the record again, 'unsure' means not to.
      if (found === 'unsure') return 'unsure'
      if (found === 'again') await record.renumber?.()
    }
    // If the lookup has found the new record on the server, the record has a key now.
    const exists = !!record.key()
    return exists ? this._queueSave(record) : this._send(record)
  }

  /**
   * Asks the server whether an unconfirmed save has created the new record. If so, gives the record on the page its id.
   * Only the last save has to be checked: each earlier one was checked before the next was sent.
   */
  async _findCreatedAndAssignId(record: RecordToSave<Content, Sent>) {
    const lastSent = this._unconfirmed.at(-1)!
    this._unconfirmed = [lastSent]
    const found = await record.findCreated(lastSent)
    assignIdIfFound(found)
    return found
  }

  /**
   * Waits until all running saves of the same record have ended, also those of other pages, and then saves the record.
   * Otherwise an older save could overwrite a newer one.
   */
  _queueSave(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const key = runningSaveKey(record.key())
    const earlierSaves = runningSaves.get(key)
    if (earlierSaves) this._shareUnconfirmedWith(earlierSaves)
    const outcome = this._checkAndSend(record, earlierSaves?.finished)
    registerRunningSaves(key, {
      unconfirmed: this._unconfirmed,
      finished: Promise.allSettled([earlierSaves?.finished, outcome]),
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
   * Checks whether others have changed the record on the server, and then saves it. Without this check, their changes
   * could be overwritten unnoticed.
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
   * Asks whether to overwrite the server's version of the record, which the user has not seen on this page. This
   * version comes from somebody else, or from an earlier save by this user that reached the server late.
   */
  async _confirmOverwrite({ name, matches }: RecordToSave<Content, Sent>, onServer: Content) {
    const isOwnSave = this._unconfirmed.some((own) => matches(onServer, own))
    const reason = isOwnSave ? `此${name}打开后，上次提交才保存成功` : `此${name}已被他人修改`
    const isAccepted = await this.form.confirmOverwrite(reason)
    if (!isAccepted) throw new SilentStop()
  }

  /**
   * Checks whether an unconfirmed save was carried out, and compares it with `next`. Returns
   * - 'done' if it has saved the same as `next`,
   * - 'late' if it has saved something else and has made the record final (e.g. posted the bill), so that `next` can no
   *   longer be saved,
   * - undefined otherwise.
   */
  _earlierOutcome(
    record: RecordToSave<Content, Sent>,
    onServer: Content,
    next = record.content(),
  ): SaveOutcome | undefined {
    const { matches, isClosed } = record
    const saved = this._unconfirmed.filter((sent) => matches(onServer, sent)).at(-1)
    if (!saved) return
    // If the record was sent without changes, the server's version does not show whether the save arrived.
    const mayBeUnchanged = this._serverContent && matches(onServer, this._serverContent)
    if (mayBeUnchanged) return
    // `matches` may ignore fields that are empty in its second argument. Calling it both ways compares all fields.
    const hasSavedNext = matches(saved, next) && matches(next, saved)
    if (hasSavedNext) return 'done'
    if (isClosed?.(onServer)) return 'late'
  }

  async _send(record: RecordToSave<Content, Sent>): Promise<SaveOutcome> {
    const content = record.content()
    const lookUpSave = () => this._lookUpSave(record, content)
    this._rememberSent(content)
    try {
      // `record.send` processes the response itself, so only the result of a lookup is needed here.
      const requestWithoutResult = record.send(content).then(() => undefined)
      const foundByLookup = await awaitOrFindResult<unknown>(requestWithoutResult, lookUpSave)
      assignIdIfFound(foundByLookup)
    } catch (error) {
      // No response arrived, so the content stays in `_unconfirmed`.
      if (error instanceof NoAnswer) throw error
      // Browsers can send a request twice. The server may have saved the record and refused only the second request.
      const isOnlyAttempt = this._unconfirmed.length === 1
      const mayBeSaved = isOnlyAttempt && !(error instanceof SignedOut)
      const found = mayBeSaved && (await findSavedDespiteRefusal(lookUpSave))
      if (!found) {
        this._forgetSent(content)
        return this._checkEarlierAttempts(record, error as Error)
      }
      assignIdIfFound(found)
    }
    this.setServerContent(content)
    this._unconfirmed = []
    return 'done'
  }

  _rememberSent(content: Sent) {
    this.knownContents.push(content)
    this._unconfirmed.push(content)
  }

  /** Call after the server has refused this content. From then on, it is treated as not saved. */
  _forgetSent(content: Sent) {
    removeFrom(this.knownContents, content)
    removeFrom(this._unconfirmed, content)
  }

  /** Checks whether the server has saved this content. For a new record, `findCreated` does this. */
  async _lookUpSave(
    record: RecordToSave<Content, Sent>,
    content: Sent,
  ): Promise<LookupResult<() => unknown>> {
    const isNew = !record.key()
    if (isNew) return record.findCreated(content)
    const onServer = await record.read()
    return this._earlierOutcome(record, onServer, content) === 'done'
  }

  /**
   * Called after the server has refused a save. If an earlier attempt to save the record has succeeded, returns its
   * outcome. Otherwise throws the refusal.
   */
  _checkEarlierAttempts(record: RecordToSave<Content, Sent>, refusal: Error) {
    const hasEarlierAttempt = this._unconfirmed.length > 0
    if (refusal instanceof SignedOut || !hasEarlierAttempt) throw refusal
    return findResultAfterRefusal(refusal, () => this._lookUpEarlierOutcome(record))
  }

  async _lookUpEarlierOutcome(
    record: RecordToSave<Content, Sent>,
  ): Promise<SaveOutcome | undefined> {
    if (!record.key()) {
      const found = await this._findCreatedAndAssignId(record)
      if (found === 'unsure') return 'unsure'
      if (!found) return undefined
    }
    const onServer = await record.read()
    return this._earlierOutcome(record, onServer)
  }
}
