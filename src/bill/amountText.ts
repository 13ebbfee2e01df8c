import { F2F } from '@/core/comDriver'
import { DECIMAL_SUMTO } from '@/core/constants'

/** A number as it stands in a field: short, and none for 0, so that the field shows what it asks for. */
export const amountText = (value: unknown) => String(F2F(value, DECIMAL_SUMTO) || '')
