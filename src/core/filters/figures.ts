import { F2S, S2I, S2S, roundTo } from '../comDriver'
import {
  DECIMAL_DISCOUNT,
  DECIMAL_PRICE,
  DECIMAL_QUANTITY,
  DECIMAL_SUMTO,
  DECIMAL_TAX,
} from '../constants'

export { formatDistance } from '../comDriver'

/** These functions format a number with the number of decimals that is usual for amounts, prices, etc. */
export const sumto = (value: unknown) => F2S(value, DECIMAL_SUMTO)
export const price = (value: unknown) => F2S(value, DECIMAL_PRICE)
export const quantity = (value: unknown) => F2S(value, DECIMAL_QUANTITY)
export const discount = (value: unknown) => F2S(value, DECIMAL_DISCOUNT)
export const tax = (value: unknown) => F2S(value, DECIMAL_TAX)
export const int = S2I

/** Removes the error that computers make in sums such as 0.1 + 0.2, which results in 0.30000000000000004. */
const removeRoundingError = (sum: number) => Number(sum.toPrecision(12))

/** An amount with the currency sign. A missing amount is shown as 0. */
export const yuan = (value: unknown) => {
  const amount = typeof value === 'number' ? removeRoundingError(value) : value
  const isMissing = amount === null || amount === ''
  const isNumber = !isMissing && !Number.isNaN(Number(amount))
  return `¥${isNumber ? amount : 0}`
}

/** Shortens numbers above 10000 to units of ten thousand: 25000 becomes 2.5万. */
export const num = (value: unknown, decimals = 2) =>
  Number(value) > 10000 ? `${roundTo(Number(value) / 10000, decimals)}万` : value

/** A phone number in groups of digits: 138  0013  8000. */
export const formatMobile = (mobile: unknown) => {
  const digits = S2S(mobile)
  return [digits.slice(0, 3), digits.slice(3, 7), digits.slice(7, 11)].join('  ')
}

/** The letter of an answer in a questionnaire: 0 becomes A. */
export const toAlpha = (index: number) => 'ABCDEFGH'[index] ?? ''
/** The label of a question in a questionnaire. It says whether the user can choose one answer or several. */
export const chooseType = (kind: unknown) => (kind === 'single' ? '单选题' : '多选题')
