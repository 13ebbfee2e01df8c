import { F2F, isArray, isOA } from './comDriver'

type Fields = Record<string, unknown>

const isEmpty = (value: unknown): boolean =>
  !value || value === '0' || (isOA(value) && Object.values(value as object).every(isEmpty))

const isSameValue = (a: unknown, b: unknown) =>
  typeof a === 'string' && typeof b === 'string' ? a === b : Number(a) === Number(b)

/**
 * Whether a record says all that was sent and nothing more. An empty field is as good as none; those that the server
 * fills in by itself may have been filled.
 */
export function matches(
  found: unknown,
  sent: unknown,
  filledByServer: readonly string[] = [],
): boolean {
  if (isEmpty(sent)) return isEmpty(found)
  if (!isOA(sent) || !isOA(found)) return !isOA(sent) && !isOA(found) && isSameValue(found, sent)
  if (isArray(sent) && (!isArray(found) || found.length !== sent.length)) return false
  const [foundFields, sentFields] = [found as Fields, sent as Fields]
  return Object.keys({ ...foundFields, ...sentFields }).every(
    (key) =>
      (filledByServer.includes(key) && isEmpty(sentFields[key])) ||
      matches(foundFields[key], sentFields[key], filledByServer),
  )
}

/** Whether a record says all that was sent, whatever it tells besides. Lists are as long. */
export function contains(found: unknown, sent: unknown): boolean {
  if (!isOA(sent) || !isOA(found)) return matches(found, sent)
  const [foundFields, sentFields] = [found as Fields, sent as Fields]
  return (
    foundFields.length === sentFields.length &&
    Object.keys(sentFields).every((key) => contains(foundFields[key], sentFields[key]))
  )
}

/** What of a list was not there before. */
export const addedEntries = <Entry extends { id?: unknown }>(
  before: readonly { id?: unknown }[] = [],
  now: readonly Entry[] = [],
) => now.filter(({ id }) => !before.some((known) => String(known.id) === String(id)))

/**
 * Whether what was left has shrunk by just what was sent, each by its own. Where something has shrunk by more nobody
 * can say whose that was.
 */
export function isReducedBy(sent: number[], before: number[], now: number[]) {
  const differences = sent.map((value, index) => F2F(before[index] - now[index] - value, 2))
  if (differences.some((rest) => rest < 0)) return false
  return differences.every((rest) => !rest) || 'unsure'
}
