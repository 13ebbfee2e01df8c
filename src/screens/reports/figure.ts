/** A figure as it is written, and what it is called. */
export interface Figure {
  caption: string
  text: string | number
  color?: string
  /** A word on what it covers. */
  hint?: string
  /** It stands under its caption, and with `main` it is what the row is about. */
  isBelowCaption?: boolean
  isMain?: boolean
  /** It has a line of its own. */
  wide?: boolean
}

/** An amount exactly as the server sent it. */
export const alignedYuan = (value: unknown = 0) => `¥ ${value}`
