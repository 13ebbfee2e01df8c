/** A figure as it is written, and what it is called. */
export interface Figure {
  caption: string
  text: string | number
  color?: string
  /** A word on what it covers. */
  hint?: string
  /** It stands under its caption, and with `main` it is what the row is about. */
  under?: boolean
  main?: boolean
  /** It has a line of its own. */
  wide?: boolean
}

const DECIMALS = 2
const POINT = '\u2008'
const DIGIT = '\u2007'

/** An amount as it came, with blanks as wide as what it lacks: points stand under each other. */
export function yuanAsSent(value: unknown = 0) {
  const [whole, part = ''] = String(value).split('.')
  return `¥ ${whole}${part ? '.' : POINT}${part.padEnd(DECIMALS, DIGIT)}`
}
