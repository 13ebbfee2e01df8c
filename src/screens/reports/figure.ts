/** A figure as it is written, and what it is called. */
export interface Figure {
  caption: string
  text: string | number
  color?: string
  /** It has a line of its own. */
  wide?: boolean
}
