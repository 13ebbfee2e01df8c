import { COMBINE_ACTION_DEL, COMBINE_ACTION_EDIT } from '../constants'
import { lazyModule } from '../lazyModule'
import { S2I } from './convert'

/**
 * Whether a list contains a value. The number 5 and the text "5" are equal. With `asIntegers`, values are converted to
 * whole numbers first, so that "5.0" is equal to 5, too.
 */
export function inArray(value: unknown, list: ArrayLike<unknown>, asIntegers = false): boolean {
  const convert = asIntegers ? S2I : String
  return Array.from(list).some((entry) => convert(entry) === convert(value))
}

/** Whether a list contains at least one of the values. */
export const inArrays = (values: unknown[], list: ArrayLike<unknown>, asIntegers = false) =>
  values.some((value) => inArray(value, list, asIntegers))

/** A deep copy of JSON data. */
export const copy = <T>(record: T): T => JSON.parse(JSON.stringify(record)) as T

export const isArray = Array.isArray
export const isObject = (value: unknown): value is Record<string, unknown> =>
  Object.prototype.toString.call(value) === '[object Object]'
/** Whether a value is an object or an array. */
export const isOA = (value: unknown) => isObject(value) || isArray(value)

const loadPinYin = lazyModule(() => import('pinyin-pro'))

/** The first letters of a Chinese name in pinyin, which people type to search for it. */
export async function getPinYin(name: string): Promise<string> {
  const { pinyin } = await loadPinYin()
  return pinyin(name, { pattern: 'first', toneType: 'none', type: 'array' }).join('')
}

export const sleep = (milliseconds: number) =>
  new Promise<void>((resolve) => setTimeout(resolve, milliseconds))

type Row = Record<string, unknown>

/**
 * Arranges rows as a tree and returns the rows without a parent. `id` and `parent` are the names of the fields that
 * link a row to its parent. `children` is the name of the field that receives the list of child rows.
 */
export function getTreeData(rows: Row[], id: string, parent: string, children: string): Row[] {
  for (const row of rows) delete row[children]
  const roots: Row[] = []
  for (const row of rows) {
    const parentRow = rows.find((other) => other[id] === row[parent])
    if (!parentRow) {
      roots.push(row)
      continue
    }
    const childRows = (parentRow[children] ??= []) as Row[]
    childRows.push(row)
  }
  return roots
}

/**
 * Returns the changes between two versions of a list: first deleted rows, then new rows, then changed rows. `key` is
 * the name of the field that identifies a row. In new rows, this field is empty.
 */
export function combineChange(
  old: Row[],
  now: Row[],
  key: string,
  isChanged: (now: Row, old: Row) => boolean,
): Row[] {
  const findCurrent = (row: Row) => now.find((other) => other[key] === row[key])
  const deletedRows = old.filter((row) => !findCurrent(row))
  const newRows = now.filter((row) => !row[key])
  const changedRows: Row[] = []
  for (const row of old.filter((row) => row[key])) {
    const current = findCurrent(row)
    if (current && isChanged(current, row)) changedRows.push(current)
  }
  return [
    ...deletedRows.map(({ id }) => ({ id, action: COMBINE_ACTION_DEL })),
    ...[...newRows, ...changedRows].map((row) => ({ ...row, action: COMBINE_ACTION_EDIT })),
  ]
}

const specialCharacters = ["'", '"', '{', '}', '[', ']', '\n', '\r', ':']
const placeholders = [...'abcdefghi'].map((letter) => `<${letter}>`)
const replaceEach = (text: string, from: string[], to: string[]) =>
  from.reduce((result, part, index) => result.replaceAll(part, to[index]), text)

/** Replaces characters with a special meaning in JSON by placeholders such as `<a>`. `unFormatJson` restores them. */
export const formatJson = (text: string) => replaceEach(text, specialCharacters, placeholders)
export const unFormatJson = (text: string) => replaceEach(text, placeholders, specialCharacters)
