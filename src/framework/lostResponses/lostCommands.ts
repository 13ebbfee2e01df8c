/**
 * Makes sure that the server does not carry out a command twice, e.g. a payment, if a response gets lost.
 *
 * `sendOnce` sends a command. If no response arrives, it throws `NoAnswer` and remembers the command as unconfirmed.
 * When the user tries again, `sendOnce` first asks the server for the result of the unconfirmed command. If there is a
 * result, the command is not sent again.
 *
 * What always holds:
 * - Only one command at a time is sent for a target, e.g. an order, also from different pages (see targets.ts).
 * - A command is not sent if another command of this client has changed its target since the page requested its data
 *   (`basedOn`).
 * - If the server refuses a retry, the earlier attempt may have arrived late. So the client looks for its result again
 *   before it shows the refusal.
 *
 * Similar code: savedThing.ts (records that are saved as a whole), data/sentOrders.ts (orders of the cart),
 * bill/lostBills.ts (new bills) and bridges/payment/pendingPayment.ts (online payments).
 */

import { awaitOrFindResult, type LookupResult } from '@/core/awaitOrFindResult'
import { isRefusal, NoAnswer, UNREADABLE, messageOf } from '@/core/http'
import type { Form } from '../form'
import {
  isOutdated,
  lastChangeNumber,
  markAsChanged,
  Outdated,
  runExclusively,
  type WithChangeCount,
} from './targets'

/** A command that must not be carried out twice. */
export interface Command<Made> {
  /**
   * Distinguishes the commands of one page, e.g. those for different list entries. If a command got no response, the
   * next one of the same `kind` counts as a retry. By default the same as `target`.
   */
  kind?: string
  /**
   * Names what the command changes, e.g. `return5` for returns of order 5. While a command for a target is running, no
   * page can send another one for this target.
   */
  target?: string
  /**
   * The loaded data that the user has seen. If another command of this client has changed the target since this data
   * was requested, the command is not sent.
   */
  basedOn?: WithChangeCount
  /**
   * What the user has entered. If the user changes this before a retry, but the first attempt turns out to have
   * succeeded, the outcome is 'late' instead of 'done'.
   */
  content?: unknown
  /**
   * Sends the command and returns its result. Show success messages after `sendOnce`, not here: if the response gets
   * lost, the code after the request never runs.
   */
  send: () => Promise<Made>
  /**
   * Looks on the server for the result of this command, e.g. a new payment with the sent amount. Leave this out if the
   * command can be sent twice without harm.
   */
  find?: () => Promise<LookupResult<Made>>
}

/**
 * How a command has ended:
 * - 'done': the server has carried it out as sent.
 * - 'late': the server has carried out an earlier attempt. What the user has changed since that attempt is not saved.
 * - 'unsure': an earlier attempt may have been carried out, and the user has chosen not to send the command again.
 */
export type Outcome<Made> = { outcome: 'done' | 'late'; result: Made } | { outcome: 'unsure' }

/** A command that got no response. The server may have carried it out or not. */
interface UnconfirmedCommand<Made = unknown> extends Command<Made> {
  find: () => Promise<LookupResult<Made>>
  /** The target's `lastChangeNumber` right after this command. A higher current number means another change. */
  changedAt: number
}

/** Shown if a command was not sent because the user has left its page. */
export const PAGE_CLOSED = '页面已关闭！'

/**
 * Shown for the outcome 'late': an earlier attempt was successful, but what the user has changed since is not saved.
 */
export const EARLIER_VERSION_SAVED = '上次提交已成功，之后的修改未保存！'

/**
 * Asks the server whether it has carried out an earlier command. Returns 'unsure' if the server refuses to tell, e.g.
 * because the user lacks a permission. Throws an error if there is no response or the sign-in has expired.
 */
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
 * Call after the server has refused a retry. The reason may be that the earlier attempt has succeeded in the meantime.
 * Then returns the result of the earlier attempt. If there is none, throws the refusal.
 */
export async function findResultAfterRefusal<Made>(
  refusal: Error,
  find: () => Promise<LookupResult<Made>>,
) {
  const found = await lookUpOutcome(find).catch(() => 'unsure' as const)
  // The attempt before the refused retry may have succeeded. `refusal` would tell the caller that it has failed.
  if (found === 'unsure') throw new NoAnswer(messageOf(refusal))
  if (!found) throw refusal
  return found as Made
}

const isSame = (content: unknown, other: unknown) =>
  JSON.stringify(content) === JSON.stringify(other)

/** Sends the commands of one page, and remembers those that got no response. */
export class LostCommands {
  _unconfirmed = new Map<string, UnconfirmedCommand>()

  constructor(readonly form: Pick<Form, 'isOpen' | 'askDuringCommand'>) {}

  /** Sends a command, or returns the result of an earlier attempt that was already carried out. */
  sendOnce<Made>(command: Command<Made>): Promise<Outcome<Made>> {
    const { target = '', kind = target, basedOn } = command
    return runExclusively(target, async () => {
      const earlier = this._unconfirmed.get(kind) as UnconfirmedCommand<Made> | undefined
      // If this client may have changed the target since the earlier command, or `basedOn` was loaded again, this is a
      // new command, not a retry.
      const isRetry =
        earlier && earlier.changedAt === lastChangeNumber(target) && earlier.basedOn === basedOn
      if (!isRetry && basedOn && isOutdated(basedOn, target)) throw new Outdated()
      const outcome = await (isRetry ? this._retry(command, earlier) : this._send(command))
      this._unconfirmed.delete(kind)
      return outcome
    })
  }

  /**
   * Looks for the result of the earlier attempt. If there is none, sends the command again. If the lookup cannot tell,
   * the user decides whether to send the command again.
   */
  async _retry<Made>(
    command: Command<Made>,
    earlier: UnconfirmedCommand<Made>,
  ): Promise<Outcome<Made>> {
    const isUnchanged = isSame(earlier.content, command.content)
    const outcomeIfFound = isUnchanged ? 'done' : 'late'
    const found = await this.findEarlierResult(earlier.find)
    if (found === 'unsure') return { outcome: 'unsure' }
    if (found && found !== 'again') return { outcome: outcomeIfFound, result: found as Made }
    // Leaving the page during the lookup cancels the retry.
    if (!this.form.isOpen) throw new Error(PAGE_CLOSED)
    try {
      return await this._send(command)
    } catch (error) {
      if (!isRefusal(error)) throw error
      const result = await findResultAfterRefusal(error as Error, earlier.find)
      return { outcome: outcomeIfFound, result }
    }
  }

  async _send<Made>(command: Command<Made>): Promise<Outcome<Made>> {
    const { target = '', kind = target, send, find } = command
    const mustRunOnce = !!find
    const changeNumberAtStart = lastChangeNumber(target)
    const isTargetUnchanged = () => lastChangeNumber(target) === changeNumberAtStart
    // If the target was changed meanwhile, `find` could return the result of another command, e.g. another payment.
    const findIfUnchanged = async () => (mustRunOnce && isTargetUnchanged() ? find() : false)
    try {
      const result = await awaitOrFindResult(send(), findIfUnchanged)
      if (mustRunOnce) markAsChanged(target)
      return { outcome: 'done', result }
    } catch (error) {
      if (mustRunOnce && error instanceof NoAnswer) {
        const canBeFound = isTargetUnchanged()
        // The server may have carried out the command, so the target counts as changed.
        const changedAt = markAsChanged(target)
        if (canBeFound) this._unconfirmed.set(kind, { ...command, find, changedAt })
      }
      throw error
    }
  }

  /**
   * Looks for the result of an unconfirmed command. If the lookup cannot tell whether the command was carried out, asks
   * the user whether to send it again: 'again' means yes, 'unsure' means no.
   */
  async findEarlierResult<Made>(
    find: () => Promise<LookupResult<Made>>,
  ): Promise<LookupResult<Made> | 'again'> {
    const found = await lookUpOutcome(find)
    if (found !== 'unsure') return found
    // The user has left the page and cannot be asked.
    if (!this.form.isOpen) throw new NoAnswer(UNREADABLE)
    const sendsAgain = await this.form.askDuringCommand('上次提交可能已成功，是否再次提交？')
    return sendsAgain ? 'again' : 'unsure'
  }
}
