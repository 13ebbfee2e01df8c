import { NoAnswer, UNREADABLE } from '@/core/http'
import type { Form } from './form'

/** Whether a command is done, as far as that can be found out. */
export type Trace = boolean | 'unsure'
type Look = () => Promise<Trace>

/** The commands of a form whose answer was lost. */
export class LostCommands {
  /** By their kind, with a way to find out what they have done. */
  _looks = new Map<string, Look>()

  constructor(readonly form: Pick<Form, 'isOpen' | 'askMidway'>) {}

  /**
   * Whether a command is done whose answer was lost. Where that can't be said the operator decides: 'again' when
   * it is to be sent again, 'unsure' when it is left at that.
   */
  async trace(look: Look): Promise<Trace | 'again'> {
    const found = await look().catch((error: Error) => {
      if (error instanceof NoAnswer || !error.message) throw error
      // Who may not look can't know.
      return 'unsure' as const
    })
    if (found !== 'unsure') return found
    // Who has left can't be asked, and hears that it is not known.
    if (!this.form.isOpen) throw new NoAnswer(UNREADABLE)
    return (await this.form.askMidway('上次提交可能已成功，是否再次提交？')) ? 'again' : found
  }

  /**
   * Sends a command that must not be carried out twice. When the answer to the last one of its kind was lost,
   * `look` first tells what has become of that; `send` hears when the operator has it sent in spite of it.
   */
  async sendOnce(
    send: (again: boolean) => Promise<unknown>,
    look: Look,
    kind = '',
  ): Promise<'sent' | 'found' | 'unsure'> {
    const lost = this._looks.get(kind)
    const trace = lost ? await this.trace(lost) : false
    if (!trace || trace === 'again')
      await send(!!trace).catch((error: unknown) => {
        if (error instanceof NoAnswer) this._looks.set(kind, look)
        else this._looks.delete(kind)
        throw error
      })
    this._looks.delete(kind)
    if (trace === 'unsure') return trace
    return trace === true ? 'found' : 'sent'
  }
}
