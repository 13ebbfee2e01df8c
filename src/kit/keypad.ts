import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'

/** What a tap on plus or minus makes of a quantity. */
export const stepQuantity = (quantity: unknown, by: number) =>
  Math.max(F2F(S2F(quantity) + by, DECIMAL_QUANTITY), 0)

/** What a key of the number keypad makes of the text in a field: a number with two decimals at most. */
export function typeKey(text: string, key: string): string {
  if (key === 'delete') return text.slice(0, -1)
  if (key === '.') return text.includes('.') ? text : `${text || 0}.`
  if (!/^\d$/.test(key) || /\.\d\d$/.test(text)) return text
  return text === '0' ? key : text + key
}
