/** Conversions never fail: what cannot be read is 0 or the empty text. */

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
 * A number with so many decimals. It is the decimal text that is rounded, halves away from zero: 1.005
 * becomes 1.01, though the nearest binary number lies below.
 */
export function F2S(value: unknown, decimals: number): string {
  const number = S2F(value)
  const [digits, exponent = '0'] = String(Math.abs(number)).split('e')
  const scaled = Math.round(Number(`${digits}e${Number(exponent) + decimals}`))
  const text = (scaled / 10 ** decimals).toFixed(decimals)
  return number < 0 && scaled ? '-' + text : text
}

/** The one rounding function for money, prices and quantities. */
export const F2F = (value: unknown, decimals: number) => S2F(F2S(value, decimals))

export const S2S = (value: unknown) => (value ? String(value) : '')

/** Empty values as the empty text, but 0 as 0; everything else unchanged. */
export const toString = <T>(value: T): T | '' | 0 => (value === 0 ? 0 : value || '')

export const add0 = (value: number) => (value < 10 ? `0${value}` : value)
