/** The data of a receipt, by the field names that templates use, and the rows of the bill. */
export type PrintRecord = Record<string, unknown> & { 明细数据?: PrintRecord[] }

const ROWS_START = '#明细'
const ROWS_END = '#明细结束'

/** Splits a template into the lines before, in and after the part that is repeated for each row of the bill. */
export function transTemplate(template: string) {
  const lines = template.split('\n')
  const start = lines.findIndex((line) => line.includes(ROWS_START))
  if (start < 0) return { header: lines, detail: [], footer: [] }

  const linesBelow = lines.slice(start + 1)
  const end = linesBelow.findIndex((line) => line.includes(ROWS_END))
  const length = end < 0 ? linesBelow.length : end
  return {
    header: lines.slice(0, start),
    detail: linesBelow.slice(0, length),
    footer: linesBelow.slice(length + 1),
  }
}

/** Returns the text of a receipt, with `<BR>` at the end of each line for the printer. */
export function fillReceipt(template: string, record: PrintRecord): string {
  const { header, detail, footer } = transTemplate(template)
  const rows = (record.明细数据 ?? []).map((row, index) => ({ ...row, rownum: index + 1 }))
  const fillLines = (lines: string[], data: PrintRecord) =>
    lines.map((line) => doFillPrintData(data, line))

  const printedLines = [
    ...fillLines(header, record),
    ...rows.flatMap((row) => fillLines(detail, row)),
    ...fillLines(footer, record),
  ]
  return printedLines.map((line) => `${line}<BR>`).join('')
}

/**
 * Fills the fields in a line. For example, `{6数量}` prints the quantity in six columns. Unknown fields stay as they are.
 */
export function doFillPrintData(data: PrintRecord, line: string) {
  const fillField = (field: string, width: string, name: string) => {
    const value = Object.hasOwn(data, name) ? data[name] : undefined
    if (value === undefined || value === null) return field
    return createPrintString2(value, Number(width))
  }
  return line.replace('#rownum', '{2rownum}').replace(/\{(\d*)([^}]*)\}/g, fillField)
}

/** Pads a short value to the width. A long one is cut to `width` characters, even if these are wide. */
export function createPrintString2(value: unknown, width: number): string {
  const text = escapeCommands(String(value))
  const freeColumns = width - strlen(text)
  if (freeColumns > 0) return text + ' '.repeat(freeColumns)
  return width ? text.slice(0, width) : text
}

/** Removes printer commands and line breaks from a value. Only the template may contain them. */
const escapeCommands = (text: string) => text.replaceAll('<', '＜').replace(/\p{Cc}+/gu, ' ')

/** Returns the printed width of a text. Chinese characters are twice as wide as Latin ones. */
export const strlen = (text: string) =>
  text.split('').reduce((columns, letter) => columns + (isNarrow(letter) ? 1 : 2), 0)

const isNarrow = (letter: string) =>
  (letter >= '\u0001' && letter <= '~') || (letter >= '\uff60' && letter <= '\uff9f')
