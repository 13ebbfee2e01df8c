import { awaitResult, type LookupResult } from '@/core/awaitResult'
import { isRefusal, NoAnswer, UNREADABLE, messageOf } from '@/core/http'
import type { Form } from '../form'
import {
  isOutdated,
  lastChange,
  noteChange,
  Outdated,
  runExclusively,
  type Timestamped,
} from './targets'

/** A command that must not be carried out twice. */
export interface Command<Made> {
  /** Tells commands of a page apart that have nothing to do with each other, where `about` does not. */
  kind?: string
  /** What it adds to, where that can be done from another page too: nothing goes out while the like is on its way. */
  target?: string
  /** What it was chosen from: it does not go out where something was added since that was asked for. */
  basedOn?: Timestamped
  /** What goes out, where it can be changed before the next try. */
  content?: unknown
  /** Answers what was made, and does no more: what follows a success stands behind `sendOnce`. */
  send: () => Promise<Made>
  /**
   * Looks for what is new since and says all that was sent. Left out where there is nothing to be found: the command
   * adds nothing by itself, and may be sent twice.
   */
  find?: () => Promise<LookupResult<Made>>
}

/**
 * 'late': done, but without what was changed since. 'unsure': nobody knows, and the operator leaves it at that.
 */
export type Outcome<Made> = { outcome: 'done' | 'late'; result: Made } | { outcome: 'unsure' }

/** A command without an answer. */
interface UnconfirmedCommand<Made = unknown> extends Command<Made> {
  find: () => Promise<LookupResult<Made>>
  /** When it may have been added. */
  changedAt: number
}

/** What the operator reads of a command that was not sent, as its page was left before. */
export const PAGE_CLOSED = '页面已关闭！'

/** What the operator reads of an outcome that is 'late'. */
export const EARLIER_VERSION_SAVED = '上次提交已成功，之后的修改未保存！'

/** What a look brings. Who may not look can't know. */
export const lookUpOutcome = <Made>(
  find: () => Promise<LookupResult<Made>>,
): Promise<LookupResult<Made>> =>
  find().catch((error: Error) => {
    if (error instanceof NoAnswer || !error.message) throw error
    return 'unsure'
  })

/** What is refused may have been done by a try before, which has come late: answers what that has made. */
export async function resultOfEarlierAttempt<Made>(
  refusal: Error,
  find: () => Promise<LookupResult<Made>>,
) {
  const found = await lookUpOutcome(find).catch(() => 'unsure' as const)
  // Nobody may take it for not done.
  if (found === 'unsure') throw new NoAnswer(messageOf(refusal))
  if (!found) throw refusal
  return found as Made
}

const isSame = (content: unknown, other: unknown) =>
  JSON.stringify(content) === JSON.stringify(other)

/** The commands of a form whose answer was lost: each is looked for before the like of it is sent again. */
export class LostCommands {
  _unconfirmed = new Map<string, UnconfirmedCommand>()

  constructor(readonly form: Pick<Form, 'isOpen' | 'askDuringCommand'>) {}

  sendOnce<Made>(command: Command<Made>): Promise<Outcome<Made>> {
    const { target: about = '', kind = about, basedOn: figures } = command
    return runExclusively(about, async () => {
      const earlier = this._unconfirmed.get(kind) as UnconfirmedCommand<Made> | undefined
      // It can be told from what others add as long as nothing was added or read since.
      const canBeFound = earlier?.changedAt === lastChange(about) && earlier.basedOn === figures
      if (!canBeFound && figures && isOutdated(figures, about)) throw new Outdated()
      const outcome = await (canBeFound ? this._retry(command, earlier) : this._send(command))
      this._unconfirmed.delete(kind)
      return outcome
    })
  }

  /** Sends a command unless the try before was done, or the operator leaves it at that. */
  async _retry<Made>(
    command: Command<Made>,
    earlier: UnconfirmedCommand<Made>,
  ): Promise<Outcome<Made>> {
    const outcomeWith = (made: Made): Outcome<Made> => {
      return { outcome: isSame(earlier.content, command.content) ? 'done' : 'late', result: made }
    }
    const found = await this.findEarlierResult(earlier.find)
    if (found === 'unsure') return { outcome: 'unsure' }
    if (found && found !== 'again') return outcomeWith(found as Made)
    // Who has left meanwhile has given it up.
    if (!this.form.isOpen) throw new Error(PAGE_CLOSED)
    try {
      return await this._send(command)
    } catch (error) {
      if (!isRefusal(error)) throw error
      return outcomeWith(await resultOfEarlierAttempt(error as Error, earlier.find))
    }
  }

  async _send<Made>(command: Command<Made>): Promise<Outcome<Made>> {
    const { target: about = '', kind = about, send, find } = command
    const lastKnownChange = lastChange(about)
    /** An earlier payment online that ends meanwhile looks just like this one. */
    const isTargetUnchanged = () => lastChange(about) === lastKnownChange
    try {
      const made = await awaitResult(send(), async () => !!find && isTargetUnchanged() && find())
      if (find) noteChange(about)
      return { outcome: 'done', result: made }
    } catch (error) {
      if (find && error instanceof NoAnswer) {
        if (isTargetUnchanged())
          this._unconfirmed.set(kind, { ...command, find, changedAt: noteChange(about) })
        else noteChange(about)
      }
      throw error
    }
  }

  /**
   * What a command has made whose answer was lost. Where that can't be said the operator decides: 'again' when it is
   * to be sent again, 'unsure' when it is left at that.
   */
  async findEarlierResult<Made>(
    find: () => Promise<LookupResult<Made>>,
  ): Promise<LookupResult<Made> | 'again'> {
    const found = await lookUpOutcome(find)
    if (found !== 'unsure') return found
    // Who has left can't be asked, and hears that it is not known.
    if (!this.form.isOpen) throw new NoAnswer(UNREADABLE)
    return (await this.form.askDuringCommand('上次提交可能已成功，是否再次提交？'))
      ? 'again'
      : found
  }
}
