/** A figure in the totals or rows of a report. */
export interface Figure {
  caption: string
  text: string | number
  color?: string
  /** A short note after the caption, in small text. */
  hint?: string
  isBelowCaption?: boolean
  /** Shows the figure in larger text. */
  isMain?: boolean
  /** Uses the full width of the row. Other figures use half of it. */
  wide?: boolean
}

/** Formats an amount without rounding it: all decimals that the server has sent are shown. */
export const formatUnroundedYuan = (value: unknown = 0) => `¥ ${value}`
