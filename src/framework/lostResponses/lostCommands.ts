/**
 * The commands of one form that must not be carried out twice although a response can get lost.
 *
 * `sendOnce` returns the outcome 'done', 'late' or 'unsure' (see `Outcome`). If there is no response, it throws
 * `NoAnswer` and remembers the command as unconfirmed. The next command of the same kind first looks for the result of
 * the unconfirmed one. It is sent only if there is none.
 *
 * What always holds:
 * - Only one command at a time is sent for a target, also from different pages (see targets.ts).
 * - No command is sent if its target has changed since the page has loaded the data for it (`basedOn`).
 * - If a retry is refused, the earlier attempt is looked for once more before the refusal is shown.
 *
 * Similar code: savedThing.ts (records that are saved as a whole), data/sentOrders.ts (orders of the cart),
 * bill/lostBills.ts (new bills) and bridges/payment/openPayment.ts (online payments).
 */

import { awaitResult, type LookupResult } from '@/core/awaitResult'
import { isRefusal, NoAnswer, UNREADABLE, messageOf } from '@/core/http'
import type { Form } from '../form'
import {
  isOutdated,
  lastChangeTime,
  noteChange,
  Outdated,
  runExclusively,
  type Timestamped,
} from './targets'

/** A command that must not be carried out twice. */
export interface Command<Made> {
  /** Distinguishes independent commands of the same page; by default `target`. */
  kind?: string
  /**
   * What the command adds to, e.g. `return5` for returns of order 5. Needed if several pages can do that: while one
   * command for a target runs, no other is sent.
   */
  target?: string
  /**
   * The loaded data that the user has seen. If the target was changed after this data was requested, the command is not
   * sent.
   */
  basedOn?: Timestamped
  /** The content of the command, if the user can change it before a retry. */
  content?: unknown
  /**
   * Sends the command and returns its result. Whatever follows a success must be done after `sendOnce`, since a lost
   * response skips the rest of this function.
   */
  send: () => Promise<Made>
  /**
   * Looks on the server for a new entry with exactly the sent content. Left out if the command can be sent twice
   * without harm.
   */
  find?: () => Promise<LookupResult<Made>>
}

/**
 * How a command has ended: 'done' is carried out as sent. 'late' means that an earlier attempt was carried out, without
 * the changes made since. 'unsure' is unknown, and the user has chosen not to send the command again.
 */
export type Outcome<Made> = { outcome: 'done' | 'late'; result: Made } | { outcome: 'unsure' }

/** A command without a response. Nobody knows whether it was carried out. */
interface UnconfirmedCommand<Made = unknown> extends Command<Made> {
  find: () => Promise<LookupResult<Made>>
  /** When it may have changed its target, as returned by `noteChange`. */
  changedAt: number
}

/** Shown if a command was not sent because the user has left its page. */
export const PAGE_CLOSED = '页面已关闭！'

/** Shown for the outcome 'late'. */
export const EARLIER_VERSION_SAVED = '上次提交已成功，之后的修改未保存！'

/** Runs a lookup. If the server refuses the lookup itself (e.g. no permission), the outcome is 'unsure'. */
export const lookUpOutcome = <Made>(
  find: () => Promise<LookupResult<Made>>,
): Promise<LookupResult<Made>> =>
  find().catch((error: Error) => {
    const hasNoResponse = error instanceof NoAnswer
    // The error of an expired sign-in has no message.
    const isSignedOut = !error.message
    if (hasNoResponse || isSignedOut) throw error
    return 'unsure'
  })

/**
 * Called after the server has refused a retry: an earlier attempt may have arrived late. Returns its result, or throws
 * the refusal if there is none.
 */
export async function resultOfEarlierAttempt<Made>(
  refusal: Error,
  find: () => Promise<LookupResult<Made>>,
) {
  const found = await lookUpOutcome(find).catch(() => 'unsure' as const)
  // A plain refusal would mean that the command was certainly not carried out.
  if (found === 'unsure') throw new NoAnswer(messageOf(refusal))
  if (!found) throw refusal
  return found as Made
}

const isSame = (content: unknown, other: unknown) =>
  JSON.stringify(content) === JSON.stringify(other)

/** The unconfirmed commands of one form. */
export class LostCommands {
  _unconfirmed = new Map<string, UnconfirmedCommand>()

  constructor(readonly form: Pick<Form, 'isOpen' | 'askDuringCommand'>) {}

  sendOnce<Made>(command: Command<Made>): Promise<Outcome<Made>> {
    const { target = '', kind = target, basedOn } = command
    return runExclusively(target, async () => {
      const earlier = this._unconfirmed.get(kind) as UnconfirmedCommand<Made> | undefined
      // The result of the earlier attempt can be recognised only if nothing else has changed the target since, and the
      // page still shows the same data.
      const canBeFound =
        earlier?.changedAt === lastChangeTime(target) && earlier.basedOn === basedOn
      if (!canBeFound && basedOn && isOutdated(basedOn, target)) throw new Outdated()
      const outcome = await (canBeFound ? this._retry(command, earlier) : this._send(command))
      this._unconfirmed.delete(kind)
      return outcome
    })
  }

  /** Sends a command again, unless the earlier attempt was carried out or the user decides against it. */
  async _retry<Made>(
    command: Command<Made>,
    earlier: UnconfirmedCommand<Made>,
  ): Promise<Outcome<Made>> {
    /** The outcome if the earlier attempt was carried out. */
    const outcome = isSame(earlier.content, command.content) ? 'done' : 'late'
    const found = await this.findEarlierResult(earlier.find)
    if (found === 'unsure') return { outcome: 'unsure' }
    if (found && found !== 'again') return { outcome, result: found as Made }
    // Leaving the page during the lookup cancels the retry.
    if (!this.form.isOpen) throw new Error(PAGE_CLOSED)
    try {
      return await this._send(command)
    } catch (error) {
      if (!isRefusal(error)) throw error
      return { outcome, result: await resultOfEarlierAttempt(error as Error, earlier.find) }
    }
  }

  async _send<Made>(command: Command<Made>): Promise<Outcome<Made>> {
    const { target = '', kind = target, send, find } = command
    const lastChangeBefore = lastChangeTime(target)
    const isTargetUnchanged = () => lastChangeTime(target) === lastChangeBefore
    // Once something else has changed the target, the lookup could find the wrong thing. For example, an earlier online
    // payment that is completed meanwhile looks just like the result of this command.
    const findOwnResult = async () => (find && isTargetUnchanged() ? find() : false)
    try {
      const made = await awaitResult(send(), findOwnResult)
      if (find) noteChange(target)
      return { outcome: 'done', result: made }
    } catch (error) {
      if (find && error instanceof NoAnswer) {
        const canBeFound = isTargetUnchanged()
        // The command may have been carried out all the same.
        const changedAt = noteChange(target)
        if (canBeFound) this._unconfirmed.set(kind, { ...command, find, changedAt })
      }
      throw error
    }
  }

  /**
   * Looks for the result of an unconfirmed command. If the lookup cannot tell, the user decides: 'again' means to send
   * the command again, 'unsure' to leave it.
   */
  async findEarlierResult<Made>(
    find: () => Promise<LookupResult<Made>>,
  ): Promise<LookupResult<Made> | 'again'> {
    const found = await lookUpOutcome(find)
    if (found !== 'unsure') return found
    // The page was left, so the user cannot be asked.
    if (!this.form.isOpen) throw new NoAnswer(UNREADABLE)
    const sendsAgain = await this.form.askDuringCommand('上次提交可能已成功，是否再次提交？')
    return sendsAgain ? 'again' : 'unsure'
  }
}
