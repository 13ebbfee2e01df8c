import { COMBINE_ACTION_DEL, COMBINE_ACTION_EDIT } from '../constants'
import { late } from '../late'
import { S2I } from './convert'

/** Whether a list holds a value; a number equals its decimal text. `whole` compares as whole numbers. */
export function inArray(value: unknown, list: ArrayLike<unknown>, whole = false): boolean {
  const form = whole ? S2I : String
  return Array.from(list).some((entry) => form(entry) === form(value))
}

export const inArrays = (values: unknown[], list: ArrayLike<unknown>, whole = false) =>
  values.some((value) => inArray(value, list, whole))

/** A record of its own, all the way down. */
export const copy = <T>(record: T): T => JSON.parse(JSON.stringify(record)) as T

export const isArray = Array.isArray
export const isObject = (value: unknown): value is Record<string, unknown> =>
  Object.prototype.toString.call(value) === '[object Object]'
export const isOA = (value: unknown) => isObject(value) || isArray(value)

const loadPinYin = late(() => import('pinyin-pro'))

/** First letters of a Chinese name, as people type them to find it. */
export async function getPinYin(name: string): Promise<string> {
  const { pinyin } = await loadPinYin()
  return pinyin(name, { pattern: 'first', toneType: 'none', type: 'array' }).join('')
}

export const sleep = (milliseconds: number) =>
  new Promise<void>((resolve) => setTimeout(resolve, milliseconds))

type Row = Record<string, unknown>

/** Hangs each row under the one its parent field names; answers the roots. */
export function getTreeData(rows: Row[], id: string, parent: string, children: string): Row[] {
  rows.forEach((row) => delete row[children])
  return rows.filter((row) => {
    const above = rows.find((other) => other[id] === row[parent])
    if (above) above[children] = [...((above[children] as Row[]) ?? []), row]
    return !above
  })
}

/** What has become of a list: deleted rows, then new ones, then changed ones. */
export function combineChange(
  old: Row[],
  now: Row[],
  key: string,
  changed: (now: Row, old: Row) => boolean,
): Row[] {
  const kept = (row: Row) => now.find((other) => other[key] === row[key])
  const edited = (row: Row) => ({ ...row, action: COMBINE_ACTION_EDIT })
  return [
    ...old.filter((row) => !kept(row)).map(({ id }) => ({ id, action: COMBINE_ACTION_DEL })),
    ...now.filter((row) => !row[key]).map(edited),
    ...old.flatMap((row) => {
      const other = row[key] ? kept(row) : undefined
      return other && changed(other, row) ? [edited(other)] : []
    }),
  ]
}

const marks = ["'", '"', '{', '}', '[', ']', '\n', '\r', ':']
const tags = [...'abcdefghi'].map((letter) => `<${letter}>`)
const exchange = (text: string, from: string[], to: string[]) =>
  from.reduce((result, part, place) => result.replaceAll(part, to[place]), text)

export const formatJson = (text: string) => exchange(text, marks, tags)
export const unFormatJson = (text: string) => exchange(text, tags, marks)
