import { whoIsHere } from '@/core/answerOf'

/**
 * Whose turn it is to add to a thing, an order for example, and whether what a page has read of it still holds. Each
 * person has turns of their own, and they outlive the page.
 */
const placeOf = (about: string) => (about && whoIsHere() ? `${whoIsHere()} ${about}` : '')

/** Nothing was sent: something was added since the page has read what it shows, which it has to read anew. */
export class Outdated extends Error {
  constructor(message = '数据已更新，请核对后重新提交！') {
    super(message)
  }
}

const underway = new Map<string, Promise<unknown>>()

/** Runs what adds to a thing, or looks for what was added, while nothing else does. */
export async function takeTurn<Result>(about: string, run: () => Promise<Result>): Promise<Result> {
  const place = placeOf(about)
  const other = underway.get(place)
  if (other) {
    await other.catch(() => {})
    // Its own page has told how it ended, and what was chosen here may be just that.
    throw new Outdated('')
  }
  const turn = run()
  if (place) underway.set(place, turn)
  return turn.finally(() => underway.delete(place))
}

/** Counts what was added to anything: the time by which figures are dated. */
let now = 0
const added = new Map<string, number>()

/** Something was added to a thing, or may have been. Answers when. */
export function noteAdded(about: string) {
  const place = placeOf(about)
  if (place) added.set(place, ++now)
  return lastAdded(about)
}

export const lastAdded = (about: string) => added.get(placeOf(about)) ?? 0

const date = Symbol('date')

/** Figures that say by when they were asked for. */
export type Dated<Figures = object> = Figures & { [date]: number }

/** Called as figures are asked for; what it answers dates them so once they have come. */
export function askingNow() {
  const asked = { [date]: now }
  return <Figures extends object>(figures: Figures): Dated<Figures> => Object.assign(figures, asked)
}

/** Whether something was added since figures were asked for. Those without a date are older than all. */
export const areOld = (figures: Partial<Dated>, about: string) =>
  (figures[date] ?? 0) < lastAdded(about)
