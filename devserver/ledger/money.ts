import { F2F } from '@/core/comDriver'
import { DECIMAL_SUMTO } from '@/core/constants'

/** Amounts and quantities are rounded as the client rounds them. */
export const money = (value: number) => F2F(value, DECIMAL_SUMTO)
