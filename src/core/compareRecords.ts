import { F2F, isArray, isOA as isObjectOrArray } from './comDriver'

type Fields = Record<string, unknown>

/** Whether a value is empty, 0 or "0", or an object or list that contains only such values. */
function isEmptyOrZero(value: unknown): boolean {
  if (isObjectOrArray(value)) return Object.values(value as object).every(isEmptyOrZero)
  return !value || value === '0'
}

const lengthIfList = (value: unknown) => (isArray(value) ? value.length : undefined)

const isSameValue = (a: unknown, b: unknown) =>
  typeof a === 'string' && typeof b === 'string' ? a === b : Number(a) === Number(b)

/**
 * Whether a record found on the server equals the record that was sent. An empty field equals a missing field. Fields
 * in `filledByServer`, e.g. the code of a new record, may have any value on the server if they were sent empty.
 */
export function hasSameContent(
  found: unknown,
  sent: unknown,
  filledByServer: readonly string[] = [],
): boolean {
  if (isEmptyOrZero(sent)) return isEmptyOrZero(found)
  if (isObjectOrArray(sent) !== isObjectOrArray(found)) return false
  if (!isObjectOrArray(sent)) return isSameValue(found, sent)
  if (lengthIfList(found) !== lengthIfList(sent)) return false

  const foundFields = found as Fields
  const sentFields = sent as Fields
  return Object.keys({ ...foundFields, ...sentFields }).every((key) => {
    const mayDiffer = filledByServer.includes(key) && isEmptyOrZero(sentFields[key])
    return mayDiffer || hasSameContent(foundFields[key], sentFields[key], filledByServer)
  })
}

/** Whether a record has all fields that were sent, with the same values. It may have further fields. */
export function hasSentFields(found: unknown, sent: unknown): boolean {
  if (!isObjectOrArray(sent) || !isObjectOrArray(found)) return hasSameContent(found, sent)
  if (lengthIfList(found) !== lengthIfList(sent)) return false
  const foundFields = found as Fields
  const sentFields = sent as Fields
  return Object.keys(sentFields).every((key) => hasSentFields(foundFields[key], sentFields[key]))
}

export const addedEntries = <Entry extends { id?: unknown }>(
  before: readonly { id?: unknown }[] = [],
  now: readonly Entry[] = [],
) => now.filter(({ id }) => !before.some((known) => String(known.id) === String(id)))

/**
 * Whether the server has carried out a command that reduces amounts. `reductions` are the values that the command
 * subtracts. For example, a payment of 30 reduces the amount due from 100 to 70. For this payment, the result is:
 * - true if the amount due is now 70,
 * - false if the amount due is more than 70: the payment was not carried out,
 * - 'unsure' if the amount due is less than 70: there was another payment, so the client cannot tell.
 */
export function wereAmountsReduced(
  reductions: number[],
  before: number[],
  now: number[],
): boolean | 'unsure' {
  const furtherReductions = reductions.map((reduction, index) => {
    const totalReduction = before[index] - now[index]
    return F2F(totalReduction - reduction, 2)
  })
  const isReducedLess = furtherReductions.some((difference) => difference < 0)
  const isReducedMore = furtherReductions.some((difference) => difference > 0)
  if (isReducedLess) return false
  return isReducedMore ? 'unsure' : true
}
