/** The fields of a receipt, named as in the print templates. `明细数据` contains the rows of the bill. */
export type PrintRecord = Record<string, unknown> & { 明细数据?: PrintRecord[] }

const ROWS_START = '#明细'
const ROWS_END = '#明细结束'

/**
 * Splits a template into three parts. The middle part, between `#明细` and `#明细结束`, is printed for each row of the bill.
 */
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

/** A placeholder in a template line. Example: `{6数量}` stands for the quantity, printed in six columns. */
const PLACEHOLDER = /\{(\d*)([^}]*)\}/g
/** Replaces `#rownum` in template lines, so that the row number is printed in two columns. */
const ROW_NUMBER_PLACEHOLDER = '{2rownum}'

/**
 * Replaces the placeholders in a template line by the values in `data`. Placeholders without a value stay as they are.
 */
export function doFillPrintData(data: PrintRecord, line: string) {
  const fillPlaceholder = (placeholder: string, width: string, name: string) => {
    const value = Object.hasOwn(data, name) ? data[name] : undefined
    const hasValue = value !== undefined && value !== null
    return hasValue ? createPrintString2(value, Number(width)) : placeholder
  }
  return line.replace('#rownum', ROW_NUMBER_PLACEHOLDER).replace(PLACEHOLDER, fillPlaceholder)
}

/**
 * Pads a value with spaces to `width` columns, or cuts it to `width` characters. Long Chinese texts stay too wide,
 * because each character takes up two columns. With the width 0, the value keeps its length.
 */
export function createPrintString2(value: unknown, width: number): string {
  const text = withoutPrinterCommands(String(value))
  if (!width) return text
  const freeColumns = width - strlen(text)
  return freeColumns > 0 ? text + ' '.repeat(freeColumns) : text.slice(0, width)
}

/** Makes line breaks and printer commands in a value harmless. Printer commands begin with "<". */
const withoutPrinterCommands = (text: string) =>
  text.replaceAll('<', '＜').replace(/\p{Cc}+/gu, ' ')

/** Returns how many columns a text takes up on the receipt. Chinese characters are twice as wide as Latin ones. */
export const strlen = (text: string) =>
  text.split('').reduce((columns, letter) => columns + (isNarrow(letter) ? 1 : 2), 0)

function isNarrow(letter: string) {
  const isAscii = letter >= '\u0001' && letter <= '~'
  const isHalfWidthJapanese = letter >= '\uff60' && letter <= '\uff9f'
  return isAscii || isHalfWidthJapanese
}
