import { markRaw } from 'vue'
import { answerOf, whoIsHere, type Found } from '@/core/answerOf'
import { NoAnswer, SignedOut } from '@/core/http'
import { atMost, inTime } from '@/core/platform/atMost'
import type { Form } from './form'
import { madeBefore, type Outcome } from './lostCommands'

/** Something that is saved as a whole, and may be changed on other phones meanwhile. */
export interface Thing<Content, Sent extends Content = Content> {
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
  says: (there: Content, sent: Content) => boolean
  /** Whether it takes no change any more. */
  isClosed?: (there: Content) => boolean
  /** Takes in what others have written, and has it seen. Where that can't be done, the operator is asked. */
  merge?: (there: Content) => void
  /** Looks for a new one that was sent without an answer; what it answers gives the thing its key. */
  find: (sent: Sent) => Promise<Found<() => unknown>>
  /** The operator has a new one sent again though it may be there: it must not have the same number. */
  renumber?: () => Promise<unknown>
  send: (content: Sent) => Promise<unknown>
}

type End = Outcome<unknown>['outcome']

/** How long a save waits for the one before, which it must not overtake. */
const PATIENCE = 20_000

/** How long a refusal waits until it is told, while it is looked whether it was saved all the same. */
const LOOK = 5_000

/** What is being saved, also from pages that were left, and all that was sent of it. */
const underway = new Map<string, { tries: unknown[]; end: Promise<unknown> }>()
const placeOf = (key: string) => `${whoIsHere()} ${key}`

/** What a thing has said here. What else it says on the server others have written: that is not written over unasked. */
export class SavedThing<Content, Sent extends Content = Content> {
  /** As it was on the server when that was known last; nothing of a new one. */
  _there?: Content
  /** What this page has shown, and what it has sent since then. */
  said: Content[] = []
  /** What was sent since the last answer, also from pages that were left. */
  _tries: Sent[]

  /** Begins before the thing is asked for: what is on its way then may be in the answer, or not yet. */
  constructor(
    readonly form: Pick<Form, 'lookFor' | 'mayReplace'>,
    key = '',
  ) {
    markRaw(this)
    this._tries = (underway.get(placeOf(key))?.tries ?? []) as Sent[]
  }

  /** It has come from the server, and its page shows it. */
  see(content: Content) {
    this._there = content
    this.said = [content]
  }

  /** Saves it, unless a try before has done that. */
  async save(thing: Thing<Content, Sent>): Promise<End> {
    if (!thing.key() && this._tries.length) {
      const found = await this.form.lookFor(() => this._find(thing))
      if (found === 'unsure') return found
      if (found === 'again') await thing.renumber?.()
    }
    return thing.key() ? this._inTurn(thing) : this._send(thing)
  }

  /** Looks for a new one whose save was not answered. The tries before the last were looked for then. */
  async _find(thing: Thing<Content, Sent>) {
    this._tries = this._tries.slice(-1)
    const found = await thing.find(this._tries[0])
    if (typeof found === 'function') found()
    return found
  }

  /** An older save must not overtake a newer one: one follows the other, whichever page they are from. */
  _inTurn(thing: Thing<Content, Sent>): Promise<End> {
    const place = placeOf(thing.key())
    const before = underway.get(place)
    if (before && before.tries !== this._tries) {
      before.tries.push(...this._tries)
      this._tries = before.tries as Sent[]
    }
    const end = this._replace(thing, before?.end)
    const turn = { tries: this._tries, end: Promise.allSettled([before?.end, end]) }
    underway.set(place, turn)
    void turn.end.then(() => underway.get(place) === turn && underway.delete(place))
    return end
  }

  async _replace(thing: Thing<Content, Sent>, before?: Promise<unknown>): Promise<End> {
    if (before) await inTime(before, PATIENCE, '上次提交尚未完成，请稍后再试！')
    if (thing.isPrivate && !this._tries.length) return this._send(thing)
    const there = await thing.read()
    const end = this._endOf(thing, there)
    if (end) return end
    const isKnown = this.said.some((own) => thing.says(there, own))
    if (!isKnown && thing.isClosed?.(there)) throw new Error(`此${thing.name}已被他人修改！`)
    if (thing.merge) thing.merge(there)
    else if (!isKnown) await this._askFirst(thing, there)
    this._there = there
    return this._send(thing)
  }

  /** What the page has never said is not written over unasked: others have written it, or a page that was left. */
  async _askFirst({ name, says }: Thing<Content, Sent>, there: Content) {
    const isOwn = this._tries.some((own) => says(there, own))
    const what = isOwn ? `此${name}打开后，上次提交才保存成功` : `此${name}已被他人修改`
    // What is there stays, and there is nothing to tell.
    if (!(await this.form.mayReplace(what))) throw new Error('')
  }

  /** What a try has made of what is to be sent now; nothing where that can still be sent. */
  _endOf(thing: Thing<Content, Sent>, there: Content, next = thing.content()): End | undefined {
    const { says, isClosed } = thing
    const own = this._tries.filter((sent) => says(there, sent)).at(-1)
    // What was there before tells nothing about any try.
    if (!own || (this._there && says(there, this._there))) return
    if (says(own, next) && says(next, own)) return 'done'
    if (isClosed?.(there)) return 'late'
  }

  async _send(thing: Thing<Content, Sent>): Promise<End> {
    const content = thing.content()
    const isSaved = async () => this._endOf(thing, await thing.read(), content) === 'done'
    const find = () => (thing.key() ? isSaved() : thing.find(content))
    for (const list of [this.said, this._tries]) list.push(content)
    try {
      const answer = thing.send(content).then(() => {})
      const found = await answerOf<unknown>(answer, find)
      if (typeof found === 'function') found()
    } catch (error) {
      if (error instanceof NoAnswer) throw error
      // Browsers send anew by themselves where a connection ends: it may have been saved though it was refused.
      const isAlone = this._tries.length === 1 && !(error instanceof SignedOut)
      const found = isAlone && (await atMost(find(), LOOK).catch(() => {}))
      if (!found || found === 'unsure') {
        for (const list of [this.said, this._tries]) list.splice(list.indexOf(content), 1)
        if (error instanceof SignedOut || !this._tries.length) throw error
        return madeBefore(error as Error, () => this._lookAgain(thing))
      }
      if (typeof found === 'function') found()
    }
    this.see(content)
    this._tries = []
    return 'done'
  }

  async _lookAgain(thing: Thing<Content, Sent>): Promise<End | undefined> {
    const found = thing.key() || (await this._find(thing))
    if (found === 'unsure') return found
    if (found) return this._endOf(thing, await thing.read())
  }
}
