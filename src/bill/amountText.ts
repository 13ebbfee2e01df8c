import { F2F } from '@/core/comDriver'
import { DECIMAL_SUMTO } from '@/core/constants'

/** Formats a number for an input field. 0 becomes an empty text, so that the placeholder is visible. */
export const amountText = (value: unknown) => String(F2F(value, DECIMAL_SUMTO) || '')
