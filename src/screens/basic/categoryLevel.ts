import { S2I } from '@/core/comDriver'

/**
 * A level in the tree of categories: the subcategories of the category `parentid`. `parentpath` is the path to this
 * category: the ids from the topmost category down to `parentid`, separated by commas.
 */
export interface CategoryLevel {
  parentid: number
  parentpath: string
}

/**
 * Goes up one level in the tree of categories. `path` lists the ids from the topmost category down to the current one.
 * At the top of the tree, `parentid` is 0.
 */
export function parentLevel(path: string): CategoryLevel {
  const idsAbove = path.split(',').slice(0, -1)
  return { parentid: S2I(idsAbove.at(-1)), parentpath: idsAbove.join(',') }
}
