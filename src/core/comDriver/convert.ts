/** Replaces NaN, infinite numbers and -0 by 0. */
const finiteOrZero = (number: number) => (number && Number.isFinite(number) ? number : 0)

/** Converts a value to an integer: "12.7" becomes 12. Values that are not numbers become 0. */
export function S2I(value: unknown): number {
  const number = typeof value === 'number' ? Math.trunc(value) : parseInt(String(value ?? ''), 10)
  return finiteOrZero(number)
}

/** Converts a value to a number: "12.7kg" becomes 12.7. Values that are not numbers become 0. */
export function S2F(value: unknown): number {
  const number = parseFloat(String(value ?? ''))
  return finiteOrZero(number)
}

/** Rounds a value to a whole number and returns it as text. */
export const I2S = (value: unknown) => F2S(value, 0)

/** Multiplies a number by a power of ten. This is exact, while 1.005 * 100 results in 100.49999999999999. */
function shiftDecimalPoint(number: number, places: number) {
  const [digits, exponent = '0'] = String(number).split('e')
  const newExponent = Number(exponent) + places
  return Number(`${digits}e${newExponent}`)
}

/** Formats a number with a fixed number of decimals. Halves are rounded away from zero: 1.005 becomes "1.01". */
export function F2S(value: unknown, decimals: number): string {
  const number = S2F(value)
  const scaled = Math.round(shiftDecimalPoint(Math.abs(number), decimals))
  const sign = number < 0 && scaled !== 0 ? '-' : ''
  return sign + (scaled / 10 ** decimals).toFixed(decimals)
}

/** Rounds a number. Always use this function for money, prices and quantities: `Math.round` can be a cent off. */
export const F2F = (value: unknown, decimals: number) => S2F(F2S(value, decimals))

/** Converts a value to text. The number 0 becomes the empty text, like null and undefined. */
export const S2S = (value: unknown) => (value ? String(value) : '')

/** Replaces null, undefined, false and NaN by the empty text. */
export const toString = <T>(value: T): T | '' | 0 => (value === 0 ? 0 : value || '')

/** Adds a leading zero to numbers below 10, e.g. for 09:05. */
export const add0 = (value: number) => (value < 10 ? `0${value}` : value)
