/** A formatted figure with its caption. */
export interface Figure {
  caption: string
  text: string | number
  color?: string
  /** A note behind the caption. */
  hint?: string
  /** Puts the figure below its caption. With `isMain` it is also larger. */
  isBelowCaption?: boolean
  isMain?: boolean
  /** Uses the full width instead of one of two columns. */
  wide?: boolean
}

/** An amount exactly as the server sent it. */
export const yuanAsSent = (value: unknown = 0) => `¥ ${value}`
