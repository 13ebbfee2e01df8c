import { F2F, isArray, isOA } from './comDriver'

type Members = Record<string, unknown>

const isEmpty = (value: unknown): boolean =>
  !value || value === '0' || (isOA(value) && Object.values(value as object).every(isEmpty))

const isSame = (a: unknown, b: unknown) =>
  typeof a === 'string' && typeof b === 'string' ? a === b : Number(a) === Number(b)

/**
 * Whether a record says all that was sent and nothing more. An empty field is as good as none; those that the server
 * fills in by itself may have been filled.
 */
export function says(found: unknown, sent: unknown, filled: readonly string[] = []): boolean {
  if (isEmpty(sent)) return isEmpty(found)
  if (!isOA(sent) || !isOA(found)) return !isOA(sent) && !isOA(found) && isSame(found, sent)
  if (isArray(sent) && (!isArray(found) || found.length !== sent.length)) return false
  const [there, here] = [found as Members, sent as Members]
  return Object.keys({ ...there, ...here }).every(
    (key) => (filled.includes(key) && isEmpty(here[key])) || says(there[key], here[key], filled),
  )
}

/** Whether a record says all that was sent, whatever it tells besides. Lists are as long. */
export function tells(found: unknown, sent: unknown): boolean {
  if (!isOA(sent) || !isOA(found)) return says(found, sent)
  const [there, here] = [found as Members, sent as Members]
  return (
    there.length === here.length && Object.keys(here).every((key) => tells(there[key], here[key]))
  )
}

/** What of a list was not there before. */
export const newSince = <Entry extends { id?: unknown }>(
  before: readonly { id?: unknown }[] = [],
  now: readonly Entry[] = [],
) => now.filter(({ id }) => !before.some((known) => String(known.id) === String(id)))

/**
 * Whether what was left has shrunk by just what was sent, each by its own. Where something has shrunk by more nobody
 * can say whose that was.
 */
export function shrunkBy(sent: number[], before: number[], now: number[]) {
  const more = sent.map((value, place) => F2F(before[place] - now[place] - value, 2))
  if (more.some((rest) => rest < 0)) return false
  return more.every((rest) => !rest) || 'unsure'
}
