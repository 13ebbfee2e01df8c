import { answerOf, type Found } from '@/core/answerOf'
import { NoAnswer, UNREADABLE } from '@/core/http'
import type { Form } from './form'

/** A command that must not be carried out twice. */
export interface Command<Made> {
  /** Commands of a page that have nothing to do with each other. */
  kind?: string
  /** What it changes, where that can be done from another page too: nothing goes out while the like is on its way. */
  about?: string
  /** What goes out, where it can be changed before the next try. */
  sent?: unknown
  /**
   * Answers what was made, and does no more: what follows a success stands behind `sendOnce`. It hears when the
   * operator has the command sent again though it may have been carried out.
   */
  send: (again: boolean) => Promise<Made>
  /** Looks for what is new since and says all that was sent. */
  find: () => Promise<Found<Made>>
  /** Makes what is sent next a change of what was found; answers false where that takes none any more. */
  change?: (made: Made) => unknown
}

/**
 * 'late': done, but without what was changed since. 'unsure': nobody knows, and the operator leaves it at that.
 */
export type Outcome<Made> = { outcome: 'done' | 'late'; made: Made } | { outcome: 'unsure' }

interface Lost<Made = unknown> {
  find: () => Promise<Found<Made>>
  sent: string
}

/** What the operator reads of a command that was not sent, as its page was left before. */
export const PAGE_CLOSED = '页面已关闭！'

/** What the operator reads of an outcome that is 'late'. */
export const SENT_BEFORE = '上次提交已成功，之后的修改未保存！'

/** What is on its way, by what it is about: it outlives its page. */
const underway = new Map<string, Promise<unknown>>()

/** What a look brings. Who may not look can't know. */
export const look = <Made>(find: () => Promise<Found<Made>>): Promise<Found<Made>> =>
  find().catch((error: Error) => {
    if (error instanceof NoAnswer || !error.message) throw error
    return 'unsure'
  })

const textOf = (sent: unknown) => JSON.stringify(sent) ?? ''

/** The commands of a form whose answer was lost: each is looked for before the like of it is sent again. */
export class LostCommands {
  _lost = new Map<string, Lost>()

  constructor(readonly form: Pick<Form, 'isOpen' | 'askMidway'>) {}

  async sendOnce<Made>(command: Command<Made>): Promise<Outcome<Made>> {
    const { kind = '', about = '', sent, change } = command
    const other = underway.get(about)
    if (other) {
      await other.catch(() => {})
      // Its own page has told how it ended. What is to be sent now was chosen before.
      throw new Error('')
    }
    const lost = this._lost.get(kind) as Lost<Made> | undefined
    if (!lost) return this._send(command)

    const found = await this.lookFor(lost.find)
    if (!found || found === 'again') {
      // Who has left meanwhile has given it up.
      if (!this.form.isOpen) throw new Error(PAGE_CLOSED)
      if (found) this._lost.delete(kind)
      return this._send(command, !!found)
    }
    if (found === 'unsure') {
      this._lost.delete(kind)
      return { outcome: 'unsure' }
    }
    const made = found as Made
    const isSame = lost.sent === textOf(sent)
    if (!isSame && change && (await change(made)) !== false) return this._send(command)
    this._lost.delete(kind)
    return { outcome: isSame ? 'done' : 'late', made }
  }

  /**
   * What a command has made whose answer was lost. Where that can't be said the operator decides: 'again' when it is
   * to be sent again, 'unsure' when it is left at that.
   */
  async lookFor<Made>(find: () => Promise<Found<Made>>): Promise<Found<Made> | 'again'> {
    const found = await look(find)
    if (found !== 'unsure') return found
    // Who has left can't be asked, and hears that it is not known.
    if (!this.form.isOpen) throw new NoAnswer(UNREADABLE)
    return (await this.form.askMidway('上次提交可能已成功，是否再次提交？')) ? 'again' : found
  }

  async _send<Made>(command: Command<Made>, again = false): Promise<Outcome<Made>> {
    const { kind = '', about, find } = command
    const answer = answerOf(command.send(again), find)
    if (about) underway.set(about, answer)
    try {
      const made = await answer
      this._lost.delete(kind)
      return { outcome: 'done', made }
    } catch (error) {
      // What is refused now may have been done by the try before, which has come late.
      if (error instanceof NoAnswer) this._lost.set(kind, { find, sent: textOf(command.sent) })
      throw error
    } finally {
      if (about) underway.delete(about)
    }
  }
}
