import { F2F } from '@/core/comDriver'
import { DECIMAL_SUMTO } from '@/core/constants'

/** Rounds an amount or a quantity in the same way as the client. */
export const money = (value: number) => F2F(value, DECIMAL_SUMTO)
