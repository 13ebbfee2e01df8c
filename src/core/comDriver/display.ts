import { S2F, S2I, S2S, add0 } from './convert'

/** The last digit can be wrong by one, so use `F2F` for money, prices and quantities. */
export const roundTo = (value: number, decimals: number) =>
  Math.round(value * 10 ** decimals) / 10 ** decimals

export function formatDistance(metres: unknown) {
  const whole = S2I(metres)
  return Math.abs(whole) < 1000 ? `${whole}m` : `${Math.floor(whole / 1000)}km`
}

/** Shortens large numbers to units of ten thousand (万) or a hundred million (亿): 25000 becomes 2.5万. */
export function I2B(value: number) {
  if (value < 1e4) return value
  return value < 1e8 ? `${roundTo(value / 1e4, 1)}万` : `${roundTo(value / 1e8, 1)}亿`
}

export function formatFileSize(bytes: unknown) {
  const size = S2F(bytes)
  if (!size) return '0B'
  const units = 'BKMGTPEZY'
  const power = Math.floor(Math.log(size) / Math.log(1024))
  const unitIndex = Math.min(power, units.length - 1)
  return (size / 1024 ** unitIndex).toFixed(2) + units[unitIndex]
}

/** Formats a duration as "mm:ss", or as "hh:mm:ss" from one hour on. Whole days are left out. */
export function formatSecond(seconds: number) {
  const hours = Math.floor(seconds / 3600) % 24
  const minutes = Math.floor(seconds / 60) % 60
  const restOfMinute = Math.floor(seconds % 60)
  const parts = hours > 0 ? [hours, minutes, restOfMinute] : [minutes, restOfMinute]
  return parts.map(add0).join(':')
}

/** How full each star of a rating is: 2.5 becomes [1, 1, 0.5, 0, 0]. */
export const calcStar = (score: number, count = 5) =>
  Array.from({ length: count }, (_, index) => {
    const restOfScore = Math.max(score - index, 0)
    return Math.min(restOfScore, 1)
  })

/** The largest entry of a list, converted to a whole number, but at least 0. */
export const max = (list: unknown[]) => Math.max(0, ...list.map(S2I))
export const string = S2S
export const S2ID = S2S
export const upperCase = (value: unknown) => S2S(value).toUpperCase()
export const spaceString = (length: number) => ' '.repeat(length)
export const rad = (degrees: number) => (degrees * Math.PI) / 180

/** `toArrayInt` and `toArrayString` convert the entries in the list itself, not in a copy. */
export const toArrayInt = (list: unknown[]) => convertEach(list, S2I)
export const toArrayString = (list: unknown[]) => convertEach(list, S2S)

const convertEach = <T>(list: unknown[], convert: (entry: unknown) => T) => {
  list.forEach((entry, index) => (list[index] = convert(entry)))
  return list as T[]
}
