import { F2F, isArray, isOA as isObjectOrArray } from './comDriver'

type Fields = Record<string, unknown>

/** Whether a value is empty, 0 or "0", or an object or list that contains only such values. */
function isEmptyOrZero(value: unknown): boolean {
  if (isObjectOrArray(value)) return Object.values(value as object).every(isEmptyOrZero)
  return !value || value === '0'
}

const isSameValue = (a: unknown, b: unknown) =>
  typeof a === 'string' && typeof b === 'string' ? a === b : Number(a) === Number(b)

/**
 * Whether a record found on the server equals the record that was sent. Empty and missing fields are equal.
 * `filledByServer` names fields that the server fills in if they are sent empty, such as the code of a new record. If
 * such a field was sent empty, it may have any value on the server.
 */
export function hasSameContent(
  found: unknown,
  sent: unknown,
  filledByServer: readonly string[] = [],
): boolean {
  if (isEmptyOrZero(sent)) return isEmptyOrZero(found)
  if (isObjectOrArray(sent) !== isObjectOrArray(found)) return false
  if (!isObjectOrArray(sent)) return isSameValue(found, sent)
  if (isArray(sent) && (!isArray(found) || found.length !== sent.length)) return false

  const foundFields = found as Fields
  const sentFields = sent as Fields
  return Object.keys({ ...foundFields, ...sentFields }).every((key) => {
    const mayDiffer = filledByServer.includes(key) && isEmptyOrZero(sentFields[key])
    return mayDiffer || hasSameContent(foundFields[key], sentFields[key], filledByServer)
  })
}

/**
 * Whether a record contains all fields that were sent, with the same values. Other fields are ignored. Lists must
 * have the same length.
 */
export function hasSentFields(found: unknown, sent: unknown): boolean {
  if (!isObjectOrArray(sent) || !isObjectOrArray(found)) return hasSameContent(found, sent)
  const foundFields = found as Fields
  const sentFields = sent as Fields
  // Only lists have a length. For records, both values are undefined.
  const hasOtherLength = foundFields.length !== sentFields.length
  if (hasOtherLength) return false
  return Object.keys(sentFields).every((key) => hasSentFields(foundFields[key], sentFields[key]))
}

/** The entries of the list `now` whose id is not in the earlier list `before`. */
export const addedEntries = <Entry extends { id?: unknown }>(
  before: readonly { id?: unknown }[] = [],
  now: readonly Entry[] = [],
) => now.filter(({ id }) => !before.some((known) => String(known.id) === String(id)))

/**
 * Whether the server has carried out a command that reduces amounts. `reductions` are the values that the command
 * subtracts. For example, a payment of 30 reduces the amount due from 100 to 70. For this payment, the result is:
 * - true if the amount due is now 70,
 * - false if the amount due is more than 70: the payment was not carried out,
 * - 'unsure' if the amount due is less than 70: another payment was made, with or without this one.
 */
export function wereAmountsReduced(reductions: number[], before: number[], now: number[]) {
  const differences = reductions.map((expectedReduction, index) => {
    const actualReduction = before[index] - now[index]
    return F2F(actualReduction - expectedReduction, 2)
  })
  if (differences.some((difference) => difference < 0)) return false
  const isExact = differences.every((difference) => difference === 0)
  return isExact ? true : 'unsure'
}
