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

/** Whether `list` contains at least one of `values`. */
export const inArrays = (values: unknown[], list: ArrayLike<unknown>, asIntegers = false) =>
  values.some((value) => inArray(value, list, asIntegers))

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
 * Arranges rows as a tree and returns the rows without a parent. The field `parentField` of a row contains the id of
 * its parent. Each parent gets the list of its child rows in the field `childrenField`.
 */
export function getTreeData(
  rows: Row[],
  idField: string,
  parentField: string,
  childrenField: string,
): Row[] {
  for (const row of rows) delete row[childrenField]
  const roots: Row[] = []
  for (const row of rows) {
    const parent = rows.find((other) => other[idField] === row[parentField])
    if (!parent) {
      roots.push(row)
      continue
    }
    const children = (parent[childrenField] ??= []) as Row[]
    children.push(row)
  }
  return roots
}

/**
 * Returns the changes between two versions of a list: first deleted rows, then new rows, then changed rows. `idField`
 * is the name of the field that identifies a row. In new rows, this field is empty.
 */
export function combineChange(
  oldRows: Row[],
  currentRows: Row[],
  idField: string,
  isChanged: (current: Row, old: Row) => boolean,
): Row[] {
  const findCurrent = (old: Row) => currentRows.find((row) => row[idField] === old[idField])
  const deletedRows = oldRows.filter((old) => !findCurrent(old))
  const newRows = currentRows.filter((row) => !row[idField])
  const changedRows: Row[] = []
  for (const old of oldRows.filter((row) => row[idField])) {
    const current = findCurrent(old)
    if (current && isChanged(current, old)) changedRows.push(current)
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
