/** These conversions never throw: unreadable values become 0 or the empty text. */

export function S2I(value: unknown): number {
  const number = typeof value === 'number' ? Math.trunc(value) : parseInt(String(value ?? ''), 10)
  return Number.isFinite(number) ? number || 0 : 0
}

export function S2F(value: unknown): number {
  const number = parseFloat(String(value ?? ''))
  return Number.isFinite(number) ? number || 0 : 0
}

export const I2S = (value: unknown) => F2S(value, 0)

/**
 * Formats a number with a fixed number of decimals. The decimal text is rounded, halves away from zero: 1.005 becomes
 * 1.01, although its binary value is slightly lower.
 */
export function F2S(value: unknown, decimals: number): string {
  const number = S2F(value)
  const [digits, exponent = '0'] = String(Math.abs(number)).split('e')
  const scaled = Math.round(Number(`${digits}e${Number(exponent) + decimals}`))
  const text = (scaled / 10 ** decimals).toFixed(decimals)
  return number < 0 && scaled ? '-' + text : text
}

/** Rounds money, prices and quantities. Always use this function for them. */
export const F2F = (value: unknown, decimals: number) => S2F(F2S(value, decimals))

export const S2S = (value: unknown) => (value ? String(value) : '')

/** Turns empty values other than 0 into the empty text. */
export const toString = <T>(value: T): T | '' | 0 => (value === 0 ? 0 : value || '')

export const add0 = (value: number) => (value < 10 ? `0${value}` : value)
