/** The fields of a receipt, named as in the print templates. `明细数据` contains the rows of the bill. */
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

/** A field in a template line. Example: `{6数量}` is the quantity, printed in six columns. */
const FIELD = /\{(\d*)([^}]*)\}/g

/** Replaces the fields in a template line by their values in `data`. Unknown fields stay as they are. */
export function doFillPrintData(data: PrintRecord, line: string) {
  const fillField = (field: string, width: string, name: string) => {
    const value = Object.hasOwn(data, name) ? data[name] : undefined
    const isUnknown = value === undefined || value === null
    return isUnknown ? field : createPrintString2(value, Number(width))
  }
  const lineWithRowNumber = line.replace('#rownum', '{2rownum}')
  return lineWithRowNumber.replace(FIELD, fillField)
}

/**
 * Pads or cuts a value to `width` columns. With the width 0, the value keeps its length. A long value is cut to as many
 * characters as there are columns, so a long Chinese text still takes up more columns than `width`.
 */
export function createPrintString2(value: unknown, width: number): string {
  const text = escapeCommands(String(value))
  if (!width) return text
  const freeColumns = width - strlen(text)
  return freeColumns > 0 ? text + ' '.repeat(freeColumns) : text.slice(0, width)
}

/**
 * Replaces each "<" in a value, because commands for the printer begin with it, and also removes line breaks. Only the
 * template may contain them.
 */
const escapeCommands = (text: string) => text.replaceAll('<', '＜').replace(/\p{Cc}+/gu, ' ')

/** Returns how many columns a text takes up on the receipt. Chinese characters are twice as wide as Latin ones. */
export const strlen = (text: string) =>
  text.split('').reduce((columns, letter) => columns + (isNarrow(letter) ? 1 : 2), 0)

const isNarrow = (letter: string) =>
  (letter >= '\u0001' && letter <= '~') || (letter >= '\uff60' && letter <= '\uff9f')
