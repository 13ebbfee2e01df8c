/** What a key of the number keypad makes of the text in a field: a number with two decimals at most. */
export function typeKey(text: string, key: string): string {
  if (key === 'delete') return text.slice(0, -1)
  if (key === '.') return text.includes('.') ? text : `${text || 0}.`
  if (!/^\d$/.test(key) || /\.\d\d$/.test(text)) return text
  return text === '0' ? key : text + key
}
