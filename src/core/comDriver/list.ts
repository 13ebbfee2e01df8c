import { COMBINE_ACTION_DEL, COMBINE_ACTION_EDIT } from '../constants'
import { lazyModule } from '../lazyModule'
import { S2I } from './convert'

/**
 * Whether a list contains a value. A number equals its decimal text. With `asIntegers`, values are compared as whole
 * numbers.
 */
export function inArray(value: unknown, list: ArrayLike<unknown>, asIntegers = false): boolean {
  const convert = asIntegers ? S2I : String
  return Array.from(list).some((entry) => convert(entry) === convert(value))
}

export const inArrays = (values: unknown[], list: ArrayLike<unknown>, asIntegers = false) =>
  values.some((value) => inArray(value, list, asIntegers))

/** A deep copy of JSON data. */
export const copy = <T>(record: T): T => JSON.parse(JSON.stringify(record)) as T

export const isArray = Array.isArray
export const isObject = (value: unknown): value is Record<string, unknown> =>
  Object.prototype.toString.call(value) === '[object Object]'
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
 * Adds each row to the list `children` of its parent row and returns the rows without a parent. The parameters are
 * names of fields.
 */
export function getTreeData(rows: Row[], id: string, parent: string, children: string): Row[] {
  for (const row of rows) delete row[children]
  const roots: Row[] = []
  for (const row of rows) {
    const parentRow = rows.find((other) => other[id] === row[parent])
    if (parentRow) parentRow[children] = [...((parentRow[children] as Row[]) ?? []), row]
    else roots.push(row)
  }
  return roots
}

/** The changes between two versions of a list: first deleted rows, then new ones, then changed ones. */
export function combineChange(
  old: Row[],
  now: Row[],
  key: string,
  isChanged: (now: Row, old: Row) => boolean,
): Row[] {
  const findCurrent = (row: Row) => now.find((other) => other[key] === row[key])
  const asEdited = (row: Row) => ({ ...row, action: COMBINE_ACTION_EDIT })
  const deletedRows = old
    .filter((row) => !findCurrent(row))
    .map(({ id }) => ({ id, action: COMBINE_ACTION_DEL }))
  const newRows = now.filter((row) => !row[key]).map(asEdited)
  const changedRows = old.flatMap((row) => {
    const current = row[key] ? findCurrent(row) : undefined
    return current && isChanged(current, row) ? [asEdited(current)] : []
  })
  return [...deletedRows, ...newRows, ...changedRows]
}

const specialCharacters = ["'", '"', '{', '}', '[', ']', '\n', '\r', ':']
const placeholders = [...'abcdefghi'].map((letter) => `<${letter}>`)
const replaceEach = (text: string, from: string[], to: string[]) =>
  from.reduce((result, part, index) => result.replaceAll(part, to[index]), text)

export const formatJson = (text: string) => replaceEach(text, specialCharacters, placeholders)
export const unFormatJson = (text: string) => replaceEach(text, placeholders, specialCharacters)
