import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'

/** What a tap on plus or minus makes of a quantity. */
export const stepQuantity = (quantity: unknown, by: number) =>
  Math.max(F2F(S2F(quantity) + by, DECIMAL_QUANTITY), 0)

/**
 * What a key of the number keypad makes of the text in a field: a number with two decimals at most. A digit takes
 * the place of a text that was `given`, not typed.
 */
export function applyKey(text: string, key: string, isPreset = false): string {
  if (key === 'delete') return text.slice(0, -1)
  if (key === '.') return text.includes('.') ? text : `${text || 0}.`
  if (!/^\d$/.test(key)) return text
  if (isPreset || text === '0') return key
  return /\.\d\d$/.test(text) ? text : text + key
}
