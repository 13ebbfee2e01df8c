/** What a key of the number keypad makes of the text in a field. */
export function typeKey(text: string, key: string): string {
  if (key === 'delete') return text.slice(0, -1)
  if (key === '.') return text.includes('.') ? text : text + key
  if (!/^\d$/.test(key)) return text
  return text === '0' ? key : text + key
}
