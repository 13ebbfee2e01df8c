import { F2F, S2F } from '@/core/comDriver'
import { DECIMAL_QUANTITY } from '@/core/constants'

/** The quantity after a tap on plus or minus, which never goes below 0. */
export const stepQuantity = (quantity: unknown, by: number) =>
  Math.max(F2F(S2F(quantity) + by, DECIMAL_QUANTITY), 0)

/**
 * Returns the text of a field after a key of the number keypad was pressed. With `digitReplacesText`, a digit replaces
 * the text instead of being appended. A third decimal is ignored.
 */
export function textAfterKey(text: string, key: string, digitReplacesText = false): string {
  if (key === 'delete') return text.slice(0, -1)
  if (key === '.') return text.includes('.') ? text : `${text || 0}.`
  if (!/^\d$/.test(key)) return text
  if (digitReplacesText || text === '0') return key
  const hasTwoDecimals = /\.\d\d$/.test(text)
  return hasTwoDecimals ? text : text + key
}
