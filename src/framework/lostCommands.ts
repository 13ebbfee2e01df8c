import { answerOf, type Found } from '@/core/answerOf'
import { NoAnswer, SignedOut, UNREADABLE, wordsOf } from '@/core/http'
import type { Form } from './form'
import { areOld, lastAdded, noteAdded, Outdated, takeTurn } from './turns'

/** A command that must not be carried out twice. */
export interface Command<Made> {
  /** Commands of a page that have nothing to do with each other. */
  kind?: string
  /** What it adds to, where that can be done from another page too: nothing goes out while the like is on its way. */
  about?: string
  /** What it was chosen from: it does not go out where something was added since that was asked for. */
  figures?: object
  /** What goes out, where it can be changed before the next try. */
  sent?: unknown
  /** Answers what was made, and does no more: what follows a success stands behind `sendOnce`. */
  send: () => Promise<Made>
  /**
   * Looks for what is new since and says all that was sent. Left out where there is nothing to be found: the command
   * adds nothing by itself, and may be sent twice.
   */
  find?: () => Promise<Found<Made>>
}

/**
 * 'late': done, but without what was changed since. 'unsure': nobody knows, and the operator leaves it at that.
 */
export type Outcome<Made> = { outcome: 'done' | 'late'; made: Made } | { outcome: 'unsure' }

interface Lost<Made = unknown> {
  find: () => Promise<Found<Made>>
  sent: string
  figures?: object
  /** When it may have been added. */
  added: number
}

/** What the operator reads of a command that was not sent, as its page was left before. */
export const PAGE_CLOSED = '页面已关闭！'

/** What the operator reads of an outcome that is 'late'. */
export const SENT_BEFORE = '上次提交已成功，之后的修改未保存！'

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

  sendOnce<Made>(command: Command<Made>): Promise<Outcome<Made>> {
    const { about = '', figures } = command
    return takeTurn(about, async () => {
      const lost = this._lostOf(command)
      if (!lost && figures && areOld(figures, about)) throw new Outdated()
      return (lost && (await this._settle(command, lost))) ?? this._send(command, lost)
    })
  }

  /** The try before, as long as it can be told from what others add: nothing was added or read since. */
  _lostOf<Made>({ kind = '', about = '', figures }: Command<Made>) {
    const lost = this._lost.get(kind) as Lost<Made> | undefined
    return lost?.figures === figures && lost?.added === lastAdded(about) ? lost : undefined
  }

  /** Ends with the try before where that was done, or nobody knows; else there is something to send. */
  async _settle<Made>(
    command: Command<Made>,
    lost: Lost<Made>,
  ): Promise<Outcome<Made> | undefined> {
    const found = await this.lookFor(lost.find)
    if (!found || found === 'again') {
      // Who has left meanwhile has given it up.
      if (!this.form.isOpen) throw new Error(PAGE_CLOSED)
      return
    }
    if (found !== 'unsure') return this._endWith(lost, found as Made, command)
    this._lost.delete(command.kind ?? '')
    return { outcome: 'unsure' }
  }

  _endWith<Made>(lost: Lost<Made>, made: Made, { kind = '', sent }: Command<Made>): Outcome<Made> {
    this._lost.delete(kind)
    return { outcome: lost.sent === textOf(sent) ? 'done' : 'late', made }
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

  async _send<Made>(command: Command<Made>, lost?: Lost<Made>): Promise<Outcome<Made>> {
    const { kind = '', about = '', sent, figures, find } = command
    const before = lastAdded(about)
    /** An earlier payment online that ends meanwhile looks just like this one. */
    const isAlone = () => lastAdded(about) === before
    try {
      const made = await answerOf(command.send(), async () => !!find && isAlone() && find())
      if (find) {
        this._lost.delete(kind)
        noteAdded(about)
      }
      return { outcome: 'done', made }
    } catch (error) {
      if (!(error instanceof NoAnswer)) return this._refused(error as Error, command, lost)
      if (find) {
        const canBeTold = isAlone()
        const added = noteAdded(about)
        if (canBeTold) this._lost.set(kind, { find, sent: textOf(sent), figures, added })
      }
      throw error
    }
  }

  /** What is refused may have been done by the try before, which has come late. */
  async _refused<Made>(error: Error, command: Command<Made>, lost?: Lost<Made>) {
    if (!lost || error instanceof SignedOut) throw error
    const found = await look(lost.find).catch(() => 'unsure' as const)
    if (found === 'unsure') throw new NoAnswer(wordsOf(error))
    if (!found) throw error
    return this._endWith(lost, found as Made, command)
  }
}
