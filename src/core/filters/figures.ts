import { F2S, S2I, S2S, shortest } from '../comDriver'
import {
  DECIMAL_DISCOUNT,
  DECIMAL_PRICE,
  DECIMAL_QUANTITY,
  DECIMAL_SUMTO,
  DECIMAL_TAX,
} from '../constants'

export { formatDistance } from '../comDriver'

export const sumto = (value: unknown) => F2S(value, DECIMAL_SUMTO)
export const price = (value: unknown) => F2S(value, DECIMAL_PRICE)
export const quantity = (value: unknown) => F2S(value, DECIMAL_QUANTITY)
export const discount = (value: unknown) => F2S(value, DECIMAL_DISCOUNT)
export const tax = (value: unknown) => F2S(value, DECIMAL_TAX)
export const int = S2I

/** An amount as it stands behind the currency sign. One that was added up may be a hair off. */
export const yuan = (value: unknown) => {
  const amount = typeof value === 'number' ? Number(value.toPrecision(12)) : value
  return `¥${amount === null || amount === '' || Number.isNaN(Number(amount)) ? 0 : amount}`
}

/** Above 10000 in ten thousands, in the shortest form. */
export const num = (value: unknown, decimals = 2) =>
  Number(value) > 10000 ? `${shortest(Number(value) / 10000, decimals)}万` : value

/** In groups, as one reads a number aloud. */
export const formatMobile = (mobile: unknown) => {
  const digits = S2S(mobile)
  return [digits.slice(0, 3), digits.slice(3, 7), digits.slice(7, 11)].join('  ')
}

export const toAlpha = (index: number) => 'ABCDEFGH'[index] ?? ''
export const chooseType = (kind: unknown) => (kind === 'single' ? '单选题' : '多选题')
